#pragma once

#include "platform/grid/definition.h"

// What the files that implement Definition share.

// What a property's value may be, and how describe() returns it.
enum class Holds : quint8 { Text, Number, Bit, YesNo, Type, Style };

// The value as describe() returns it: numbers in their shortest form, flags as 1 and 0 or as yes and no. Nothing if it
// is not of that kind.
std::optional<QString> accepted(Holds kind, const QString &value);

struct PropertyInfo {
    QString name;
    quint8 of; // the types of objects that have it, one bit for each
    Holds holds;
    QString fallback;    // null = no value, or calculated when the definition is read
    bool perrow = false; // may also be "default⇥expression"
    bool quiet = false;  // written only when it was stated

    bool isfor(GridObject::Type type) const { return of & (1 << type); }
    bool isnumber() const { return holds == Holds::Number || holds == Holds::Bit || holds == Holds::YesNo; }
};
const PropertyInfo &propertyinfo(Prop property);
std::optional<Prop> findproperty(const QString &name); // in lower case

// Sets a property and all that follows from it. Returns what is wrong, or "".
QString assignproperty(GridObject &object, Prop property, const QString &value);
// Sets a property to a calculated value, unchecked and without effect on others.
void derive(GridObject &object, Prop property, const QString &text);
void derive(GridObject &object, Prop property, Decimal number);
// The whole value: "default⇥expression" if it has an expression.
QString wholevalue(const Setting &setting);

// A setting of the whole grid, by its path without "grid.".
struct GridSettingInfo {
    QString path;
    QString clause; // that holds it; "" = it is in no definition
    Holds holds;
    QString fallback;
    bool readonly = false;
};
const QList<GridSettingInfo> &gridsettings();
const GridSettingInfo *findgridsetting(const QString &path);

// header, detail, summary, footer, and header.n and trailer.n of groups.
bool isband(const QString &name);

// keyword( name=value … )
struct DefinitionClause {
    struct Property {
        QString name; // in lower case
        QString value;
        QStringList list; // of a value in brackets
        int line = 0;
    };
    QString keyword; // in lower case
    QList<Property> properties;
    int line = 0;
    QString error; // what is wrong with its form, or ""
};

// Parses the text of definitions and of modify().
class DefinitionText
{
public:
    explicit DefinitionText(const QString &text) : text_(text) { }

    bool atend(); // skips blanks and comments
    int line() const;
    QString word(); // up to a blank, a bracket or "="; never empty before the end
    bool take(QChar sign);
    // The value after "=". Nothing if its quote is never closed; the rest of the text is then lost.
    std::optional<QString> value();
    // Reads on to the closing bracket, whatever is wrong inside.
    DefinitionClause clause();

private:
    bool isblank() const;
    std::optional<QString> quotedvalue();
    std::optional<QStringList> list();

    const QString text_;
    qsizetype at_ = 0;
    mutable qsizetype counted_ = 0; // lines are counted up to here
    mutable int line_ = 1;
};

QString atline(int line, const QString &reason);

// An object just read, with the shorthands that are still to be expanded.
struct Definition::Draft {
    GridObject *object = nullptr;
    QString title = {};
    QString under = {};
    int line = 0;                // in a form, 0 = the same as the object before it
    int textline = 0;            // of the definition, for errors
    GridObject *label = nullptr; // made from title
};
