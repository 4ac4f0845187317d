/*
 * Describes the properties of objects and the settings of the grid in two tables, and holds the
 * code that checks, stores and writes back single values. A value from outside enters through
 * assignproperty, which splits off a per-row expression, normalises the rest with accepted, stores
 * it and then updates what hangs on it, such as formats and the edit style. derive stores a
 * computed value without those checks and follow-ups. wholevalue turns a stored setting back into
 * text that assignproperty can read.
 */
#include "platform/grid/definitionparts.h"

using namespace Qt::StringLiterals;

// One bit per object type, so that a table row can name several types at once. Parameters called
// column further down hide the mask of that name.
static constexpr quint8 column = 1 << GridObject::Column;
static constexpr quint8 compute = 1 << GridObject::Compute;
static constexpr quint8 text = 1 << GridObject::Text;
static constexpr quint8 button = 1 << GridObject::Button;
static constexpr quint8 line = 1 << GridObject::Line;
static constexpr quint8 cell = column | compute;
static constexpr quint8 box = cell | text | button;
static constexpr quint8 any = box | line;

// The position is the only link between a row and its Prop, so a row in the wrong place gives the
// properties after it the wrong name, kind and default. A null fallback, {}, means the property is
// absent until set; u""_s is a real default that happens to be empty.
static const std::array<PropertyInfo, size_t(Prop::Count)> &properties()
{
    using enum Holds;
    // perrow lets a value carry an expression after a tab. quiet keeps a default or derived value
    // out of the written text; there the property appears only when it was given.
    constexpr bool perrow = true, quiet = true;
    // In the order of Prop.
    static const std::array<PropertyInfo, size_t(Prop::Count)> table{{
        {u"visible"_s, any, Bit, u"1"_s, perrow},
        {u"x"_s, box, Number, {}},
        {u"y"_s, box, Number, {}},
        {u"width"_s, box, Number, {}},
        {u"height"_s, box, Number, {}},
        {u"color"_s, box, Number, u"33554432"_s, perrow},
        {u"background.color"_s, any, Number, u"536870912"_s, perrow},
        {u"background.mode"_s, any, Number, u"1"_s},
        {u"alignment"_s, box, Number, {}},
        {u"border"_s, box, Number, {}},
        {u"font.face"_s, box, Text, u"宋体"_s},
        {u"font.height"_s, box, Number, u"-9"_s},
        {u"font.weight"_s, box, Number, u"400"_s},
        {u"font.italic"_s, box, Bit, u"0"_s},
        {u"font.underline"_s, box, Bit, u"0"_s},
        {u"font.charset"_s, box, Number, u"134"_s},
        {u"font.family"_s, box, Number, u"0"_s},
        {u"font.pitch"_s, box, Number, u"2"_s},
        {u"tag"_s, any, Text, {}},
        {u"text"_s, text | button, Text, u""_s},
        {u"expression"_s, compute, Text, u""_s},
        {u"coltype"_s, cell, Type, {}},
        {u"format"_s, cell, Text, {}, perrow},
        {u"dbname"_s, column, Text, {}},
        {u"key"_s, column, YesNo, u"no"_s},
        {u"unique"_s, column, YesNo, u"no"_s, false, quiet},
        {u"update"_s, column, YesNo, {}},
        {u"compare"_s, column, YesNo, {}, false, quiet},
        {u"initial"_s, column, Text, {}},
        {u"protect"_s, column, Bit, u"0"_s, perrow},
        {u"tabsequence"_s, column, Number, {}},
        {u"edit.style"_s, column, Style, u"edit"_s},
        {u"edit.format"_s, column, Text, {}, perrow, quiet},
        {u"edit.password"_s, column, YesNo, u"no"_s, false, quiet},
        {u"editmask.mask"_s, column, Text, {}, false, quiet},
        {u"editmask.spin"_s, column, YesNo, {}, false, quiet},
        {u"checkbox.on"_s, column, Text, u"1"_s, false, quiet},
        {u"checkbox.off"_s, column, Text, u"0"_s, false, quiet},
        {u"checkbox.text"_s, column, Text, u""_s, false, quiet},
        {u"values"_s, column, Text, {}, false, quiet},
        {u"ddlb.allowedit"_s, column, YesNo, u"no"_s, false, quiet},
        {u"dddw.name"_s, column, Text, {}, false, quiet},
        {u"dddw.datacolumn"_s, column, Text, {}, false, quiet},
        {u"dddw.displaycolumn"_s, column, Text, {}, false, quiet},
        {u"dddw.showlist"_s, column, YesNo, u"no"_s, false, quiet},
        {u"dddw.allowedit"_s, column, YesNo, u"no"_s, false, quiet},
        {u"dddw.useasborder"_s, column, YesNo, u"no"_s, false, quiet},
        {u"dddw.autohscroll"_s, column, YesNo, u"no"_s, false, quiet},
        {u"dddw.vscrollbar"_s, column, YesNo, u"no"_s, false, quiet},
        {u"dddw.lines"_s, column, Number, u"8"_s, false, quiet},
        {u"dddw.percentwidth"_s, column, Number, u"100"_s, false, quiet},
        {u"unit"_s, cell, Text, {}, perrow, quiet},
        {u"stretch"_s, cell, YesNo, {}, false, quiet},
        {u"aside"_s, cell, YesNo, u"no"_s, false, quiet},
        {u"fixed"_s, cell, YesNo, u"no"_s, false, quiet},
        {u"x1"_s, line, Number, u"0"_s},
        {u"y1"_s, line, Number, u"0"_s},
        {u"x2"_s, line, Number, u"0"_s},
        {u"y2"_s, line, Number, u"0"_s},
        {u"pen.width"_s, line, Number, u"5"_s, perrow},
        {u"pen.style"_s, line, Number, u"0"_s},
        {u"pen.color"_s, line, Number, u"0"_s},
    }};
    return table;
}

