#pragma once

#include "templates/of_calc_line.h"

// A number of a line that was probably typed into the wrong cell, or for a package instead of a piece.
struct line_slip {
    QString column; // without the name of its table: "sjsl"
    QString figure; // the number, and what is odd about it: "24 瓶，整件数也有 2，一共 48 瓶"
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
QList<line_slip> findslips(const line_numbers &line, const usual_numbers &usual);
