/*
 * Picks an upgrade file and runs it on the database. of_choose_upgrade takes the version and the
 * statements from the file, compares that version with the stored one and returns nothing if the
 * upgrade cannot or need not go on. of_upgrade_db then executes the statements and shows the
 * outcome.
 */
#include "vantor/n_cst_spec.h"

#include "services/messages.h"

#include "platform/system/files.h"
#include "platform/ui/filedialog.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

std::optional<upgrade_file> n_cst_spec::of_choose_upgrade(upgrade_file::fit fit)
{
    if (gnv_app.of_getnetwork() == u"client") {
        f_msginfo(u"请在服务器上升级！"_s);
        return {};
    }
    QString path, name, text;
    if (getopenfilename(u"选择升级文件"_s, path, name, u"VUP"_s, u"VUP Files (*.VUP),*.VUP"_s) != 1)
        return {};
    // At a NUL character the database stops reading and reports success.
    static const QRegularExpression version(u"^[0-9]{8}"_s);
    if (readtext(path, text) < 0 || !version.match(text).hasMatch() || text.contains(QChar::Null)) {
        f_msgerr(u"无法打开指定的升级文件！"_s);
        return {};
    }

    // The check for eight leading digits keeps both cuts within the text: "00000012create" gives
    // version "00000012" and statements "create".
    upgrade_file file{.version = text.first(8), .statements = text.sliced(8)};
    const Reading<QString> stored = of_getdbver();
    if (stored.failed()) {
        f_msgerr(stored.error().text);
        return {};
    }
    const QString &present = *stored;
    // Versions compare as strings, which suits a fixed width: "00000009" is below "00000010". A
    // version equal to `any` skips this order; by_file looks for it in the file, otherwise it is
    // looked for in the database.
    if (present < file.version || (fit == upgrade_file::by_file ? file.version : present) == upgrade_file::any) {
        // The returned file owns this object, so it lives until the caller has finished with the
        // statements.
        file.place = std::make_unique<n_on_file>();
        return file.place->of_isready() ? std::optional(std::move(file)) : std::nullopt;
    }
    f_msginfo(present > file.version ? u"当前数据库版本比指定的升级文件更新，没有必要升级！"_s
                                     : u"当前数据库版本就是指定的升级文件版本，没有必要升级！"_s);
    return {};
}

QString n_cst_spec::of_upgrade_db()
{
    const std::optional<upgrade_file> file = of_choose_upgrade(upgrade_file::by_company);
    if (!file)
        return {};
    if (const QString error = sqlca.of_finish(sqlca.upgrade(file->statements)); !error.isEmpty())
        f_msgerr(u"升级失败\r\n\r\n"_s + error);
    else
        f_msginfo(u"恭喜恭喜，升级成功！\r\n\r\n感谢您选择Quendra软件！"_s);
    return {};
}