const PropertyInfo &propertyinfo(Prop property) { return properties()[size_t(property)]; }

// Names must match exactly, case included: "width" is found, "Width" is not. The hash is built on
// the first call and only read after that.
std::optional<Prop> findproperty(const QString &name)
{
    static const QHash<QString, Prop> byname = [] {
        QHash<QString, Prop> names;
        for (size_t i = 0; i < properties().size(); ++i)
            names.insert(properties()[i].name, Prop(i));
        return names;
    }();
    const auto found = byname.constFind(name);
    return found == byname.constEnd() ? std::nullopt : std::optional(*found);
}

// The second entry of a row is the clause in which the setting may stand. The reader compares it
// with the keyword and the writer asks for "grid" and "table", so a setting with an empty clause
// is neither read from a definition nor written to one. The writer keeps the order of the rows.
const QList<GridSettingInfo> &gridsettings()
{
    using enum Holds;
    constexpr bool readonly = true;
    static const QList<GridSettingInfo> table{
        {u"color"_s, u"grid"_s, Number, u"16777215"_s},
        {u"readonly"_s, u"grid"_s, YesNo, u"no"_s},
        {u"printer"_s, u"grid"_s, Text, u""_s},
        {u"zoom"_s, u"grid"_s, Number, u"100"_s},
        {u"print.newrow"_s, u"grid"_s, YesNo, u"no"_s},
        {u"print.paper.size"_s, u"grid"_s, Number, u"0"_s},
        {u"print.orientation"_s, u"grid"_s, Number, u"0"_s},
        {u"print.margin.top"_s, u"grid"_s, Number, u"151"_s},
        {u"print.margin.bottom"_s, u"grid"_s, Number, u"151"_s},
        {u"print.margin.left"_s, u"grid"_s, Number, u"173"_s},
        {u"print.margin.right"_s, u"grid"_s, Number, u"173"_s},
        {u"select"_s, u"table"_s, Text, u""_s},
        {u"arguments"_s, u"table"_s, Text, u""_s},
        {u"updatetable"_s, u"table"_s, Text, {}},
        {u"updatewhere"_s, u"table"_s, Number, u"0"_s},
        {u"updatekeyinplace"_s, u"table"_s, YesNo, u"yes"_s},
        // These belong to the view.
        {u"print.documentname"_s, {}, Text, u""_s},
        {u"print.preview"_s, {}, YesNo, u"no"_s},
        {u"horizontalscrollposition"_s, {}, Number, u"0"_s},
        {u"firstrowonpage"_s, {}, Number, u"0"_s, readonly},
        {u"lastrowonpage"_s, {}, Number, u"0"_s, readonly},
    };
    return table;
}

// Null for an unknown path, otherwise a pointer into the static table, which stays valid. Band
// heights and processing have no row, so readclause tests for those itself.
const GridSettingInfo *findgridsetting(const QString &path)
{
    for (const GridSettingInfo &info : gridsettings()) {
        if (info.path == path)
            return &info;
    }
    return nullptr;
}

bool isband(const QString &name)
{
    if (name == "header" || name == "detail" || name == "summary" || name == "footer")
        return true;
    // Bands of a group carry its level: header.1 and trailer.2 are bands, but trailer, header.0
    // and detail.1 are not. The whole rest after the dot must be a number, which rules out
    // header.1.height.
    const qsizetype dot = name.indexOf('.');
    if (dot < 0 || (name.left(dot) != "header" && name.left(dot) != "trailer"))
        return false;
    bool isnumber = false;
    return QStringView(name).mid(dot + 1).toInt(&isnumber) > 0 && isnumber;
}

