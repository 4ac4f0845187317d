/*
 * Lays out small grids on paper and checks the pages, the fitted text, the colours, the PDF and
 * what the user is told when printing succeeds or fails. A test describes its grid through
 * define(), which replaces the previous one, then reads the result from the paginator, the page
 * layout or the grid's own print(). Printing ends in a temporary folder or at a CUPS server played
 * by a thread of this process. The print folder, the clock, the CUPS server name and
 * serverpatience are process-wide, so whoever changes one puts it back for later tests.
 */
#include "platform/gridview/grid.h"
#include "platform/print/printers.h"
#include "platform/print/printout.h"
#include "platform/ui/font.h"
#include "platform/ui/lifecycle.h"
#include "platform/value/clock.h"
#include "tests/user.h"

#include <QDir>
#include <QElapsedTimer>
#include <QTemporaryDir>

#include <cups/cups.h>
#include <sys/socket.h>

#include <thread>

namespace
{
class Pages : public testing::Test
{
protected:
    // The destructor body runs before members are destroyed, so the folder setting is cleared
    // while the directory still exists.
    Pages() { setprintfolder(folder.path()); }
    ~Pages() override { setprintfolder({}); }

    // Every band is 100 high. Each letter of `keys` gets a row, with the letter as its key.
    void define(const QString &keys, const QString &more = {})
    {
        QString reason;
        // A failed ASSERT leaves only define(); the calling test carries on. The summary is 100
        // high but its text ends at 50, which the 450-high case below relies on.
        ASSERT_EQ(grid.create("grid(processing=0) header(height=100) detail(height=100) summary(height=100)"
                              " column(name=key coltype=char(1) y=0 height=100 width=1000)"
                              " text(band=summary text=sum y=0 height=50) " +
                                  more,
                              reason),
                  1)
            << reason.toStdString();
        for (const QChar key : keys)
            grid.setitem(grid.insertrow(0), 1, QString(key));
    }

    // What each page holds: rows by number, other bands by their first letter, in capitals for those of groups.
    QString pages(int height) const
    {
        QStringList all;
        for (const Page &page : paginate(grid, height)) {
            QString text;
            // Detail parts give their row number. A dot marks a group's band, so "trailer.1"
            // becomes "T" while "summary" becomes "s".
            for (const auto &[band, row, y] : page.parts)
                text += band == "detail" ? QString::number(row)
                    : band.contains('.') ? band.left(1).toUpper()
                                         : band.left(1);
            all += text;
        }
        return all.join(' ');
    }

    QTemporaryDir folder;
    // The slash in the title cannot stand in a file name; the file test expects an underscore
    // there. The window is declared before the grid that points to it, and so outlives it.
    Window window{{.title = "销售/开单"}};
    Grid grid{&window};
};

// A print server whose only printer is called "desk". It answers every request with the printer's state and the number
// of a job; in state 0 it accepts connections and stays silent.
class PrintServer
{
public:
    PrintServer(const QString &socket, int state)
    {
        http_addrlist_t *address = httpAddrGetList(socket.toUtf8(), AF_LOCAL, nullptr);
        socket_ = httpAddrListen(&address->addr, 0);
        httpAddrFreeList(address);
        cupsSetServer(socket.toUtf8());
        // In state 0 no thread is started. The socket still listens, so a client can connect, but
        // nobody reads its request.
        if (state)
            thread_ = std::thread([this, state] {
                while (http_t *call = httpAcceptConnection(socket_, 1)) {
                    answer(call, state);
                    httpClose(call);
                }
            });
    }
    ~PrintServer()
    {
        cupsSetServer("/dev/null"); // hangs up
        // Shutting the socket down makes the blocked accept fail, which ends the thread's loop;
        // without it join() would wait forever. The descriptor is closed only after the join, so
        // the thread never uses a closed one.
        shutdown(socket_, SHUT_RDWR);
        if (thread_.joinable())
            thread_.join();
        close(socket_);
    }

private:
    // Handles one request per connection. It ignores which operation was asked for and puts
    // printer and job attributes in the same response, so a query and a print job both find what
    // they need.
    static void answer(http_t *call, int state)
    {
        char text[4096];
        httpReadRequest(call, text, sizeof text);
        while (httpUpdate(call) == HTTP_STATUS_CONTINUE) { }
        // A client that sent "Expect: 100-continue" may hold back the body until it gets this
        // interim answer.
        if (httpGetExpect(call) == HTTP_STATUS_CONTINUE)
            httpWriteResponse(call, HTTP_STATUS_CONTINUE);
        ipp_t *request = ippNew();
        if (httpGetState(call) == HTTP_STATE_POST_RECV)
            ippRead(call, request);
        // What follows the IPP message is read and dropped, so that the client can finish sending
        // before it gets the response.
        while (httpGetState(call) == HTTP_STATE_POST_RECV && httpRead2(call, text, sizeof text) > 0) { } // the PDF

        // The response takes its request id from the request, so the request is read first and
        // freed last.
        ipp_t *response = ippNewResponse(request);
        ippAddString(response, IPP_TAG_PRINTER, IPP_TAG_NAME, "printer-name", nullptr, "desk");
        ippAddString(response, IPP_TAG_PRINTER, IPP_TAG_URI, "printer-uri-supported", nullptr, "ipp://localhost/desk");
        ippAddInteger(response, IPP_TAG_PRINTER, IPP_TAG_ENUM, "printer-state", state);
        ippAddInteger(response, IPP_TAG_JOB, IPP_TAG_INTEGER, "job-id", 1);
        httpClearFields(call);
        httpSetField(call, HTTP_FIELD_CONNECTION, "close");
        httpSetField(call, HTTP_FIELD_CONTENT_TYPE, "application/ipp");
        // The length goes out with the headers, so every attribute must already be in the
        // response.
        httpSetLength(call, ippLength(response));
        httpWriteResponse(call, HTTP_STATUS_OK);
        ippWrite(call, response);
        ippDelete(request);
        ippDelete(response);
    }

