/*
 * Numbers pictures and entries from 1 although the lists behind them count from 0, so picture 0
 * looks up an empty name.
 */
#include "platform/controls/picturelistbox.h"

#include "platform/ui/picture.h"

#include <QComboBox>

int DropDownPictureListBox::addpicture(const QString &name)
{
    pictures_.append(name);
    return int(pictures_.size());
}

int DropDownPictureListBox::additem(const QString &text, int picture)
{
    const int entry = additem(text);
    static_cast<QComboBox *>(widget())->setItemIcon(entry - 1, loadpicture(pictures_.value(picture - 1)));
    return entry;
}