// Returns the value in the one spelling that is stored, or nothing if it does not fit the kind.
// "TRUE" becomes 1 as a Bit and yes as a YesNo; plainsetting depends on this, because it compares
// with just those two words. An empty value fits Text, but not Bit, YesNo or Style.
std::optional<QString> accepted(Holds kind, const QString &value)
{
    switch (kind) {
    case Holds::Text:
        return value;
    case Holds::Number: {
        const std::optional<Decimal> number = Decimal::fromtext(value);
        return number ? std::optional(number->text()) : std::nullopt;
    }
    case Holds::Bit:
    case Holds::YesNo: {
        const QString word = value.trimmed().toLower();
        const bool on = word == "1" || word == "yes" || word == "true";
        if (!on && word != "0" && word != "no" && word != "false")
            return {};
        return kind == Holds::Bit ? (on ? u"1"_s : u"0"_s) : (on ? u"yes"_s : u"no"_s);
    }
    case Holds::Type: {
        const std::optional<ColType> type = ColType::fromtext(value);
        return type ? std::optional(type->text()) : std::nullopt;
    }
    case Holds::Style: {
        const QString word = value.trimmed().toLower();
        const bool known = QStringList{"edit", "editmask", "checkbox", "ddlb", "dddw"}.contains(word);
        return known ? std::optional(word) : std::nullopt;
    }
    }
    return {};
}

static Setting plainsetting(const PropertyInfo &info, const QString &text)
{
    Setting setting;
    // Keeps absent and empty apart. format="" becomes null, since format has no default, and the
    // writer leaves it out; text="" stays an empty string and is written.
    setting.text = !text.isEmpty() ? text : info.fallback.isNull() ? QString() : u""_s;
    // Text that is no number counts as 0, so the caller has to reject bad input beforehand, as
    // assignproperty does.
    if (info.holds == Holds::Number)
        setting.number = Decimal::fromtext(text).value_or(Decimal());
    else if (info.isnumber())
        setting.number = text == "1" || text == "yes";
    return setting;
}

// Replaces the whole setting, so an expression or given mark from before is gone. It checks
// neither type nor value and leaves fields such as coltype, values and updatetable alone; a
// property that feeds one of those needs assignproperty.
void derive(GridObject &object, Prop property, const QString &text)
{
    object.settings[size_t(property)] = plainsetting(propertyinfo(property), text);
}

// Goes through the text so that both halves of the setting hold the same number.
void derive(GridObject &object, Prop property, Decimal number) { derive(object, property, number.text()); }

// "shown⇥stored/shown⇥stored". A tab, / or ~ inside an entry has ~ before it.
static QList<std::pair<QString, QString>> valuesfromtext(const QString &text)
{
    QList<std::pair<QString, QString>> values;
    QString part[2];
    int half = 0;
    // Closes an entry. One without a tab stores what it shows: Yes/No gives (Yes, Yes) and (No,
    // No). An entry with neither text nor tab is dropped, so a//b has two entries and a final /
    // adds none, while a lone tab is kept as a pair of empty texts.
    const auto finish = [&] {
        if (half == 1 || !part[0].isEmpty())
            values.append({part[0], half == 1 ? part[1] : part[0]});
        part[0].clear();
        part[1].clear();
        half = 0;
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar next = i + 1 < text.size() ? text[i + 1] : QChar();
        // Before any other character, or at the end of the text, a ~ is an ordinary character and
        // is kept.
        if (text[i] == '~' && (next == '~' || next == '/' || next == '\t'))
            part[half] += text[++i];
        else if (text[i] == '/')
            finish();
        else if (text[i] == '\t' && half == 0)
            half = 1;
        else
            part[half] += text[i];
    }
    finish();
    return values;
}

static QString valuestotext(const QList<std::pair<QString, QString>> &values)
{
    // ~ has to be masked first, or the ones added for / and tab would be doubled: a/b must become
    // a~/b, not a~~/b.
    const auto masked = [](QString text) { return text.replace('~', "~~").replace('/', "~/").replace('\t', "~\t"); };
    QStringList entries;
    for (const auto &[shown, stored] : values)
        entries += masked(shown) + '\t' + masked(stored);
    return entries.join('/');
}

