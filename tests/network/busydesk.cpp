// busydesk HOST:PORT NUMBER ROUNDS: one of several desks that all do the same at once, with the
// products A, B and C. It begins when it reads the password from standard input, and prints the
// number of each document that it has completed. If another desk was quicker, the program refuses
// the work, and this desk goes on with its next task.

#include "business/business.h"
#include "business/w_wl.h"
#include "data/clerk.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "invoicing/w_fp_sel.h"
#include "templates/templates.h"
#include "term/term.h"
#include "uibase/uibase.h"

#include "platform/sql/serveraddress.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>

#include <iostream>
#include <random>

using namespace demo;

namespace
{
std::mt19937 chance;
int any(int most) { return int(chance() % unsigned(most)) + 1; }

// A user who reads a message must not hold up the other desks.
void reads(const QString &text)
{
    if (sqlca.ischanging())
        qFatal("Inside a transaction: %s", qUtf8Printable(text));
}

void finish(Document &document)
{
    if (document.of_islocked()) // completed by another desk
        return;
    push(document.uo_lock);
    if (document.of_islocked())
        std::cout << document.i_s_no.toStdString() << std::endl;
}

w_wl &write(const QString &window, const QString &partner)
{
    auto &w = newdocument<w_wl>(window);
    enter(w.dw_main, 1, w.i_s_party, partner);
    for (const char *product : {"A", "B", "C"}) {
        const int row = enterproduct(w, product);
        enter(w.dw_detail, row, w.of_linecol("ckcode"), "一库");
        enter(w.dw_detail, row, w.of_linecol("sjsl"), any(9) + (partner == "G1" ? 20 : 0));
        enter(w.dw_detail, row, w.i_s_price, QString("%1.%2").arg(any(9)).arg(any(99)));
    }
    push(w.uo_autocheck);
    return w;
}

void buy() { finish(write("w_gys_wl_jhd", "G1")); }

void sell() { finish(write("w_kh_wl_xsd", "K1")); }

// Saves an order, and delivers the oldest one.
void deliver()
{
    w_wl &w = write("w_kh_wl_xsd", "K1");
    push(w.uo_save);
    QString oldest;
    readrows("select min(fplsh) from p_spxs where coalesce(stat, 0) <> 100", {},
             [&](const Value *v) { oldest = v[0].text(); });
    if (!w.of_need_save() && w.wf_goto_no(oldest) == 1)
        finish(w);
}

void countstock()
{
    auto &w = newdocument<Document>("w_sppd_sy");
    enter(w.dw_main, 1, "ckcode", "一库");
    enter(w.dw_detail, enterproduct(w, "A"), "p_sppddetail_sjsl", 50 + any(9));
    for (int tries = 0; tries < 10; tries++) // if the books have changed, the window first shows that
        finish(w);
}

void pay()
{
    auto &w = newdocument<Document>("w_kx_xsk");
    enter(w.dw_main, 1, "khcode", "K1");
    idle();
    for (int row = 1; row <= w.dw_detail.rowcount(); row++)
        if (const Value due = w.dw_detail.getitem(row, "needmoney"); !due.isnull())
            enter(w.dw_detail, row, "bck", due.text());
    enter(w.dw_main, 1, "handler", "系统管理员");
    enter(w.dw_main, 1, "zhcode", "现金");
    finish(w);
}

void invoice()
{
    auto &w = newdocument<Document>("w_fp_xsd");
    enter(w.dw_main, 1, "khcode", "K1");
    w.uo_add.clicked();
    finish(w);
}

void tickall(Window &window)
{
    reads(window.title());
    if (auto *dialog = qobject_cast<w_fp_sel *>(&window)) {
        for (int row = 1; row <= dialog->dw_list.rowcount(); row++) {
            dialog->dw_list.moveto(row, dialog->dw_list.columnnumber("sel"));
            dialog->dw_list.tick();
        }
        dialog->cb_ok.clicked();
    }
    if (!isinvalid(&window))
        closewindow(&window);
}
}

int main(int argc, char **argv)
try {
    withoutdesktop();
    const QApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    for (const auto &add :
         {registeruibase, registertemplates, registerterm, registerbusiness, registerdepot, registerinvoicing})
        add();
    f_validate_privilege = [](const QString &, const QString &, const QString &, bool) { return true; };
    setmessageboxhook(
        [](const MessageBoxCall &box) { return reads(box.text), qInfo("%s", qUtf8Printable(box.text)), 1; });
    setdialoghook(tickall);
    chance.seed(arguments.value(2).toUInt());
    setclock(QDateTime(QDate(2004, 2, 10), QTime(9, 0)));

    std::cout << "ready" << std::endl;
    std::string password;
    std::getline(std::cin, password);
    ServerAddress address = ServerAddress::fromtext(arguments.value(1));
    address.password = QString::fromStdString(password);
    if (sqlca.Transaction::connect(address) != 0)
        fail(sqlca.sqlerrtext);
    gnv_logininf.of_setuser("00", "系统管理员");
    gnv_logininf.of_setworkdate(today());

    for (int round = arguments.value(3).toInt(); round > 0; round--)
        for (const auto &work : {buy, sell, deliver, countstock, pay, invoice}) {
            work();
            Lifecycle::deleteall();
        }
    sqlca.disconnect();
    return 0;
} catch (const refused &refusal) {
    qFatal("%s", qUtf8Printable(refusal.text));
}
