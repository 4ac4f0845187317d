#include "vantor/n_cst_spec.h"

#include "services/messages.h"

#include "platform/sql/upgradesql.h"
#include "platform/system/files.h"
#include "platform/ui/filedialog.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

// A file begins with the version that it brings the company to, eight digits; behind
// them stand its statements. 99999999 fits every company, and a company of that
// version takes every file.
QString n_cst_spec::of_upgrade_db()
{
    QString path, name, text;
    if (getopenfilename(u"选择升级文件"_s, path, name, u"VUP"_s, u"VUP Files (*.VUP),*.VUP"_s) != 1)
        return {};
    static const QRegularExpression version(u"^[0-9]{8}"_s);
    if (readtext(path, text) < 0 || !version.match(text).hasMatch()) {
        f_msgerr(u"无法打开指定的升级文件！"_s);
        return {};
    }

    const QString present = of_getdbver(), next = text.left(8);
    if (present != u"99999999" && present >= next) {
        f_msginfo(present > next ? u"当前数据库版本比指定的升级文件更新，没有必要升级！"_s
                                 : u"当前数据库版本就是指定的升级文件版本，没有必要升级！"_s);
        return {};
    }
    if (sqlca.immediate(upgradesql(text.sliced(8))) != 0 || sqlca.commit() != 0)
        f_msgerr(u"升级失败\r\n\r\n"_s + of_undo());
    else
        f_msginfo(u"恭喜恭喜，升级成功！\r\n\r\n感谢您选择Quendra软件！"_s);
    return {};
}
