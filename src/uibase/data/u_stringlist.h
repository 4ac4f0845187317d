#pragma once

#include <QObject>
#include <QStringList>

// A list of texts, numbered from 1, for passing in powerobjectparm.
class u_stringlist : public QObject
{
    Q_OBJECT
public:
    void of_add(const QString &text) { isa_strlist.append(text); }
    int of_count() const { return int(isa_strlist.size()); }
    QString of_getitem(int index) const { return isa_strlist.value(index - 1); } // "" if there is none
    bool of_setitem(int index, const QString &text)                              // false if there is none
    {
        if (index < 1 || index > of_count())
            return false;
        isa_strlist[index - 1] = text;
        return true;
    }

private:
    QStringList isa_strlist;
};
