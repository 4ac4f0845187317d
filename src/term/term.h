#pragma once

void registerterm(); // makes the dialogs of this folder known by name
