#pragma once

#include "platform/ui/control.h"

// Entries with a picture and a caption, one of them current. Entries and pictures are numbered from 1 in the order in
// which they were added; 0 is none.
class ListView : public Control
{
    Q_OBJECT
public:
    enum View {
        LargeIcon, // side by side, the caption below the large picture
        SmallIcon, // one below the other, with the small pictures
        Cards,     // large pictures on cards that share the width, with room for a note
    };

    explicit ListView(ControlOwner *owner, const Design &design = {});

    View view() const;
    void setview(View view);
    void setborder(int border) override;
    void setunderlinehot(bool on) { underlinehot_ = on; } // the caption under the mouse

    int addlargepicture(const QString &name); // 32 × 32; returns its number
    int addsmallpicture(const QString &name); // 16 × 16
    int deletelargepictures();

    int additem(const QString &label, int picture, const QString &note = {}); // returns its number
    int deleteitems();
    int totalitems() const;
    QString label(int index) const;
    QString largepicture(int index) const;       // the name of that entry's picture
    int setitemenabled(int index, bool enabled); // a disabled one is grey
    int selectedindex() const;
    int selectitem(int index);
    QRect itemrect(int index) const; // in pixels of the widget

    // Pressed and released on this entry, or outside all entries (0).
    virtual int clicked(int /*index*/) { return 0; }
    virtual int key(int /*key*/, int /*flags*/) { return 0; } // 1 swallows it
    int keydown(int key, int flags) override { return this->key(key, flags); }

protected:
    bool isentry() const override { return true; }

private:
    class Delegate;
    class Widget;
    Widget *list() const;

    QList<QString> largepictures_, smallpictures_;
    bool underlinehot_ = false;
};
