/*
 * Builds a Definition from text: one pass over the clauses, then the steps that need all of them.
 * readclause stores settings itself and passes groups to readgroup and objects to readobject,
 * which keeps a Draft of what matters only while reading, such as title, line and under. complete
 * then fills in bands, headings, types and defaults before the layout places the objects. The
 * first error stops everything and travels up as text with its line.
 */
#include "platform/grid/definitionparts.h"

using namespace Qt::StringLiterals;

// Returns null exactly when error is not empty.
std::unique_ptr<Definition> Definition::read(const QString &text, QString &error)
{
    auto definition = std::make_unique<Definition>();
    std::vector<Draft> drafts;
    DefinitionText source(text);
    QList<int> grouplines;
    bool hasgrid = false;
    error.clear();
    while (error.isEmpty() && !source.atend()) {
        const DefinitionClause clause = source.clause();
        hasgrid |= clause.keyword == "grid";
        // readgroup adds one group per clause, so grouplines[i] is the line of groups_[i]. A
        // clause that fails adds none, but it also ends the loop.
        if (clause.keyword == "group")
            grouplines += clause.line;
        error = clause.error.isEmpty() ? definition->readclause(clause, drafts) : clause.error;
    }
    if (error.isEmpty() && !hasgrid)
        error = atline(1, u"no grid( clause"_s);
    // A group may stand before the columns it names, so the names are looked up only after the
    // last clause.
    for (qsizetype i = 0; i < grouplines.size() && error.isEmpty(); ++i) {
        for (const QString &name : definition->groups_[i].by) {
            if (!definition->object(name))
                error = atline(grouplines[i], "no column " + name);
        }
    }
    if (error.isEmpty())
        error = definition->complete(drafts);
    if (!error.isEmpty())
        return {};
    // placeunder copies x and width from columns, so arrange must have placed them. It also has to
    // come second to override where arrange put the objects under them.
    definition->arrange();
    definition->placeunder(drafts);
    definition->deriveheights();
    return definition;
}

QString Definition::readclause(const DefinitionClause &clause, std::vector<Draft> &drafts)
{
    // A band takes a height and nothing else: header(height=90) sets header.height. The :: is
    // needed because the variable hides the function.
    const bool isband = ::isband(clause.keyword);
    if (clause.keyword == "group")
        return readgroup(clause);
    if (clause.keyword != "grid" && clause.keyword != "table" && !isband)
        return readobject(clause, drafts);

    for (const DefinitionClause::Property &property : clause.properties) {
        const GridSettingInfo *info = findgridsetting(property.name);
        // A setting must stand in its own clause, so zoom is refused in table(, and the settings
        // of the view are refused in both.
        const bool known = isband                                       ? property.name == "height"
            : property.name == "processing" && clause.keyword == "grid" ? true
                                                                        : info && info->clause == clause.keyword;
        if (!known)
            return atline(property.line, clause.keyword + " has no " + property.name);
        const QString path = isband ? clause.keyword + ".height" : property.name;
        if (const QString reason = assignsetting(path, property.value); !reason.isEmpty())
            return atline(property.line, reason);
    }
    return {};
}

QString Definition::readgroup(const DefinitionClause &clause)
{
    GridGroup group;
    // These three are read first, wherever they stand, because the paths below need the level. A
    // newpage that is neither yes nor no counts as no.
    for (const DefinitionClause::Property &property : clause.properties) {
        if (property.name == "level")
            group.level = property.value.toInt();
        else if (property.name == "by")
            group.by = property.list.isEmpty() ? QStringList{property.value} : property.list;
        else if (property.name == "newpage")
            group.newpage = accepted(Holds::YesNo, property.value) == "yes";
    }
    // A level that is not a number has become 0 and is refused here too.
    if (group.level < 1 || group.by.isEmpty())
        return atline(clause.line, u"a group needs a level above 0 and a column"_s);

    for (const DefinitionClause::Property &property : clause.properties) {
        if (property.name == "level" || property.name == "by" || property.name == "newpage")
            continue;
        const qsizetype dot = property.name.indexOf('.');
        // At level 2, header.height becomes header.2.height, the path under which the writer looks
        // for it. Without a dot the path is meaningless and not used.
        const QString path = property.name.left(dot) + '.' + QString::number(group.level) + property.name.mid(dot);
        const QString reason = dot > 0 ? assignsetting(path, property.value) : "group has no " + property.name;
        if (!reason.isEmpty())
            return atline(property.line, reason);
    }
    groups_ += group;
    return {};
}

// An object with the defaults of its type.
static std::unique_ptr<GridObject> newobject(GridObject::Type type)
{
    auto object = std::make_unique<GridObject>();
    object->type = type;
    for (size_t i = 0; i < size_t(Prop::Count); ++i) {
        const PropertyInfo &info = propertyinfo(Prop(i));
        // The other properties stay null. The writer skips those, and arrange takes a null x as a
        // cell that has no place yet.
        if (info.isfor(type) && !info.fallback.isNull())
            derive(*object, Prop(i), info.fallback);
    }
    return object;
}

