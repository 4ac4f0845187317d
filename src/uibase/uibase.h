#pragma once

void registeruibase(); // makes the controls of this folder known by name
