#pragma once

#include <QString>
#include <QStringList>

#include <optional>

struct code_entry {
    QString code, name;
};

// What is asked about an entry in a list of codes.
struct code_question {
    QString front;          // all codes there begin with it
    int digits = 0;         // that follow it
    code_entry entry = {};  // as it is now, empty for a new one
    bool locked = false;    // the code may not change
    QStringList taken = {}; // codes of the others; a new one is proposed behind the greatest there
};

// 增加, 修改: asks for code and name. Nothing when the user cancels.
std::optional<code_entry> f_edit_code(const code_question &question);
bool f_delete_code(const code_entry &entry); // asks whether it shall go
QString f_codetaken(const QString &code);    // what refuses one that exists already
