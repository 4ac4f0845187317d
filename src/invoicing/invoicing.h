#pragma once

void registerinvoicing(); // makes the windows of this folder known by name
