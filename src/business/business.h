#pragma once

void registerbusiness(); // makes the windows of this folder known by name