    int socket_;
    std::thread thread_;
};
}

TEST_F(Pages, HoldEveryRowOnceBetweenTheirBands)
{
    const QString group = "text(band=trailer.1 text=t y=0 height=100) group(level=1 header.height=100 "
                          "trailer.height=100 by=('key') newpage=%1)";
    // At height 400 the header and three rows fill a page, so "aaaaa" leaves rows 4 and 5 to the
    // second. At 600, "h", "H", two rows and "T" take 500; the 100 left would hold the next
    // group's header but not its row, so both move on. A page of 50, lower than any band, still
    // takes one row.
    const struct {
        QString keys, more;
        int height;
        QString pages;
    } cases[] = {
        {"", {}, 400, "hs"},
        {"aaaaa", {}, 400, "h123 h45s"},
        {"aaa", {}, 400, "h123 hs"},
        {"aaa", {}, 450, "h123s"}, // the empty half of the summary needs no room
        {"aa", {}, 50, "h1 h2 hs"},
        {"aaa", "footer(height=100)", 400, "fh12 fh3s"},
        {"", group.arg("no"), 900, "hHTs"},
        {"aab", group.arg("no"), 900, "hH12TH3Ts"},
        {"aab", group.arg("no"), 600, "hH12T hH3Ts"}, // no header without its first row
        {"aab", group.arg("yes"), 900, "hH12T hH3sT"},
        {"aaaab", group.arg("yes"), 500, "hH123 hH4T hH5sT"},
    };
    for (const auto &c : cases) {
        define(c.keys, c.more);
        EXPECT_EQ(pages(c.height), c.pages);
    }

    define("ab");
    grid.insertrow(0);
    EXPECT_EQ(pages(900), "h12s") << "a row that only waits to be typed into";
}

TEST_F(Pages, TakeTheWholeWidthWhateverTheSettings)
{
    // The sheet reads as width x height in millimetres, scale, and left margin. A width of 4200
    // turns the paper to landscape by itself, but shrinks to 78% when orientation 2 keeps it
    // upright. A zoom of 0 ends at 10%, and margins of 9000 or -500 fall back to 10.
    const struct {
        QString settings;
        QSizeF own;
        QString sheet;
    } cases[] = {
        {"grid.print.paper.size=9", {}, "210x297 100% 10"},
        {"grid.print.paper.size=77 grid.zoom=150", {}, "210x297 150% 10"},
        {"grid.print.paper.size=11 grid.print.orientation=1", {}, "210x148 100% 10"},
        {"key.width=3800", {}, "210x297 86% 10"},
        {"key.width=4200", {}, "297x210 100% 10"},
        {"key.width=4200 grid.print.orientation=2", {}, "210x297 78% 10"},
        {"key.width=4200 grid.print.orientation=1", {241, 140}, "241x140 90% 10"},
        {"grid.print.paper.size=9", {241, 140}, "210x297 100% 10"},
        {"grid.print.margin.left=346 grid.zoom=0", {}, "210x297 10% 20"},
        {"grid.print.margin.left=9000", {}, "210x297 100% 10"},
        {"grid.print.margin.left=-500", {}, "210x297 100% 10"},
        {"grid.detail.height=8180", {}, "210x297 50% 10"},
    };
    for (const auto &c : cases) {
        define("a");
        EXPECT_EQ(grid.modify(c.settings), "");
        // Set in every case, even when empty, because the window outlives the grid definition and
        // would keep the previous case's paper.
        setpaper(&window, c.own);
        const PageLayout layout(grid.definition(), &window);
        EXPECT_EQ(QString("%1x%2 %3% %4")
                      .arg(layout.size().width())
                      .arg(layout.size().height())
                      .arg(qRound(layout.scale * 100))
                      .arg(qRound(layout.margins.left())),
                  c.sheet);
    }
}

