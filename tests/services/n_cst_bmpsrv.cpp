/*
 * Saves a bitmap of two pixels and sends it through gnv_bmpsrv, whose of_setbmp picks the source
 * for the calls that follow. The results are read back as images and compared pixel by pixel.
 */
#include "services/globals.h"

#include "platform/ui/picture.h"
#include "tests/platform/print.h"

#include <QTemporaryDir>

TEST(Pictures, TakeTheColourOfTheirBackground)
{
    const QTemporaryDir folder;
    QImage picture(2, 1, QImage::Format_RGB32);
    picture.setPixelColor(0, 0, Qt::magenta); // the background, as it is the top left corner
    picture.setPixelColor(1, 0, Qt::blue);
    const QString file = folder.filePath("save.bmp");
    ASSERT_TRUE(picture.save(file));

    EXPECT_FALSE(gnv_bmpsrv.of_setbmp(folder.filePath("missing.bmp")));
    ASSERT_TRUE(gnv_bmpsrv.of_setbmp(file));
    gnv_bmpsrv.of_settransparentcolor(255); // red
    gnv_bmpsrv.of_changecolor();
    const QImage changed = readpicture(gnv_bmpsrv.of_getbmp()).toImage();
    EXPECT_EQ(changed.pixelColor(0, 0), QColor(Qt::red));
    EXPECT_EQ(changed.pixelColor(1, 0), QColor(Qt::blue));

    // gnv_bmpsrv is shared and keeps its state between calls, so the second half starts from the
    // file again.
    ASSERT_TRUE(gnv_bmpsrv.of_setbmp(file));
    const QImage disabled = readpicture(gnv_bmpsrv.of_getdisabledbmp()).toImage();
    EXPECT_EQ(disabled.pixelColor(0, 0).alpha(), 0);
    EXPECT_NE(disabled.pixelColor(1, 0), QColor(Qt::blue));
}
