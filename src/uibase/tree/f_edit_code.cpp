/*
 * Asks for the code and name of an entry through the window w_dict_edit, and proposes a code for a
 * new one. The question travels as a list of strings in usemessage, and the answer is read from
 * the same list. The order of the strings is therefore fixed.
 */
#include "uibase/tree/f_edit_code.h"

#include "platform/ui/application.h"
#include "services/messages.h"
#include "services/texts.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/data/u_stringlist.h"

// The digits of the code after the greatest one, "" if there is none left.
static QString proposal(const code_question &question)
{
    QString greatest(question.digits, '0');
    // Only codes of this very level count: with front 01 and two digits, 0103 gives 03, while
    // 010301 is too long.
    for (const QString &code : question.taken)
        if (code.startsWith(question.front) && code.size() == question.front.size() + question.digits)
            greatest = qMax(greatest, code.right(question.digits));
    const QString next = f_inccode(greatest);
    return next.size() == question.digits ? next : QString();
}

std::optional<code_entry> f_edit_code(const code_question &question)
{
    const bool isnew = question.entry.code.isEmpty();
    u_stringlist list;
    for (const QString &text :
         {question.front, question.entry.code, QString::number(question.digits), question.entry.name, QString("30"),
          isnew ? proposal(question) : QString(), QString(question.locked ? "0" : "1"), question.taken.join(' ')})
        list.of_add(text);

    usemessage.powerobjectparm = &list;
    // An OK left from an earlier call would otherwise pass for this answer.
    usemessage.stringparm.clear();
    openwindow("w_dict_edit");
    // The list is local, so the pointer must not outlive this call.
    usemessage.powerobjectparm = nullptr;
    if (usemessage.stringparm != "OK")
        return {};
    return code_entry{list.of_getitem(2), list.of_getitem(4)};
}

bool f_delete_code(const code_entry &entry)
{
    return f_msgokcancel("确定要删除 " + entry.code + " " + entry.name + " 吗 ？\r\n\r\n删除的数据将不能够再恢复！") ==
        1;
}

QString f_codetaken(const QString &code) { return "编码 " + code + " 已经存在！"; }