TEST_F(Pages, CutNoFigureAndATextOnlyAsALastResort)
{
    const QFont font = makefont("宋体", -9, 400); // 12 pixels a character
    const QString name = "清源天然饮用矿泉水";
    // The last argument marks a figure: it keeps all its digits however small they get, since a
    // shortened number would read as another one.
    EXPECT_EQ(TextFit("123456789012.3456", font, {20, 30}, true).text(), "123456789012.3456");
    EXPECT_LT(TextFit("123456789012.3456", font, {20, 30}, true).scale(), 0.25);
    // Nine characters of 12 pixels need 108, so a width of 90 shrinks them. A width of 62 holds
    // five to a line, and two lines fit into 30 at full size. At 45 by 12 the middle gives way and
    // both ends stay.
    EXPECT_EQ(TextFit(name, font, {90, 18}, false).text(), name);
    EXPECT_EQ(TextFit(name, font, {62, 30}, false).text(), name);
    EXPECT_EQ(TextFit(name, font, {62, 30}, false).scale(), 1) << "in two lines";
    EXPECT_EQ(TextFit(name, font, {45, 12}, false).text(), "清源…泉水");
}

TEST_F(Pages, DarkenColoursThatHardlyShow)
{
    define("a");
    const auto ink = [&](int colour) {
        grid.modify(QString("key.color=%1").arg(colour));
        return Printout(grid).content(1).texts.front().ink.name();
    };
    // Grid colours keep red in the lowest byte, so 0x0000c0 is a dark red and stays as it is. The
    // light grey is halved, from 200 (c8) to 100 (64) in each channel.
    EXPECT_EQ(ink(0x0000c0), "#c00000");
    EXPECT_EQ(ink(0xc8c8c8), "#646464");
}

TEST_F(Pages, CanBeSearchedInAPdf)
{
    define("a", "text(band=detail text='XSD47' x=1000 y=0 width=500 height=100)");
    const QByteArray pdf = Printout(grid).pdf({});
    // These are the UTF-16 codes of "4" and "7". Without them in the table a reader could show the
    // glyphs but not find the text.
    for (const char *digit : {"<0034>", "<0037>"}) // in the table from glyphs to characters
        EXPECT_TRUE(pdf.mid(pdf.indexOf("beginbfrange")).contains(digit)) << digit;
}

TEST_F(Pages, GoIntoANewFileOrSayWhyNot)
{
    define("abc");
    // With the clock held still both prints want the same name, so the second has to take the
    // suffix "-2".
    setclock(QDateTime(QDate(2004, 2, 10), QTime(8, 30)));
    const Answers told{1, 1};
    QString reason;
    EXPECT_EQ(grid.print(reason), 1);
    EXPECT_EQ(grid.print(reason), 1);
    setclock({});
    // Sorted by name, as entryList returns them: "-" comes before ".", so the second file is first
    // and files[0] is the one named in the second message.
    const QStringList files{"销售_开单-20040210-083000-2.pdf", "销售_开单-20040210-083000.pdf"};
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), files);
    EXPECT_TRUE(told.texts.value(1).endsWith(folder.filePath(files[0])));

    // A file in place of the folder makes writing fail.
    setprintfolder(folder.filePath(files[0]));
    EXPECT_EQ(grid.print(reason), -1);
    EXPECT_TRUE(reason.startsWith("无法写入"));

    grid.modify("grid.printer=gone");
    EXPECT_EQ(grid.print(reason), -1);
    EXPECT_TRUE(reason.startsWith("找不到打印机“gone”"));

    EXPECT_TRUE(Printout(grid).pdf({}, [](int) { return false; }).isEmpty()) << "cancelled";
}

TEST_F(Pages, GoToAPrinterThatPrintsThemOrNowhere)
{
    define("a");
    grid.modify("grid.print.paper.size=9");
    const struct {
        QString printer;
        int state, patience;
        QString reason;
    } cases[] = {
        {"desk", IPP_PSTATE_IDLE, serverpatience, ""},
        {"desk", IPP_PSTATE_STOPPED, serverpatience, "打印机“desk”已暂停，没有打印！"},
        {"desk", 0, 0, "找不到打印机“desk”！"},
        {"", 0, 0, "打印服务器没有应答，没有打印！"},
    };
    for (const auto &c : cases) {
        // Lives for one round, so each case has its own server, gone before the next one listens
        // at the same path.
        const PrintServer server(folder.filePath("server"), c.state);
        serverpatience = c.patience;
        grid.modify("grid.printer=" + quoted(c.printer));
        QString reason;
        QElapsedTimer waited;
        waited.start();
        grid.print(reason);
        // Only the first line is compared; further lines may hold details.
        EXPECT_EQ(reason.section('\n', 0, 0), c.reason);
        EXPECT_LT(waited.elapsed(), 30000) << "libcups alone waits for minutes";
    }
    serverpatience = cases[0].patience;
}
