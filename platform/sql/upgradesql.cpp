/*
 * Rewrites old ALTER TABLE forms by pattern, at the start of the text or behind a semicolon.
 */
#include "platform/sql/upgradesql.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString upgradesql(const QString &text)
{
    static const QRegularExpression deleted(uR"((^|;)(\s*alter\s+table\s+\S+\s+)delete\s+(column\s+)?)"_s,
                                            QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression modified(uR"((^|;)\s*alter\s+table\s+\S+\s+modify\s[^;]*)"_s,
                                             QRegularExpression::CaseInsensitiveOption);
    // "alter table t delete c" becomes "alter table t drop column c"; of a modify statement only
    // the semicolon before it stays.
    return QString(text).replace(deleted, u"\\1\\2drop column "_s).replace(modified, u"\\1"_s);
}
