#pragma once

void registersyskit(); // registers this folder's windows by name, and the check of privileges
