#pragma once

#include "platform/value/decimal.h"
#include "uibase/chrome/u_base.h"

// Shows how far a value has come from a minimum to a maximum, by default from 0 to 100: a bar with the percentage in
// its middle.
class u_progressbar : public u_base
{
    Q_OBJECT
public:
    explicit u_progressbar(ControlOwner *owner, const Design &design = {});

    // Return 1, or 0 if the maximum is now below the minimum. The display changes only with setvalue.
    int setmin(Decimal min);
    int setmax(Decimal max);
    // Limits the value to the range and returns 1. Without a range it empties the bar and returns -2.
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
    Decimal idc_share = 0; // the filled part of the bar, 0 to 1
};
