/*
 * Keeps definitions by name and answers questions about them. load() takes a registered text or
 * else a resource file, has read() parse it, keeps the result in known() and hands out copies, so
 * that a change by one caller does not reach the others. describe() resolves a path through
 * object(), setting() and the property table, and setting() falls back to a default where nothing
 * is stated.
 */
#include "platform/grid/definitionparts.h"

#include <QFile>

using namespace Qt::StringLiterals;

bool GridObject::haslist() const
{
    const QString &style = text(Prop::EditStyle);
    return style == "dddw"_L1 || style == "ddlb"_L1;
}

bool GridObject::isfigure() const
{
    // Cells with a list are left out because they show the list's text, not the number or date
    // they store.
    return (type == Column || type == Compute) && !haslist() && (coltype.isnumeric() || coltype.ismoment());
}

QString GridObject::typetext() const
{
    switch (type) {
    case Column:
        return u"column"_s;
    case Compute:
        return u"compute"_s;
    case Text:
        return u"text"_s;
    case Button:
        return u"button"_s;
    case Line:
        return u"line"_s;
    }
    return {};
}

Definition::Definition() = default;
Definition::~Definition() = default;

// --- by name -----------------------------------------------------------------

// Texts from registerdefinition(), by name in lower case.
static QHash<QString, QString> &registered()
{
    static QHash<QString, QString> texts;
    return texts;
}

// Each definition is read once; its grids get copies.
static QHash<QString, std::shared_ptr<const Definition>> &known()
{
    static QHash<QString, std::shared_ptr<const Definition>> definitions;
    return definitions;
}

void registerdefinition(const QString &name, const QString &text)
{
    registered()[name.toLower()] = text;
    // Without this, load() would go on copying the definition parsed from the earlier text. Copies
    // already handed out do not change.
    known().remove(name.toLower());
}

std::unique_ptr<Definition> Definition::load(const QString &name, QString &error)
{
    const QString key = name.toLower();
    // This reference points into the hash, so nothing may be inserted into known() while it is in
    // use. The first request creates a null entry; if reading fails it stays null, and the next
    // request tries again.
    std::shared_ptr<const Definition> &definition = known()[key];
    error.clear();
    if (!definition) {
        QString text = registered().value(key);
        // A null text means that nothing is registered under the name; only then is the file
        // opened.
        if (QFile file(":/grids/" + key + ".grid"); text.isNull() && file.open(QIODevice::ReadOnly))
            text = QString::fromUtf8(file.readAll());
        definition = read(text, error);
        if (!definition)
            error = "definition " + name + ": " + (text.isNull() ? u"not found"_s : error);
    }
    return definition ? definition->copy() : nullptr;
}

std::unique_ptr<Definition> Definition::copy() const
{
    // Columns and names are pointers into objects_, so both indexes are rebuilt for the twins.
    // Expressions that are already compiled are shared, while the revision and structure counters
    // of the copy start at 0.
    auto copy = std::make_unique<Definition>();
    copy->columns_.resize(columns_.size());
    for (const auto &object : objects_) {
        copy->objects_.push_back(std::make_unique<GridObject>(*object));
        GridObject *twin = copy->objects_.back().get();
        if (twin->type == GridObject::Column)
            copy->columns_[size_t(twin->id - 1)] = twin;
        if (!twin->name.isEmpty())
            copy->byname_.insert(twin->name.toLower(), twin);
    }
    copy->settings_ = settings_;
    copy->argumentnames_ = argumentnames_;
    copy->groups_ = groups_;
    copy->gridstyle_ = gridstyle_;
    return copy;
}

// --- queries -----------------------------------------------------------------

GridObject *Definition::object(QStringView name) const
{
    if (name.startsWith('#')) {
        const int number = name.mid(1).toInt();
        // "#3" gives slot 2. toInt() returns 0 for text that is not a number, so "#x" finds
        // nothing, like a number beyond the last column.
        return number >= 1 && number <= columncount() ? columns_[size_t(number - 1)] : nullptr;
    }
    return byname_.value(name.toString().toLower());
}

const GridObject *Definition::find(QStringView name) const { return object(name); }

int Definition::columnnumber(QStringView name) const
{
    const GridObject *column = object(name);
    return column ? column->id : 0;
}

QString Definition::setting(const QString &path) const
{
    if (const auto found = settings_.constFind(path); found != settings_.constEnd())
        return *found;
    const GridSettingInfo *info = findgridsetting(path);
    return info ? info->fallback : u"0"_s; // the height of a band that states none
}

int Definition::bandheight(const QString &band) const
{
    // A height that cannot be read as a number counts as 0.
    return int(Decimal::fromtext(setting(band + ".height")).value_or(Decimal()).whole());
}

QString Definition::describe(const QString &path) const
{
    const QString trimmed = path.trimmed();
    const qsizetype dot = trimmed.indexOf('.');
    // The first dot separates the two: grid.header.height becomes grid and header.height. Without
    // a dot, left(-1) returns the whole path and the property is empty.
    const QString name = trimmed.left(dot), property = dot < 0 ? QString() : trimmed.mid(dot + 1).toLower();
    const QString nothing = u"!"_s;

    if (name.compare("grid", Qt::CaseInsensitive) == 0) {
        if (property == "syntax")
            return write();
        if (property == "processing")
            return gridstyle_ ? u"1"_s : u"0"_s;
        if (property == "column.count")
            return QString::number(columncount());
        if (property == "objects") {
            QStringList names;
            for (const auto &object : objects_) {
                if (!object->name.isEmpty())
                    names += object->name;
            }
            return names.join('\t');
        }
        // chopped(7) takes off ".height", so header.1.height passes if header.1 is a band, even
        // when the settings table has no entry for it.
        if (!findgridsetting(property) && !(property.endsWith(".height") && isband(property.chopped(7))))
            return nothing;
        const QString value = setting(property);
        return value.isEmpty() && property == "updatetable" ? u"?"_s : value;
    }

    const GridObject *object = this->object(name);
    if (!object)
        return nothing;
    if (property == "name")
        return object->name;
    if (property == "type")
        return object->typetext();
    if (property == "band")
        return object->band;
    if (property == "id" && object->id)
        return QString::number(object->id);
    const std::optional<Prop> known = findproperty(property);
    if (!known || !propertyinfo(*known).isfor(object->type))
        return nothing;
    const QString value = wholevalue((*object)[*known]);
    return value.isNull() ? u"?"_s : value;
}
