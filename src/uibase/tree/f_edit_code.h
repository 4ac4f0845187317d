#pragma once

#include <QString>
#include <QStringList>

#include <optional>

struct code_entry {
    QString code, name;
};

// What f_edit_code needs to know about an entry in a list of codes.
struct code_question {
    QString front;          // the parent's code, with which the entry's code begins
    int digits = 0;         // how many follow it
    code_entry entry = {};  // as it is now, empty for a new one
    bool locked = false;    // the code may not change
    QStringList taken = {}; // codes of the others; a new entry is offered the code after the greatest
};

// 增加, 修改: asks for code and name. Returns nothing if the user cancels.
std::optional<code_entry> f_edit_code(const code_question &question);
bool f_delete_code(const code_entry &entry); // asks whether to delete it
QString f_codetaken(const QString &code);    // the message for a code that already exists
