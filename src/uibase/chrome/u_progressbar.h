#pragma once

#include "platform/value/decimal.h"
#include "uibase/chrome/u_base.h"

// How far a value has come from a minimum to a maximum, 0 and 100 at first: a bar, and the
// percentage in its middle.
class u_progressbar : public u_base
{
    Q_OBJECT
public:
    explicit u_progressbar(ControlOwner *owner, const Design &design = {});

    // 1, or 0 when the maximum now lies below the minimum. What is shown stays until setvalue.
    int setmin(Decimal min);
    int setmax(Decimal max);
    // A value beyond the range counts as its end. 1; without a range -2, and the bar is empty.
    int setvalue(Decimal value);
    int increase(Decimal by) { return setvalue(idc_min + idc_value + by); }

    // All 0 without a range.
    Decimal getmin() const { return hasrange() ? idc_min : 0; }
    Decimal getmax() const { return hasrange() ? idc_max : 0; }
    Decimal getvalue() const { return hasrange() ? idc_min + idc_value : 0; }

    int paint(QPainter &painter) override; // text() is the percentage, "42%"

private:
    bool hasrange() const { return idc_max > idc_min; }

    Decimal idc_min = 0, idc_max = 100;
    Decimal idc_value = 0; // measured from the minimum
    Decimal idc_share = 0; // that is shown, 0 to 1
};
