#pragma once

// Asks for the password of the user at work, before something that not everybody at
// this desk may do. False for a wrong one and when the dialog is closed.
bool f_validate_password();
