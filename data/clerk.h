#pragma once

// The staff of the demo company, who use the program's windows, and the parts of their work.

#include "data/habits.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

#include "platform/ui/testing.h"
#include "platform/value/clock.h"

namespace demo
{
// --- chance and complaints ------------------------------------------------------------------

int upto(int most); // a random number from 1 to most; 0 if most is below 1
inline bool onein(int times) { return upto(times) == 1; }

// Thrown to abort the year.
struct refused {
    QString text;
};
[[noreturn]] void fail(const QString &text);

// Reads the company and takes over message boxes and dialogs. An unexpected one fails the step
// that has opened it.
void begin();

// --- at the windows -------------------------------------------------------------------------

inline const QString administrator = "系统管理员", buyer = "周建华", seller = "林芳", accountant = "黄丽",
                     storekeeper = "吴刚";
using Document = w_frame_twodw_md_3_inf_dj_with_check;

void login(const QString &name);
Window &sheet(const QString &window);
template <class T> T &sheet(const QString &window) { return dynamic_cast<T &>(sheet(window)); }
template <class T> T &newdocument(const QString &window)
{
    T &document = sheet<T>(window);
    document.uo_new.clicked();
    return document;
}

void push(u_tbbr &button, const std::function<void(Window &dialog)> &work = {});
void enter(u_dw &grid, int row, const QString &column, const QString &text);
inline void enter(u_dw &grid, int row, const QString &column, int number)
{
    enter(grid, row, column, QString::number(number));
}
inline void enter(u_dw &grid, int row, const QString &column, QDate day)
{
    enter(grid, row, column, day.toString("yyyyMMdd"));
}
int enterproduct(Document &document, const QString &code); // on an empty line; returns its row
void complete(Document &document);

// --- what they know -------------------------------------------------------------------------

void readrows(const QString &sql, const Arguments &args, const std::function<void(const Value *)> &row);

// A product in a warehouse. Quantities are loose units.
struct item {
    QString product, category, depot;
    qint64 spcode, ckcode;
    int package;
    Decimal cost, price; // list prices: when it is bought, when it is sold
    int here = 0, everywhere = 0;

    bool isof(const QString &goods) const; // whether its category is one of these, separated by blanks
    int spare() const;                     // how much may leave the warehouse
};
QList<item> stock(); // now, by product and warehouse

// --- their work -----------------------------------------------------------------------------

void openstock(); // warehouses.cpp
void transfer(const supply &supply);
void count(const QString &depot, QDate day);
void writeoff();

void openbalances();                   // goods.cpp
enum progress { underway, delivered }; // the document stays open, or is completed
void trade(const habit &habit, const QString &partner, progress goods);

void payall(); // money.cpp
void account();
void invoiceall();
}
