/*
 * Checks settings kept in ini files and values kept under registry names. Values are written and
 * read back, and the bytes of the ini files are compared, so that a change touches no other line.
 * Section, key and registry names are found without regard to letter case.
 */
#include "platform/system/profile.h"

#include "tests/platform/system/settingstest.h"

class Profile : public SettingsTest
{
};

TEST_F(Profile, KeepsWhateverIsWritten)
{
    // Blanks at the ends, quotes, line breaks and characters that mean something in an ini file
    // must all survive the way through one line.
    const QString values[] = {"3", "", " 两边有空格 ", "\"in quotes\"", "a=b;[c]", "一\n二\r\n", "𠀀¥"};
    for (const QString &value : values) {
        EXPECT_EQ(setprofilestring("Param.ini", "本地", "Key", value), 1);
        EXPECT_EQ(profilestring("param.ini", "本地", "KEY", "default"), value);
    }
    EXPECT_EQ(profilestring("param.ini", "本地", "other", "default"), "default");
    EXPECT_EQ(profilestring("param.ini", "other", "key", "default"), "default");
    EXPECT_EQ(profilestring("missing.ini", "本地", "key", "default"), "default");
}

TEST_F(Profile, ChangesOnlyTheLinesInQuestion)
{
    // A new key goes below the last line of its section, before the blank line, and a missing
    // section is added at the end. Line ends and unreadable bytes of other lines stay as they are.
    const struct {
        QByteArray before;
        QString section, key, value;
        QByteArray after;
    } cases[] = {
        {"no file", "Local", "Depot", "三", "[Local]\nDepot=\xc8\xfd\n"},
        {"[local]\r\n; \xff\r\n depot = 1\r\n\r\n[b]\r\nx=1", "Local", "Depot", "2",
         "[local]\r\n; \xff\r\nDepot=2\r\n\r\n[b]\r\nx=1\r\n"},
        {"[a]\nx=1\n\n[b]\n", "A", "y", "2", "[a]\nx=1\ny=2\n\n[b]\n"},
        {"[a]\nx=1\n", "", "x", "2", "[a]\nx=1\n[]\nx=2\n"},
        {"\xef\xbb\xbf[a]\nx=1\n", "a", "x", "三", "\xef\xbb\xbf[a]\nx=\xe4\xb8\x89\n"},
        {"[三]\nx=1\n", "三", "X", "四", "[三]\nX=四\n"}, // UTF-8 stays UTF-8
        {"[a]\nx=1", "a", "x", "1", "[a]\nx=1"},          // nothing to write
        {"[a]\n", "a", "x=y", "1", "[a]\n"},              // a line cannot hold such a key
        {"[a]\n", "a", " [x", "1", "[a]\n"},
        {"[三]\n\ufeffx=1\n", "三", QChar(0xfeff) + QString("x"), "2",
         "[三]\n\ufeffx=2\n"}, // a byte order mark inside the file is a character
    };
    for (const auto &c : cases) {
        // Each case starts without the file of the one before.
        QFile::remove(folder.filePath("a.ini"));
        if (c.before != "no file")
            writebytes("a.ini", c.before);
        setprofilestring("a.ini", c.section, c.key, c.value);
        EXPECT_EQ(bytes("a.ini"), c.after);
    }
}

TEST_F(Profile, HoldsTheRegistry)
{
    const QString root = "HKEY_LOCAL_MACHINE\\Software\\Vendor\\Program";
    // Joins four values with blanks, so a deleted one shows as two blanks in a row.
    const auto state = [&] {
        return QStringList{registryget(root, "a"), registryget(root + "\\Option", "a"),
                           registryget(root + "\\Option\\Print", "b"), registryget(root + "\\Options", "a")}
            .join(' ');
    };
    registryset(root, "a", "1");
    registryset(root + "\\Option", "A", "2");
    registryset(root + "\\Option", "b", "3");
    registryset(root + "\\Option\\Print", "b", "4");
    registryset(root + "\\Options", "a", "5");
    EXPECT_EQ(state(), "1 2 4 5");
    EXPECT_EQ(registrydelete(root.toUpper() + "\\option", "a"), 1);
    EXPECT_EQ(state(), "1  4 5");
    // An empty value name deletes the key with everything below it. Options remains, although its
    // name begins with the same letters.
    EXPECT_EQ(registrydelete(root + "\\Option", ""), 1);
    EXPECT_EQ(state(), "1   5");
    EXPECT_EQ(registryget(root + "\\Option", "b"), "");

    // Names outside a known root are refused, and so is deleting a whole root.
    EXPECT_EQ(registryset("DWCol", "a", "1"), -1);
    EXPECT_EQ(registrydelete("DWCol", ""), -1);
    EXPECT_EQ(registrydelete("HKEY_LOCAL_MACHINE", ""), -1);
    EXPECT_EQ(state(), "1   5");
}