void Definition::setvalues(int column, const QList<std::pair<QString, QString>> &shown_and_stored)
{
    // column counts from 1. Going through assignproperty keeps the text, the parsed list and the
    // edit style in step. Its result can be ignored: each column has this property, any text is
    // accepted, and as values is not per row, its tabs are not taken for the start of an
    // expression. An empty list leaves the text null.
    assignproperty(*columns_[size_t(column - 1)], Prop::Values, valuestotext(shown_and_stored));
    ++revision_;
}

// Adjusts the edit style of a column to a property that was just set.
static void derivestyle(GridObject &column, Prop property)
{
    // List, mask and checkbox replace only a plain edit, so the first of them wins: values
    // followed by a mask stays a ddlb. dddw.name overrides any style, and clearing it turns a dddw
    // back into an edit.
    const bool plain = column.text(Prop::EditStyle) == "edit";
    const bool empty = column.text(property).isEmpty();
    if (property == Prop::DddwName && !empty)
        derive(column, Prop::EditStyle, u"dddw"_s);
    else if (property == Prop::DddwName && column.text(Prop::EditStyle) == "dddw")
        derive(column, Prop::EditStyle, u"edit"_s);
    else if (property == Prop::Values && plain && !empty)
        derive(column, Prop::EditStyle, u"ddlb"_s);
    else if (property == Prop::EditMaskMask && plain && !empty)
        derive(column, Prop::EditStyle, u"editmask"_s);
    else if (property >= Prop::CheckBoxOn && property <= Prop::CheckBoxText && plain)
        derive(column, Prop::EditStyle, u"checkbox"_s);
}

// Returns an empty string, or the reason why the value was refused; the object is then unchanged.
QString assignproperty(GridObject &object, Prop property, const QString &value)
{
    const PropertyInfo &info = propertyinfo(property);
    if (!info.isfor(object.type))
        return object.name + " has no " + info.name;

    QString plain = value, expression;
    // 1⇥if(a > 0, 1, 0) is split at the first tab into the default 1 and the expression, which is
    // not checked here. The default must be valid by itself: visible with nothing before the tab
    // is refused.
    if (const qsizetype tab = info.perrow ? value.indexOf('\t') : -1; tab >= 0) {
        // The default may itself be quoted.
        plain = value.left(tab);
        if (plain.startsWith('\'') || plain.startsWith('"'))
            plain = DefinitionText(plain).value().value_or(plain);
        expression = value.mid(tab + 1).trimmed();
    }
    const std::optional<QString> text = accepted(info.holds, plain);
    if (!text)
        return object.name + '.' + info.name + " cannot be " + plain;

    Setting &setting = object.settings[size_t(property)];
    setting = plainsetting(info, *text);
    setting.expression = expression;
    setting.given = true;

    // Copies the setting, expression included, to a property that was not given. The copy is not
    // marked as given either, so a later change can replace it and the quiet edit.format stays out
    // of the written text.
    const auto follow = [&](Prop other) {
        if (object[other].given)
            return;
        object.settings[size_t(other)] = object[property];
        object.settings[size_t(other)].given = false;
    };
    if (property == Prop::ColType) {
        object.coltype = *ColType::fromtext(*text);
    } else if (property == Prop::DbName) {
        // Sales.Orders.Id gives the table sales.orders and the column id. Without a dot the table
        // is empty and the whole text is the column.
        const qsizetype dot = text->lastIndexOf('.');
        object.updatetable = text->left(std::max<qsizetype>(dot, 0)).toLower();
        object.updatecolumn = text->mid(dot + 1).toLower();
    } else if (property == Prop::Values) {
        object.values = valuesfromtext(*text);
    } else if (property == Prop::Format && object.type == GridObject::Column) {
        follow(Prop::EditFormat);
    } else if (property == Prop::EditMaskMask && !text->isEmpty()) {
        // Clearing the mask leaves the formats as they are. If edit.format is not given, it takes
        // the mask or the format, whichever was set last.
        follow(Prop::Format);
        follow(Prop::EditFormat);
    }
    if (object.type == GridObject::Column)
        derivestyle(object, property);
    return {};
}

// The reverse of the split in assignproperty. Without an expression the text goes out unchanged,
// even with a quote in front, because quotes are only stripped where a tab was found.
QString wholevalue(const Setting &setting)
{
    if (setting.expression.isEmpty())
        return setting.text;
    // A default that begins with a quote is itself quoted, or reading would strip that quote.
    const bool ambiguous = setting.text.startsWith('\'') || setting.text.startsWith('"');
    QString text = setting.text;
    // The default 'a' with the expression b becomes "'a'"⇥b. Again ~ is masked before the
    // characters that get one.
    if (ambiguous)
        text = '"' + text.replace('~', "~~").replace('"', "~\"") + '"';
    return text + '\t' + setting.expression;
}
