#pragma once

// Plain records that controls and windows can pass to one another.

#include <QByteArray>
#include <QObject>
#include <QString>

class UserObject;

struct s_point {
    int x = 0, y = 0;
};

struct s_size {
    int cx = 0, cy = 0; // width and height
};

struct s_statusbar_item {
    int width = 0;
    QString text;
    UserObject *obj = nullptr; // shown in the cell
};

struct s_logpen {
    int style = 0;
    s_point width;
    int color = 0;
};

struct s_bitmap {
    int bmtype = 0, mwidth = 0, bmheight = 0;
    int bmwidthbytes = 0; // of one line
    int bmplanes = 0, bmbitspixel = 0;
    QByteArray bmbits;
};

struct taglogfonta {
    quint32 lfheight = 0, lfwidth = 0, lfescapement = 0, lforientation = 0, lfweight = 0;
    char lfitalic = 0, lfunderline = 0, lfstrikeout = 0, lfcharset = 0;
    char lfoutprecision = 0, lfclipprecision = 0, lfquality = 0, lfpitchandfamily = 0;
    char lffacename[32] = {};
};

// An empty base class for objects without a view.
class n_base : public QObject
{
};
