#include "platform/grid/definitionparts.h"

using namespace Qt::StringLiterals;

// The print engine edits the written text with regular expressions (n_dw_print_manager.cpp). They need every clause to
// begin a line, band and name to come first in it without quotes, and a group to begin with its level. No value
// contains text(, column( or compute(, so that a plain search for one of them finds an object.

static QString written(const QString &name, const QString &value)
{
    QString text = name + "=\"";
    for (const QChar c : value) {
        if (c == '~' || c == '"')
            text += '~';
        if (c == '(' && (text.endsWith(u"text") || text.endsWith(u"column") || text.endsWith(u"compute")))
            text += '~';
        if (c == '\t' || c == '\n')
            text += c == '\t' ? u"~t" : u"~n";
        else
            text += c;
    }
    return text + "\" ";
}

static QString written(const GridObject &object)
{
    QString clause = object.typetext() + "(band=" + object.band + ' ';
    if (!object.name.isEmpty())
        clause += "name=" + object.name + ' ';
    for (size_t i = 0; i < size_t(Prop::Count); ++i) {
        const PropertyInfo &info = propertyinfo(Prop(i));
        const Setting &setting = object[Prop(i)];
        if (!setting.text.isNull() && (setting.given || !info.quiet))
            clause += written(info.name, wholevalue(setting));
    }
    return clause + ")\n";
}

QString Definition::write() const
{
    const auto settings = [this](const QString &clause) {
        QString text;
        for (const GridSettingInfo &info : gridsettings()) {
            if (info.clause == clause)
                text += written(info.path, setting(info.path));
        }
        return text + ")\n";
    };
    QString text = u"grid(processing="_s + (gridstyle_ ? "1 " : "0 ") + settings(u"grid"_s);
    for (const char *band : {"header", "detail", "summary", "footer"})
        text += band + ('(' + written(u"height"_s, setting(band + u".height"_s))) + ")\n";
    text += "table(" + settings(u"table"_s);

    for (const GridGroup &group : groups_) {
        text += "group(" + written(u"level"_s, QString::number(group.level));
        for (const QString &part : {u"header"_s, u"trailer"_s}) {
            for (const QString &property : {u".height"_s, u".color"_s}) {
                const QString value = settings_.value(part + '.' + QString::number(group.level) + property);
                if (!value.isNull())
                    text += written(part + property, value);
            }
        }
        text += "by=('" + group.by.join("' '") + "' ) " + written(u"newpage"_s, group.newpage ? "yes" : "no") + ")\n";
    }
    for (const auto &object : objects_)
        text += written(*object);
    return text;
}
