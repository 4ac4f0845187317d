/*
 * Checks how file names in Windows style are turned into real paths, and how texts and whole files
 * are read, written and copied. Plain names refer to the temporary settings folder of the fixture,
 * so the tests leave nothing behind there.
 */
#include "tests/platform/system/settingstest.h"

class Files : public SettingsTest
{
};

TEST_F(Files, AreFoundByTheNamesThatTheApplicationUses)
{
    const QString program = QCoreApplication::applicationDirPath(), settings = folder.path();
    QDir(settings).mkpath("Sub/Inner");
    ASSERT_EQ(writebytes(settings + "/Sub/Inner/Read.me", "x"), 1);

    // An ini file belongs to the settings folder even when it is named in the program folder,
    // where other files stay. Existing parts of a path take their real letter case, and a missing
    // last part stays as given.
    const struct {
        QString name, path;
    } cases[] = {
        {"dwTitle.ini", settings + "/dwTitle.ini"},
        {program + "\\param.ini", settings + "/param.ini"},
        {program + "\\演示套帐.vtd", program + "/演示套帐.vtd"},
        {"pic\\logo.bmp", program + "/pic/logo.bmp"},
        {settings + "\\SUB\\inner\\read.ME", settings + "/Sub/Inner/Read.me"},
        {settings + "\\sub\\new.txt", settings + "/Sub/new.txt"},
        {"", ""},
    };
    for (const auto &c : cases)
        EXPECT_EQ(resolvepath(c.name), c.path) << c.name.toStdString();
}

TEST_F(Files, AreReadInAllCommonEncodings)
{
    const struct {
        QByteArray bytes;
        QString text;
    } cases[] = {
        {"20040210select 1;", "20040210select 1;"},
        {"\xc1\xaa\xcd\xa8", "联通"}, // also valid UTF-8
        {"\xe8\x81\x94\xe9\x80\x9a", "联通"},
        {"\xef\xbb\xbf\xc2\xa5", "¥"},
        {QByteArray("\xff\xfeT\x80\x1a\x90", 6), "联通"},
    };
    for (const auto &c : cases) {
        QString text;
        ASSERT_EQ(writebytes("text", c.bytes), 1);
        EXPECT_EQ(readtext("text", text), 1);
        EXPECT_EQ(text, c.text);
        // Writes over a file that still has the encoding of this case; whatever encoding is
        // chosen, the text must read back unchanged.
        EXPECT_EQ(writetext("text", c.text), 1);
        EXPECT_EQ(readtext("text", text), 1);
        EXPECT_EQ(text, c.text) << "after writing";
    }
    QString text = "kept";
    EXPECT_EQ(readtext("missing", text), -1);
    EXPECT_EQ(text, "kept");
}

TEST_F(Files, AreCopiedAsAWhole)
{
    const QByteArray content(3 << 20, 'x');
    ASSERT_EQ(writebytes("template", content), 1);
    // The template is read-only, and its permissions must not pass to the copy.
    QFile::setPermissions(folder.filePath("template"), QFile::ReadOwner);
    EXPECT_EQ(copyfile("template", "new"), 1);
    EXPECT_EQ(bytes("new"), content);
    EXPECT_TRUE(QFile::permissions(folder.filePath("new")) & QFile::WriteOwner) << "a copy is there to be changed";

    EXPECT_EQ(copyfile("missing", "new"), -1);
    EXPECT_EQ(copyfile("template", "no/folder/new"), -1);
    // A failed copy leaves the existing target untouched.
    EXPECT_EQ(bytes("new"), content);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 2) << "nothing temporary stays";

    QFile::link(folder.filePath("new"), folder.filePath("link"));
    // Both names lead to the same file, one through a link and one in other letter case.
    EXPECT_TRUE(samefile("link", "NEW"));
    EXPECT_FALSE(samefile("template", "new"));
}
