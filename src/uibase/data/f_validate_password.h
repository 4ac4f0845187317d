#pragma once

// Asks for the password of the current user, before something that not everybody at this desk may do. False if it is
// wrong or the dialog is closed.
bool f_validate_password();
