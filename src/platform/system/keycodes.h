#pragma once

// The numbers of keys in keydown and sendkey. Digits and capital letters have their character codes.
enum KeyCode {
    LeftButtonKey = 1, // of the mouse
    BackspaceKey = 8,
    TabKey = 9,
    EnterKey = 13,
    ShiftKey = 16,
    CtrlKey = 17,
    AltKey = 18,
    EscapeKey = 27,
    SpaceKey = 32,
    PageUpKey = 33,
    PageDownKey = 34,
    EndKey = 35,
    HomeKey = 36,
    LeftKey = 37,
    UpKey = 38,
    RightKey = 39,
    DownKey = 40,
    InsertKey = 45,
    DeleteKey = 46,
    F1Key = 112,
    F4Key = 115,
    F6Key = 117,
    F10Key = 121,
    F12Key = 123
};

// Keys held down while another one is pressed.
enum KeyFlag { WithShift = 1, WithCtrl = 2 };
