#pragma once

void registersyskit(); // makes the windows of this folder known by name, and the check of privileges