static std::optional<GridObject::Type> objecttype(const QString &keyword)
{
    using enum GridObject::Type;
    // typetext also supplies the keyword when writing, so both directions use the same words.
    for (const GridObject::Type type : {Column, Compute, Text, Button, Line}) {
        GridObject object;
        object.type = type;
        if (object.typetext() == keyword)
            return type;
    }
    return {};
}

QString Definition::readobject(const DefinitionClause &clause, std::vector<Draft> &drafts)
{
    const std::optional<GridObject::Type> type = objecttype(clause.keyword);
    if (!type)
        return atline(clause.line, "unknown clause " + clause.keyword);

    std::unique_ptr<GridObject> object = newobject(*type);
    // The object stays at its address when its owner moves into objects_ and when that vector
    // grows, so the pointers in drafts and columns_ remain valid.
    Draft draft{.object = object.get(), .textline = clause.line};
    const bool iscell = type == GridObject::Column || type == GridObject::Compute;
    const bool isbox = type != GridObject::Line;
    QString style; // set last, because other properties affect it too
    for (const DefinitionClause::Property &property : clause.properties) {
        QString reason;
        const std::optional<Prop> known = findproperty(property.name);
        if (property.name == "name")
            object->name = property.value;
        else if (property.name == "band")
            object->band = property.value.toLower();
        else if (property.name == "title" && iscell)
            draft.title = property.value;
        else if (property.name == "under" && isbox)
            draft.under = property.value;
        else if (property.name == "line" && isbox)
            draft.line = property.value.toInt();
        else if (known == Prop::EditStyle)
            style = property.value;
        else if (known)
            reason = assignproperty(*object, *known, property.value);
        else
            reason = clause.keyword + " has no " + property.name;
        if (!reason.isEmpty())
            return atline(property.line, reason);
    }
    // With edit.style="edit" and checkbox.on="Y", the second makes the column a checkbox; setting
    // the style now brings back edit, whatever the order in the text.
    if (!style.isEmpty()) {
        if (const QString reason = assignproperty(*object, Prop::EditStyle, style); !reason.isEmpty())
            return atline(clause.line, reason);
    }
    // An empty band passes, since complete chooses one later.
    if (!object->band.isEmpty() && !isband(object->band))
        return atline(clause.line, "no band " + object->band);

    // Only columns need a name.
    const QString name = std::exchange(object->name, {});
    if (!name.isEmpty() || type == GridObject::Column) {
        if (const QString reason = assignname(*object, name); !reason.isEmpty())
            return atline(clause.line, reason);
    }
    if (type == GridObject::Column) {
        // Added before the id is taken, so that the count includes this column. No failure can
        // follow, so columns_ never points at an object that objects_ does not own.
        columns_.push_back(object.get());
        object->id = columncount();
    }
    objects_.push_back(std::move(object));
    drafts.push_back(draft);
    return {};
}

QString Definition::complete(std::vector<Draft> &drafts)
{
    // This waits for the last clause because under may name a later object and the grid clause may
    // come last. Bands must be set before addheadings, which copies them in a form.
    for (const Draft &draft : drafts) {
        if (!draft.under.isEmpty() && !object(draft.under))
            return atline(draft.textline, "no column " + draft.under);
        if (draft.object->band.isEmpty())
            draft.object->band = draft.object->type == GridObject::Text && gridstyle_ ? u"header"_s : u"detail"_s;
    }
    if (const QString reason = addheadings(drafts); !reason.isEmpty())
        return reason;

    for (const Draft &draft : drafts) {
        if (draft.object->type == GridObject::Compute)
            derivetype(*draft.object);
        derivedefaults(*draft.object, draft.title);
        if (draft.label)
            derivedefaults(*draft.label, {});
    }
    // flow puts labels before their objects and adds up widths, so it needs the headings and
    // defaults from above.
    if (!gridstyle_)
        flow(drafts);
    return {};
}

// Everything else is drawn on top of the headings, so they come first.
QString Definition::addheadings(std::vector<Draft> &drafts)
{
    // Collected apart so that drafts can be walked without changing objects_, and so that the
    // headings keep the order of their cells.
    std::vector<std::unique_ptr<GridObject>> headings;
    for (Draft &draft : drafts) {
        if (draft.title.isEmpty())
            continue;
        std::unique_ptr<GridObject> heading = newobject(GridObject::Text);
        // headed() finds the cell by cutting off this _t, so the ending has to stay the same in
        // both places.
        if (const QString reason = assignname(*heading, draft.object->name + "_t"); !reason.isEmpty())
            return atline(draft.textline, reason);
        heading->band = gridstyle_ ? u"header"_s : draft.object->band;
        assignproperty(*heading, Prop::Text, draft.title);
        if (gridstyle_ && draft.title.contains(u'\n')) // two lines, which need a header(height=…)
            assignproperty(*heading, Prop::Height, u"128"_s);
        draft.label = heading.get();
        headings.push_back(std::move(heading));
    }
    // Only the owners move, so the label pointers in drafts still hold.
    objects_.insert(objects_.begin(), std::make_move_iterator(headings.begin()),
                    std::make_move_iterator(headings.end()));
    return {};
}
