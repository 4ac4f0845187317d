/*
 * Supplies expressions with a small fixed table in place of a grid. findcolumn() turns a name into
 * a column number, from which columntype() and cell() give type and value, and computed() compiles
 * the text of a field on request. The count of cells read and the list of failures record what an
 * evaluation did; they are mutable because the methods that write them are const.
 */
#pragma once

#include "platform/grid/expression.h"
#include "platform/value/convert.h"

#include <QHash>
#include <QStringList>

// Three products as a scope that records how expressions use it.
class Products : public ExpressionScope
{
public:
    // The order fixes the column numbers: columntype() and cell() rely on price being 2 and date
    // being 4.
    std::vector<QString> columns{"name", "price", "sold", "date", "remark"};
    std::vector<std::vector<Value>> rows{
        {"螺丝", number("12.5"), 4, QDate(2004, 2, 10), {}},
        {"扳手", -3, 0, {}, "7"},
        {"Bolt~", {}, 2, QDate(2004, 2, 28), "a%b"},
    };
    // hen and egg refer to each other and mirror to itself, so these definitions are circular.
    // amount in row 1 is 12.5 * 4 = 50.
    QHash<QString, QString> fields{
        {"amount", "price * sold"},
        {"share", "amount / sum(amount)"},
        {"hen", "egg + 1"},
        {"egg", "sum(hen)"},
        {"mirror", "describe('mirror') + describe('mirror')"},
    };
    quint64 changes = 1;
    mutable int cells_read = 0;
    mutable QStringList failures;

    int findcolumn(QStringView name) const override
    {
        // #2 means column 2; a number above the count gives 0, as an unknown name does.
        if (name.startsWith(u'#'))
            return name.sliced(1).toInt() <= int(columns.size()) ? name.sliced(1).toInt() : 0;
        const auto found = std::find(columns.begin(), columns.end(), name.toString().toLower());
        return found == columns.end() ? 0 : int(found - columns.begin()) + 1;
    }
    ColType columntype(int column) const override
    {
        return {column == 4 ? ColType::Date : column == 1 || column == 5 ? ColType::Char : ColType::Number};
    }
    std::shared_ptr<const Expression> computed(QStringView name) const override
    {
        const auto field = fields.find(name.toString().toLower());
        return field == fields.end() ? nullptr : Expression::compile(*field, *this);
    }
    int rowcount() const override { return int(rows.size()); }
    const Value &cell(int row, int column, bool original) const override
    {
        // Stands for the original price in whatever row is asked for. It is static because cell()
        // returns a reference.
        static const Value old_price = 10;
        ++cells_read;
        return original && column == 2 ? old_price : rows.at(size_t(row - 1)).at(size_t(column - 1));
    }
    bool isrownew(int row) const override { return row == 3; }
    QString lookupdisplay(int row, int column) const override { return QString("shown %1/%2").arg(row).arg(column); }
    QString describe(const QString &path) const override
    {
        const auto field = fields.find(path);
        return field == fields.end() ? path.toUpper() : mirrored(path)->evaluate(*this, 1).text();
    }
    quint64 revision() const override { return changes; }
    void expressionfailed(const QString &expression, const QString &) const override { failures += expression; }

private:
    // As in grids, an expression is compiled once and kept.
    std::shared_ptr<const Expression> mirrored(const QString &name) const
    {
        // A null result does not count as kept, so the next call compiles again.
        auto &kept = kept_[name];
        return kept ? kept : kept = Expression::compile(fields[name], *this);
    }
    mutable QHash<QString, std::shared_ptr<const Expression>> kept_;
};
