/*
 * Keeps one print's page choices in the registry. Printer, paper, orientation and zoom each have a
 * key of their own, in which the print id is the value name; margins have a subkey per id, with
 * one value per side. What load finds missing or not numeric keeps the default of the struct.
 */
#include "uibase/print/page_setup.h"

#include "platform/system/profile.h"
#include "platform/value/convert.h"
#include "services/globals.h"

static std::optional<int> storednumber(const QString &key, const QString &name)
{
    const QString text = registryget(key, name);
    return isnumber(text) ? std::optional(whole(text)) : std::nullopt;
}

page_setup page_setup::load(const QString &id)
{
    page_setup setup;
    setup.printer = registryget(dwprinter, id);
    setup.paper = storednumber(dwpapersize, id).value_or(setup.paper);
    setup.orientation = storednumber(dworientation, id).value_or(setup.orientation);
    setup.zoom = storednumber(dwzoompos, id).value_or(setup.zoom);
    for (size_t side = 0; side < sides.size(); side++)
        setup.margins[side] = storednumber(dwmargin + '\\' + id, sides[side]);
    return setup;
}

bool page_setup::save(const QString &id) const
{
    const auto store = [](const QString &key, const QString &name, int number) {
        return registryset(key, name, QString::number(number)) == 1;
    };
    bool saved = registryset(dwprinter, id, printer) == 1 && store(dwpapersize, id, paper) &&
        store(dworientation, id, orientation) && store(dwzoompos, id, zoom);
    // An unset margin writes nothing and counts as saved. After the first failed write the rest
    // are skipped.
    for (size_t side = 0; side < sides.size(); side++)
        saved = saved && (!margins[side] || store(dwmargin + '\\' + id, sides[side], *margins[side]));
    return saved;
}
