/*
 * Edits settings files as raw bytes, so that the encoding, order and line ends of everything else
 * survive a change. A call loads the whole file into a Profile, which scans it line by line for
 * the section header and then for the key. Writers change the bytes in memory and pass them to
 * writebytes once, at the end. The registry functions work the same way on one fixed file, with
 * the key path as section title.
 */
#include "platform/system/profile.h"

#include "platform/system/files.h"

#include <QFile>
#include <QStringDecoder>
#include <QStringEncoder>

using namespace Qt::StringLiterals;

namespace
{
// A value may contain line breaks; in the file they are U+2028, which does not end a line.
constexpr QChar linebreak = u'\u2028';

// Adds quotes where unpacked() would otherwise strip something: blanks at the ends, or a pair of
// quotes that belongs to the value. So "a" with its own quotes is stored as ""a"", and reading
// takes off one pair.
QString packed(QString value)
{
    value.replace(u'\n', linebreak);
    const bool plain = value.trimmed() == value && !(value.startsWith(u'"') && value.endsWith(u'"'));
    return plain ? value : u'"' + value + u'"';
}

QString unpacked(QStringView text)
{
    text = text.trimmed();
    // A lone quote both starts and ends with one; the length test keeps it from being cut twice.
    if (text.size() >= 2 && text.startsWith(u'"') && text.endsWith(u'"'))
        text = text.sliced(1).chopped(1);
    return text.toString().replace(linebreak, u'\n');
}

bool same(QStringView a, QStringView b) { return a.trimmed().compare(b.trimmed(), Qt::CaseInsensitive) == 0; }

// The bytes of a settings file. Only the lines in question are decoded, and only
// those that change are written anew.
class Profile
{
public:
    struct Line {
        qsizetype begin, end; // the line break included
    };
    // Positions are byte offsets into bytes_, and `end` is the next header or the end of the file.
    // A replace() shifts all that lies behind it, so a section found before has to be corrected or
    // found again.
    struct Section {
        QString title;
        Line header;
        qsizetype end;
    };

    // encoding_ is chosen with the help of start_, so start_ has to stay declared before it.
    explicit Profile(const QByteArray &bytes) :
        bytes_(bytes), start_(bytes.startsWith("\xef\xbb\xbf") ? 3 : 0),
        encoding_(start_ || isutf8(bytes) ? "UTF-8" : "GB18030")
    {
    }

    const QByteArray &bytes() const { return bytes_; }

    // The first section whose header is at this position or after it.
    std::optional<Section> sectionfrom(qsizetype at)
    {
        at = std::max(at, start_);
        while (at < bytes_.size() && !isheader(at))
            at = lineat(at).end;
        if (at >= bytes_.size())
            return {};
        const Line header = lineat(at);
        at = header.end;
        while (at < bytes_.size() && !isheader(at))
            at = lineat(at).end;
        const QString text = decoded(header).trimmed();
        // The closing bracket may be missing: [abc and [abc] both give abc.
        return Section{text.sliced(1, text.size() - (text.endsWith(u']') ? 2 : 1)), header, at};
    }

    // Of several sections with the same title the first one counts, for reading and for writing.
    std::optional<Section> find(const QString &title)
    {
        auto section = sectionfrom(0);
        while (section && !same(section->title, title))
            section = sectionfrom(section->end);
        return section;
    }

    std::optional<Line> find(const Section &section, const QString &key)
    {
        for (Line line = lineat(section.header.end); line.begin < section.end; line = lineat(line.end)) {
            const QString text = decoded(line);
            const qsizetype sign = text.indexOf(u'=');
            // Only the first equals sign divides, so a=b=c is the key a with the value b=c.
            if (sign >= 0 && same(QStringView(text).first(sign), key))
                return line;
        }
        return {};
    }

    std::optional<QString> value(const QString &title, const QString &key)
    {
        const auto section = find(title);
        const auto line = section ? find(*section, key) : std::nullopt;
        if (!line)
            return {};
        const QString text = decoded(*line);
        return unpacked(QStringView(text).sliced(text.indexOf(u'=') + 1));
    }

    void setvalue(const QString &title, const QString &key, const QString &value)
    {
        // Without a break the new text would run on in the last line. A file that is empty but for
        // its byte order mark gets none, or it would start with a blank line.
        if (bytes_.size() > start_ && !bytes_.endsWith('\n'))
            bytes_ += lineend();
        auto section = find(title);
        if (!section) {
            const qsizetype end = bytes_.size();
            bytes_ += encoded(u'[' + title + u']');
            section = sectionfrom(end);
        }
        const qsizetype behind = lastline(section.value()).end; // g++ 16 warns that *section may be unset
        // A missing key gives the empty range from `behind` to `behind`, which replaces no bytes
        // and so inserts the line there.
        replace(find(*section, key).value_or(Line{behind, behind}), encoded(key + u'=' + packed(value)));
    }

