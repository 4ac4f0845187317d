/*
 * Checks that pictures are found whatever the case and the slashes of their names, with a folder
 * or a missing file giving an empty picture, and that a picture survives being turned into bytes
 * and back.
 */
#include "platform/ui/picture.h"

#include <gtest/gtest.h>

TEST(Pictures, AreFoundByTheNamesThatWindowsUse)
{
    const struct {
        QString name;
        int width; // 0 = missing
    } cases[] = {
        {"pic\\32\\save.bmp", 32},  {"PIC\\32\\OK.bmp", 32}, {"pic/16/bag.bmp", 16}, {"copy16.bmp", 32},
        {"pic\\vanlogo.bmp", 1024}, {"pic\\nosuch.bmp", 0},  {"pic\\32", 0},         {"", 0},
    };
    for (const auto &c : cases)
        EXPECT_EQ(loadpicture(c.name).width(), c.width) << c.name.toStdString();
}

TEST(Pictures, KeepTheirDensityAsBytes)
{
    QImage picture(64, 64, QImage::Format_ARGB32);
    picture.setDevicePixelRatio(2);
    picture.fill(Qt::red);
    picture.setPixelColor(10, 10, Qt::blue);
    settransparent(picture); // the colour of the corner
    const QPixmap again = readpicture(picturebytes(picture));
    // 64 pixels at a ratio of 2 measure 32 units. If the bytes lost the ratio, this would be 64.
    EXPECT_EQ(again.deviceIndependentSize(), QSizeF(32, 32));
    EXPECT_EQ(again.toImage().pixelColor(0, 0).alpha(), 0);
    EXPECT_EQ(again.toImage().pixelColor(10, 10), QColor(Qt::blue));
}
