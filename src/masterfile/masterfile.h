#pragma once

void registermasterfile(); // makes the windows of this folder known by name
