#pragma once

#include "templates/of_calc_line.h"

// What the program does about input that looks wrong.
//
// It refuses what cannot be right, and shows what can be seen, such as the units in the cells. It asks only about the
// rest, and never again about what the user has agreed to:
//
// - before a document is completed, in one box: `question`, filled by the rules below and by those of each window;
// - before a list is saved: masterfile/record_mistakes.h;
// - about a stock-taking: depot/doubts.h. Only under the write lock are its counts compared with the books, and no box
//   may open there. So 完成 is refused once, with the doubts as the reason.

// A cell that was probably typed by mistake.
struct mistake {
    QString column = {}; // as findmistakes returns it, without the name of its table: "sjsl"
    QString text = {};   // the figure, and what is wrong with it: "24 瓶，整件数也有 2，一共 48 瓶"
    int row = 0;
};
inline const QString maybewrong = "请核对，可能录错了："; // the heading of such cells

// A question about lines of a document.
struct question {
    QString heading;           // %1 becomes the number of the lines
    QList<mistake> lines = {}; // after 取消 the cursor moves to the first; without a text, a line is only named
    QString advice = {};
    QString header = {};  // the column of the document's header that the cursor moves to instead
    bool isusual = false; // mostly right, so 确定 is preselected
};

// What the numbers of a line are compared with. What is null is not compared.
struct usual_numbers {
    Value price = {};                // proposed for this partner
    Value stock = {};                // in the warehouse that the goods leave
    QString unit = {}, package = {}; // 瓶, 箱
    bool isrounded = false;          // the discounts make the document's total whole
};

// The limits leave ordinary lines alone: a quarter of the price for old stock, 2 of 10 boxes delivered, 19.65 kg
// instead of 20, ten loose pieces beside a box of eight, a few yuan off.
QList<mistake> findmistakes(const line_numbers &line, const usual_numbers &usual);

// In an opening stock, with which nothing can be compared: whether these packages may be the pieces of full ones, such
// as 240 bottles in 10 boxes of 24. Fewer than 20 packages are ordinary.
bool f_maybepieces(const line_numbers &line);

// What to type as the discount, which is an amount, for a rate such as 9折 or 5%; "" if the text is none.
QString f_forrate(const QString &typed, const line_numbers &line);
