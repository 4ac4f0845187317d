#pragma once

#include "platform/value/coltype.h"
#include "platform/value/value.h"

#include <QHash>
#include <QList>
#include <QString>
#include <QStringList>

#include <array>
#include <memory>
#include <optional>
#include <vector>

class Expression;

// The properties of the objects of a grid, in the order in which the writer
// puts them. The table in definition.cpp gives each its name, its default, the
// kinds of objects that have it and whether it may hold an expression.
enum class Prop : quint8 {
    Visible,
    X,
    Y,
    Width,
    Height,
    Color,
    BackgroundColor,
    BackgroundMode,
    Alignment,
    Border,
    FontFace,
    FontHeight,
    FontWeight,
    FontItalic,
    FontUnderline,
    FontCharset,
    FontFamily,
    FontPitch,
    Tag,
    Text,
    Expression,
    ColType,
    Format,
    DbName,
    Key,
    Update,
    Initial,
    Protect,
    TabSequence,
    EditStyle,
    EditFormat,
    EditPassword,
    EditMaskMask,
    EditMaskSpin,
    CheckBoxOn,
    CheckBoxOff,
    CheckBoxText,
    Values,
    DdlbAllowEdit,
    DddwName,
    DddwDataColumn,
    DddwDisplayColumn,
    DddwShowList,
    DddwAllowEdit,
    DddwUseAsBorder,
    DddwAutoHScroll,
    DddwVScrollBar,
    DddwLines,
    DddwPercentWidth,
    X1,
    Y1,
    X2,
    Y2,
    PenWidth,
    PenStyle,
    PenColor,
    Count
};

// What a property holds: a plain value, and perhaps an expression that gives
// each row its own.
struct Setting {
    QString text;                               // as describe() answers it, without the expression
    Decimal number;                             // the same as a number; yes counts as 1
    QString expression;                         // "" = none
    std::shared_ptr<const Expression> compiled; // kept by the grid that evaluates it
    bool given = false;                         // stated in the definition or by modify(), not reckoned
};

// A column, computed field, text, button or line of a definition.
class GridObject
{
public:
    enum Type : quint8 { Column, Compute, Text, Button, Line };

    Type type = Text;
    int id = 0;   // a column's number, else 0
    QString name; // as written
    QString band; // header, header.1, detail, trailer.1, summary, footer

    const Setting &operator[](Prop p) const { return settings[size_t(p)]; }
    const QString &text(Prop p) const { return (*this)[p].text; }
    const Decimal &number(Prop p) const { return (*this)[p].number; }
    bool is(Prop p) const { return (*this)[p].number != Decimal(0); } // for flags of both kinds
    QString typetext() const;                                         // column, compute, text, button or line

    std::array<Setting, size_t(Prop::Count)> settings;
    ColType coltype;                           // of columns and computed fields
    QList<std::pair<QString, QString>> values; // the fixed list: shown, stored
    QString updatetable, updatecolumn;         // the two halves of dbname, in small letters
};

struct GridGroup {
    int level = 1;
    QStringList by;
    bool newpage = false;
};

// The text that says what a grid shows, read once and then kept as objects.
//
// One reader serves files, create() and the create statements of modify(), one
// writer grid.syntax. Positions are always reckoned, so that describe() and the
// export have them without a screen.
class Definition
{
public:
    Definition();
    ~Definition();

    // Null when the text is no definition; the reason then names the line.
    static std::unique_ptr<Definition> read(const QString &text, QString &error);
    // The definition d_…, ddw_… or dw_… of that name, from the libraries' own files.
    static std::unique_ptr<Definition> load(const QString &name, QString &error);
    QString write() const;

    // One path, object.property, where the object is a name, #n or grid.
    // "!" = no such thing, "?" = without a value.
    QString describe(const QString &path) const;
    // Any number of statements; a bad one is skipped. The first error or "".
    QString modify(const QString &statements);
    void setvalues(GridObject &column, const QList<std::pair<QString, QString>> &values);

    const GridObject *find(QStringView name) const; // any object, also as #n; letter case ignored
    int columncount() const { return int(columns_.size()); }
    const GridObject &column(int number) const { return *columns_[size_t(number - 1)]; }
    int columnnumber(QStringView name) const;                                            // 0 for none; also for #n
    const std::vector<std::unique_ptr<GridObject>> &objects() const { return objects_; } // in drawing order

    // Settings of grid and table by their path without "grid.": select, updatetable,
    // header.height, print.paper.size …
    QString setting(const QString &path) const;
    int bandheight(const QString &band) const;
    bool isgridstyle() const;
    const QStringList &arguments() const { return argumentnames_; } // in order, small letters
    const QList<GridGroup> &groups() const { return groups_; }

    // Grows with every change, so that whoever keeps something reckoned from a
    // definition sees that it is old.
    int revision() const { return revision_; }

private:
    std::vector<std::unique_ptr<GridObject>> objects_;
    std::vector<GridObject *> columns_;
    QHash<QString, GridObject *> byname_; // small letters
    QHash<QString, QString> settings_;
    QStringList argumentnames_;
    QList<GridGroup> groups_;
    int revision_ = 0;
};

// Makes a definition known under a name, before those of the libraries; for tests.
void registerdefinition(const QString &name, const QString &text);
