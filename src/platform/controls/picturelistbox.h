#pragma once

#include "platform/controls/dropdownlistbox.h"

// A drop-down list whose entries have a small picture before their text.
class DropDownPictureListBox : public DropDownListBox
{
    Q_OBJECT
public:
    using DropDownListBox::DropDownListBox;

    int addpicture(const QString &name);           // returns its number, from 1
    int additem(const QString &text, int picture); // 0 = none
    using DropDownListBox::additem;

private:
    QList<QString> pictures_;
};
