/*
 * Works out what a definition leaves unsaid. derivetype() compiles a computed field's expression
 * against a scope without rows and takes the type of its result; derivedefaults() fills properties
 * that have no value yet. The order matters, because later defaults read earlier ones: the type
 * decides alignment and width, and Update and Protect decide the tab position.
 */
#include "platform/grid/definitionparts.h"
#include "platform/grid/expression.h"

using namespace Qt::StringLiterals;

// Lets expressions be compiled for a definition without rows.
class TypeScope : public ExpressionScope
{
public:
    explicit TypeScope(const Definition &definition) : definition_(definition) { }

    int findcolumn(QStringView name) const override { return definition_.columnnumber(name); }
    ColType columntype(int column) const override { return definition_.column(column).coltype; }
    std::shared_ptr<const Expression> computed(QStringView name) const override
    {
        const GridObject *field = definition_.find(name);
        // This also ends longer circles: if a refers to b and b to a, the second request for a
        // finds it in open_ and gets null instead of recursing without end.
        if (!field || field->type != GridObject::Compute || open_.contains(field))
            return {};
        open_.append(field);
        const auto expression = Expression::compile(field->text(Prop::Expression), *this);
        open_.removeLast();
        return expression;
    }
    int rowcount() const override { return 0; }
    const Value &cell(int, int, bool) const override
    {
        // The caller gets a reference, so the null value has to outlive the call.
        static const Value null;
        return null;
    }
    bool isrownew(int) const override { return false; }
    QString lookupdisplay(int, int) const override { return {}; }
    QString describe(const QString &) const override { return {}; }
    quint64 revision() const override { return 0; }
    void expressionfailed(const QString &, const QString &) const override { }

private:
    const Definition &definition_;
    mutable QList<const GridObject *> open_; // being compiled; a field that refers to itself is not found
};

void Definition::derivetype(GridObject &field)
{
    const auto expression = TypeScope(*this).computed(field.name);
    // A field whose expression does not compile is treated as a number.
    const char type = expression ? expression->resulttype() : 'n';
    field.coltype = type == 't' ? ColType{ColType::Char, 255}
        : type == 'd'           ? ColType{ColType::DateTime, 0}
                                : ColType{ColType::Number, 0};
    derive(field, Prop::ColType, field.coltype.text());
}

// Five characters give 55 * 5 + 20 = 295.
static Decimal textwidth(const QString &text) { return 55 * text.size() + 20; }

static Decimal cellwidth(const ColType &type)
{
    if (type.kind == ColType::Char)
        return std::clamp<Decimal>(35 * Decimal(type.size) + 20, 300, 900);
    return type.ismoment() ? 420 : 350;
}

void Definition::derivedefaults(GridObject &object, const QString &title)
{
    const auto fill = [&object](Prop property, const QString &text) {
        // A value that is already there wins, and a property that this kind of object lacks is
        // skipped. Clearing given afterwards keeps a default from counting as stated in the
        // definition.
        if (!propertyinfo(property).isfor(object.type) || !object.text(property).isNull())
            return;
        assignproperty(object, property, text);
        object.settings[size_t(property)].given = false;
    };
    const QString table = setting(u"updatetable"_s);
    const bool iscell = object.type == GridObject::Column || object.type == GridObject::Compute;
    const bool isheading = object.type == GridObject::Text && gridstyle_ && object.band == "header";

    if (object.type == GridObject::Column) {
        fill(Prop::ColType, object.coltype.text());
        // For the table orders, both orders_id and id become orders.id.
        const bool prefixed = object.name.startsWith(table + '_', Qt::CaseInsensitive);
        if (!table.isEmpty())
            fill(Prop::DbName, table + '.' + object.name.mid(prefixed ? table.size() + 1 : 0));
        // updatetable is a half of dbname, so DbName has to be filled before this is read.
        const bool saved = !table.isEmpty() && object.updatetable == table.toLower();
        fill(Prop::Update, saved ? u"yes"_s : u"no"_s);
        // Column 3 gets 30 if it is visible, updated and not protected, otherwise 0.
        const bool entered = object.is(Prop::Visible) && object.is(Prop::Update) && !object.is(Prop::Protect);
        fill(Prop::TabSequence, QString::number(entered ? 10 * object.id : 0));
        // Texts of 100 characters or more share the spare width, unless they are set aside.
        const bool isname = object.coltype.kind == ColType::Char && object.coltype.size >= 100;
        fill(Prop::Stretch, isname && !object.is(Prop::Aside) ? u"yes"_s : u"no"_s);
    }
    fill(Prop::Alignment, iscell && object.coltype.isnumeric() ? u"1"_s : isheading ? u"2"_s : u"0"_s);
    const bool editable = object.is(Prop::TabSequence) && !object.is(Prop::Protect);
    fill(Prop::Border, editable && !gridstyle_ ? u"5"_s : u"0"_s);
    fill(Prop::Format,
         !object.coltype.ismoment()                 ? u"[general]"_s
             : object.coltype.kind == ColType::Time ? u"[time]"_s
                                                    : u"[shortdate]"_s);

    const Decimal width = iscell ? cellwidth(object.coltype) : textwidth(object.text(Prop::Text));
    // The title can widen the object: a number cell has 350, but a title of ten characters needs
    // 570.
    fill(Prop::Width, std::max(width, title.isEmpty() ? 0 : textwidth(title)).text());
    // Kept as the last placed width, so that arrange() has something to compare with from the
    // start.
    object.placedwidth_ = object.number(Prop::Width);
    fill(Prop::Height, gridstyle_ ? u"60"_s : u"72"_s);
    if (!gridstyle_)
        return; // flow() places the objects of a form
    fill(Prop::Y, u"8"_s);
    // Cells of the detail band get no x here, because arrange() places them side by side.
    if (!isplaced(object))
        fill(Prop::X, u"5"_s);
}
