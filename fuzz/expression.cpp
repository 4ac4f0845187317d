#include "tests/platform/grid/products.h"

// Any text either is refused with a reason or gives each row a value, the same one
// each time. Quoted, it evaluates to itself.
extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    static const Products products;
    const QString text = QString::fromUtf8(data, qsizetype(size));

    QString reason;
    if (const auto expression = Expression::compile(text, products, &reason)) {
        for (int row = 0; row <= products.rowcount(); ++row) {
            if (!identical(expression->evaluate(products, row), expression->evaluate(products, row)))
                qFatal("a different value");
        }
    } else if (reason.isEmpty()) {
        qFatal("no reason");
    }
    if (Expression::compile(quoted(text), products)->evaluate(products, 1).text() != text)
        qFatal("a different text");
    return 0;
}
