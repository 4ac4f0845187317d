/*
 * Changes a definition in place. modify() goes through the statements in order and passes create,
 * destroy and path = value to their functions, each of which returns what is wrong or an empty
 * text. These functions set moved_ and restructured_, and modify() acts on the flags once at the
 * end, so places and compiled expressions can be out of date between two statements.
 */
#include "platform/grid/definitionparts.h"

using namespace Qt::StringLiterals;

QString Definition::modify(const QString &statements)
{
    QString first;
    DefinitionText text(statements);
    while (!text.atend()) {
        // Taken before the word is read, so that an error names the line where the statement began
        // and not where its value ended.
        const int line = text.line();
        const QString word = text.word();
        QString reason;
        if (word.compare("create", Qt::CaseInsensitive) == 0) {
            reason = create(text.clause());
        } else if (word.compare("destroy", Qt::CaseInsensitive) == 0) {
            reason = text.atend() ? u"nothing to destroy"_s : destroy(text.word());
        } else if (!text.take('=')) {
            reason = "no = after " + word;
        } else if (const std::optional<QString> value = text.value()) {
            reason = assign(word, *value);
        } else {
            reason = "the value of " + word + " is never closed";
        }
        // Later statements still run after a bad one, but only the first reason is kept. One that
        // already begins with "line " gets no second number.
        if (first.isEmpty() && !reason.isEmpty())
            first = reason.startsWith("line ") ? reason : atline(line, reason);
    }

    if (moved_)
        arrange();
    // Compiled expressions depend on names and on other computed fields, so all of them are
    // dropped, not just those of the changed object. The counter grows once, however many
    // statements set the flag.
    if (std::exchange(restructured_, false)) {
        ++structure_;
        for (const auto &object : objects_) {
            for (const Setting &setting : object->settings)
                setting.compiled.reset();
        }
    }
    // Grows once for each call, whatever its statements did.
    ++revision_;
    return first;
}

QString Definition::assign(const QString &path, const QString &value)
{
    const qsizetype dot = path.indexOf('.');
    const QString name = path.left(dot), property = dot < 0 ? QString() : path.mid(dot + 1).toLower();
    if (name.compare("grid", Qt::CaseInsensitive) == 0)
        return assignsetting(property, value);
    GridObject *object = this->object(name);
    if (!object)
        return "no object " + name;
    if (property == "name")
        return assignname(*object, value);
    if (property == "band") {
        if (!isband(value.toLower()))
            return "no band " + value;
        object->band = value.toLower();
        moved_ = true;
        return {};
    }
    const std::optional<Prop> known = findproperty(property);
    if (!known)
        return name + " has no " + property;
    // The statement counts as accepted, though its value is not kept.
    if (known == Prop::X && (isplaced(*object) || headed(*object)))
        return {}; // these are always placed side by side
    const QString reason = assignproperty(*object, *known, value);
    if (!reason.isEmpty())
        return reason;
    moved_ |= known == Prop::Visible || known == Prop::X || known == Prop::Width || known == Prop::X1;
    if (known == Prop::Expression) {
        // A new expression can give another type, such as text where there was a number, so the
        // field's type is derived again at once.
        derivetype(*object);
        restructured_ = true;
    }
    return {};
}

QString Definition::assignsetting(const QString &path, const QString &value)
{
    if (path == "processing") {
        if (value != "0" && value != "1")
            return "processing cannot be " + value;
        gridstyle_ = value == "1";
        // arrange() compares widths with those last placed, so a change of style starts from the
        // present ones.
        for (const auto &object : objects_)
            object->placedwidth_ = object->number(Prop::Width);
        moved_ = true;
        return {};
    }
    const GridSettingInfo *info = findgridsetting(path);
    const qsizetype dot = path.lastIndexOf('.');
    // Heights pass for any band, but colours only with two dots, as in header.1.color;
    // header.color needs an entry in the settings table.
    const bool ofband = dot > 0 && isband(path.left(dot)) &&
        (path.endsWith(".height") || (path.endsWith(".color") && path.count('.') == 2));
    if (!ofband && (!info || info->readonly))
        return "grid has no " + path + " to change";
    // info can be null only if ofband is true, since the check above has returned otherwise; the
    // order of the two must stay.
    const std::optional<QString> text = accepted(ofband ? Holds::Number : info->holds, value);
    if (!text)
        return path + " cannot be " + value;
    settings_.insert(path, *text);

    if (path == "arguments") {
        argumentnames_.clear();
        // Each part is a name with its type behind it: "ID number, From date" gives id and from.
        for (const QString &argument : text->split(',', Qt::SkipEmptyParts))
            argumentnames_ += argument.simplified().section(' ', 0, 0).toLower();
    }
    return {};
}

bool Definition::isgroupkey(const GridObject &object) const
{
    // Groups refer to their columns by name, so renaming or removing such an object would leave a
    // group without its key. assignname() and destroy() ask here first.
    return std::any_of(groups_.begin(), groups_.end(), [&object](const GridGroup &group) {
        return !object.name.isEmpty() && group.by.contains(object.name, Qt::CaseInsensitive);
    });
}

QString Definition::assignname(GridObject &object, const QString &name)
{
    if (isgroupkey(object))
        return object.name + " groups the rows";
    static const QString forbidden = u" \t\r\n=()'\"~.#"_s;
    const bool bad = name.isEmpty() || name.compare("grid", Qt::CaseInsensitive) == 0 ||
        std::any_of(name.begin(), name.end(), [](QChar c) { return forbidden.contains(c); });
    if (bad)
        return '"' + name + "\" is not a name";
    // Finding the object itself is allowed, so that its case can change. Total and TOTAL share the
    // key total, which is why the old key is removed below only if it differs.
    GridObject *&place = byname_[name.toLower()];
    if (place && place != &object)
        return name + " exists already";
    place = &object;
    if (const QString old = std::exchange(object.name, name); old.toLower() != name.toLower())
        byname_.remove(old.toLower());
    moved_ = restructured_ = true;
    return {};
}

QString Definition::create(const DefinitionClause &clause)
{
    if (!clause.error.isEmpty())
        return clause.error;
    if (clause.keyword == "column")
        return u"columns cannot be created"_s;
    std::vector<Draft> drafts;
    QString reason = readobject(clause, drafts);
    if (reason.isEmpty())
        reason = complete(drafts);
    // The object can already be in the definition when a later step fails, so it is taken out
    // again instead of staying there half finished.
    if (reason.isEmpty())
        placeunder(drafts);
    else if (!drafts.empty())
        remove(drafts.front().object);
    moved_ = restructured_ = true;
    return reason;
}

QString Definition::destroy(const QString &name)
{
    GridObject *object = this->object(name);
    if (!object)
        return "no object " + name;
    if (object->type == GridObject::Column)
        return u"columns cannot be destroyed"_s;
    if (isgroupkey(*object))
        return name + " groups the rows";
    remove(object);
    return {};
}

void Definition::remove(GridObject *object)
{
    // The name has to go first, because erasing the object from objects_ destroys it. columns_ is
    // left alone, so a column must not be passed here; create() and destroy() both refuse them.
    byname_.remove(object->name.toLower());
    std::erase_if(objects_, [object](const auto &other) { return other.get() == object; });
    moved_ = restructured_ = true;
}