    void replace(Line line, const QByteArray &with) { bytes_.replace(line.begin, line.end - line.begin, with); }

private:
    Line lineat(qsizetype at) const
    {
        const qsizetype end = bytes_.indexOf('\n', at);
        return {at, end < 0 ? bytes_.size() : end + 1};
    }
    // Looking at bytes is enough: the second byte of a GB18030 character can equal a bracket, but
    // the first byte of a line begins a character.
    bool isheader(qsizetype at) const
    {
        while (at < bytes_.size() && (bytes_[at] == ' ' || bytes_[at] == '\t'))
            ++at;
        return at < bytes_.size() && bytes_[at] == '[';
    }
    // New keys are added after it, before the blank lines ahead of the next section.
    Line lastline(const Section &section) const
    {
        Line last = section.header;
        for (Line line = lineat(last.end); line.begin < section.end; line = lineat(line.end)) {
            if (!bytes_.sliced(line.begin, line.end - line.begin).trimmed().isEmpty())
                last = line;
        }
        return last;
    }
    QString decoded(Line line)
    {
        if (!decoder_.isValid()) // a byte order mark at the start of a later line is a character like any other
            decoder_ = QStringDecoder(encoding_, QStringDecoder::Flag::ConvertInitialBom);
        decoder_.resetState();
        return decoder_.decode(QByteArrayView(bytes_).sliced(line.begin, line.end - line.begin));
    }
    QByteArray lineend() const { return bytes_.contains("\r\n") ? "\r\n" : "\n"; }
    QByteArray encoded(const QString &line) { return QByteArray(QStringEncoder(encoding_)(line)) + lineend(); }

    QByteArray bytes_;
    qsizetype start_; // after the byte order mark
    const char *encoding_;
    QStringDecoder decoder_;
};

// A missing file counts as empty, so that writers create it. Nothing comes back only if the file
// exists but cannot be opened; writers then give up instead of replacing it.
std::optional<Profile> read(const QString &path)
{
    QFile file(path);
    if (!file.exists())
        return Profile(QByteArray());
    if (!file.open(QIODevice::ReadOnly))
        return {};
    return Profile(file.readAll());
}

const QString registryfile = u"registry.ini"_s;

// A bare root without a backslash does not count, so registrydelete() cannot remove a whole root
// at once.
bool hasroot(const QString &key) { return key.startsWith("HKEY_"_L1, Qt::CaseInsensitive) && key.contains(u'\\'); }
}

QString profilestring(const QString &file, const QString &section, const QString &key, const QString &standard)
{
    auto profile = read(resolvepath(file));
    return profile ? profile->value(section, key).value_or(standard) : standard;
}

int setprofilestring(const QString &file, const QString &section, const QString &key, const QString &value)
{
    return setprofilestrings(file, section, {{key, value}});
}

int setprofilestrings(const QString &file, const QString &section, const QList<std::pair<QString, QString>> &values)
{
    const QString path = resolvepath(file);
    auto profile = read(path);
    if (!profile || section.contains(u'\n'))
        return -1;

    bool changed = false;
    for (const auto &[key, value] : values) {
        // Such a key would be read back as a different key or as a header. Returning here writes
        // nothing, not even the pairs before it.
        if (key.contains(u'=') || key.contains(u'\n') || key.trimmed().startsWith(u'['))
            return -1;
        // A missing key differs even from an empty value, so an empty value is still written.
        if (profile->value(section, key) == value)
            continue;
        profile->setvalue(section, key, value);
        changed = true;
    }
    return changed ? writebytes(path, profile->bytes()) : 1;
}

QString registryget(const QString &key, const QString &name)
{
    return hasroot(key) ? profilestring(registryfile, key, name) : QString();
}

int registryset(const QString &key, const QString &name, const QString &value)
{
    return hasroot(key) ? setprofilestring(registryfile, key, name, value) : -1;
}

int registryhide()
{
    const QString path = resolvepath(registryfile);
    if (!QFile::exists(path) && writebytes(path, {}) != 1)
        return -1;
    return QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner) ? 1 : -1; // later writes keep them
}

int registrydelete(const QString &key, const QString &name)
{
    const QString path = resolvepath(registryfile);
    auto registry = hasroot(key) ? read(path) : std::nullopt;
    if (!registry)
        return -1;

    const QByteArray before = registry->bytes();
    if (!name.isEmpty()) {
        const auto section = registry->find(key);
        const auto line = section ? registry->find(*section, name) : std::nullopt;
        if (line)
            registry->replace(*line, {});
    } else {
        for (auto section = registry->sectionfrom(0); section;) {
            // The added backslash spares siblings: deleting HKEY_X\A takes HKEY_X\A\B with it but
            // not HKEY_X\AB.
            const bool below = section->title.startsWith(key + u'\\', Qt::CaseInsensitive);
            if (below || same(section->title, key)) {
                registry->replace({section->header.begin, section->end}, {});
                // What followed has moved up to this place, so the search goes on from here; from
                // the old end it would skip sections.
                section->end = section->header.begin;
            }
            section = registry->sectionfrom(section->end);
        }
    }
    return registry->bytes() == before ? -1 : writebytes(path, registry->bytes());
}
