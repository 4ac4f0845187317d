#pragma once

void registertemplates(); // makes the windows of this folder known by name
