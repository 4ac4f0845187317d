#pragma once

#include "platform/grid/gridcore.h"

// The live list of a drop-down column, shared by all rows of its grid.
//
// A cell of the column holds a key; the list's row with that key gives the text that the cell shows, even if that row
// is filtered out or deleted.
class GridChild : public GridCore
{
public:
    GridChild(GridCore &parent, int column, const QString &name);

    const QString &name() const { return name_; }
    int filter() override; // while its column is edited, the row that matches the text becomes current
    // On failure the rows stay as they were, since cells take their texts from them.
    int retrieve(const Arguments &args = {}) override;
    bool isdue() const; // its grid has to read it: it has a SELECT, and no rows added by code
    const SqlError &failure() const { return failure_; } // of the last retrieve()

    std::optional<QString> textof(const Value &key) const; // nothing when no row has the key
    Value lookup(const Value &key, int column) const;

    // Of the rows shown:
    QString text(int row) const;
    QString key(int row) const;
    int rowof(const Value &key) const; // 0 = none
    // The first one with that text or, if orkey, with that key; ignores case, 0 = none.
    int match(const QString &text, bool orkey) const;

private:
    bool islist() const override { return true; }
    // The parent's cells show texts of the list, and it may be open.
    void rowschanged() override { parent_.cellchanged(0); }
    void cellchanged(int) override { parent_.cellchanged(0); }
    int dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row) override;
    int datacolumn() const;
    int displaycolumn() const;

    GridCore &parent_;
    int column_;
    QString name_;
    bool retrieved_ = false;
    SqlError failure_;
};
