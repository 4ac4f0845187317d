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

// The properties of a grid's objects, in the order in which they are written. The table in definition_properties.cpp
// gives each its name, its default, the kinds of objects that have it and whether it may hold an expression.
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
    Unique, // no two rows of the table share a value, though it is not the key
    Update,
    Compare, // with what is stored, before a save; see GridWriter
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
    Unit,    // what a number counts, such as 箱; stands behind it on the screen
    Stretch, // takes a share of the spare width on the screen
    Aside,   // moves to the far right when the columns do not all fit
    Fixed,   // sized by the user: takes no spare width and grows only for figures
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
    QString text;                                       // without the expression; null = no value
    Decimal number;                                     // the same as a number; yes counts as 1
    QString expression;                                 // "" = none
    mutable std::shared_ptr<const Expression> compiled; // kept by the grid that evaluates it
    bool given = false;                                 // stated in the definition or by modify(), not calculated
};

// A column, computed field, text, button or line of a definition.
class GridObject
{
public:
    enum Type : quint8 { Column, Compute, Text, Button, Line };

    Type type = Text;
    int id = 0;   // a column's number, 0 for other objects
    QString name; // as written
    QString band; // header, header.1, detail, trailer.1, summary, footer

    const Setting &operator[](Prop p) const { return settings[size_t(p)]; }
    const QString &text(Prop p) const { return (*this)[p].text; }
    const Decimal &number(Prop p) const { return (*this)[p].number; }
    bool is(Prop p) const { return (*this)[p].number != Decimal(0); } // for flags written 1/0 and yes/no
    QString typetext() const;                                         // column, compute, text, button or line
    bool haslist() const;                                             // a cell shows the list's text for its key
    bool isfigure() const; // a number or a date, which misleads when it is cut off

    static constexpr int shutwidth = 73; // the narrowest that the user can make a column, in order to hide it
    bool isshut() const { return is(Prop::Fixed) && number(Prop::Width) <= shutwidth; }

    std::array<Setting, size_t(Prop::Count)> settings;
    ColType coltype;                           // of columns and computed fields
    QList<std::pair<QString, QString>> values; // the fixed list: shown, stored
    QString updatetable, updatecolumn;         // the two halves of dbname, in lower case

    // In grid style: a hidden column, which is placed to the right of the visible ones, or an object that belongs to
    // one. Never drawn, whatever visible says.
    bool isbehind() const { return behind_; }

private:
    friend class Definition;
    bool behind_ = false;
    Decimal placedwidth_; // of a column at the last arrange(); objects that had this width follow the new one
};

struct GridGroup {
    int level = 1;
    QStringList by;
    bool newpage = false;
};

// The text that says what a grid shows, read once and then kept as objects.
//
// One reader serves files, create() and the create statements of modify(); one writer serves grid.syntax. Positions are
// always calculated, so that describe() and the export have them without a screen.
class Definition
{
public:
    Definition();
    ~Definition();

    // Null if the text is not a valid definition; the error then names the line.
    static std::unique_ptr<Definition> read(const QString &text, QString &error);
    // The definition d_…, ddw_… or dw_… of that name, from the libraries' own files.
    static std::unique_ptr<Definition> load(const QString &name, QString &error);
    QString write() const;
    std::unique_ptr<Definition> copy() const;

    // One path, object.property, where the object is a name, #n or grid. Returns "!" if there is no such thing, "?" if
    // it has no value.
    QString describe(const QString &path) const;
    // Runs any number of statements and skips bad ones. Returns the first error, or "".
    QString modify(const QString &statements);
    void setvalues(int column, const QList<std::pair<QString, QString>> &shown_and_stored);

    const GridObject *find(QStringView name) const; // any object, also as #n; ignores case
    int columncount() const { return int(columns_.size()); }
    const GridObject &column(int number) const { return *columns_[size_t(number - 1)]; }
    int columnnumber(QStringView name) const;                                            // 0 for none; accepts #n, too
    const std::vector<std::unique_ptr<GridObject>> &objects() const { return objects_; } // in drawing order

    // Settings of grid and table by their path without "grid.": select, updatetable,
    // header.height, print.paper.size …
    QString setting(const QString &path) const;
    int bandheight(const QString &band) const;
    bool isgridstyle() const { return gridstyle_; }                 // a table with headings, otherwise a form
    const QStringList &arguments() const { return argumentnames_; } // in order, in lower case
    const QList<GridGroup> &groups() const { return groups_; }

    // Grows with every change; what was calculated from an older revision is out of date.
    int revision() const { return revision_; }
    // Grows when objects are added, removed or renamed, or the expression of a computed field changes. Expressions
    // compiled before are then stale; those kept in settings have been dropped.
    int structure() const { return structure_; }

private:
    struct Draft;

    GridObject *object(QStringView name) const;

    // Reading; each returns what is wrong, or "".
    QString readclause(const struct DefinitionClause &clause, std::vector<Draft> &drafts);
    QString readgroup(const DefinitionClause &clause);
    QString readobject(const DefinitionClause &clause, std::vector<Draft> &drafts);
    QString complete(std::vector<Draft> &drafts); // expands shorthands, fills in what is left out
    QString addheadings(std::vector<Draft> &drafts);
    void derivetype(GridObject &field);
    void derivedefaults(GridObject &object, const QString &title);

    // Places.
    bool isplaced(const GridObject &object) const; // in grid style, a cell of the detail band
    const GridObject *headed(const GridObject &object) const;
    void flow(std::vector<Draft> &drafts); // in a form
    void arrange();                        // in grid style
    void placeunder(const std::vector<Draft> &drafts);
    void deriveheights();

    // Statements of modify(); each returns what is wrong, or "".
    QString assign(const QString &path, const QString &value);
    QString assignsetting(const QString &path, const QString &value);
    bool isgroupkey(const GridObject &object) const;
    QString assignname(GridObject &object, const QString &name);
    QString create(const DefinitionClause &clause);
    QString destroy(const QString &name);
    void remove(GridObject *object);

    std::vector<std::unique_ptr<GridObject>> objects_;
    std::vector<GridObject *> columns_;
    QHash<QString, GridObject *> byname_; // in lower case
    QHash<QString, QString> settings_;
    QStringList argumentnames_;
    QList<GridGroup> groups_;
    bool gridstyle_ = true;
    bool moved_ = false;        // places have to be calculated again
    bool restructured_ = false; // structure() has to grow
    int revision_ = 0;
    int structure_ = 0;
};

// Registers a definition, which takes precedence over those of the libraries; for tests.
void registerdefinition(const QString &name, const QString &text);
