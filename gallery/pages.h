#pragma once

#include <QString>

class Window;

// The pages of the gallery, a file each; main.cpp lists them.
Window *makechrome();
Window *makecontrols();
Window *makedefinitions();
Window *makelibrary();
Window *makelook();
Window *makemenus();

void writedefinitions(const QString &folder); // a picture of each grid definition
