/*
 * Types codes and names into the dialog and checks what it refuses and what it hands back. Its
 * input is a list passed through the global message; the outcome comes back as text in the same
 * message, with the code and the name in items 2 and 4 of that list.
 */
#include "templates/w_dict_edit.h"

#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "tests/user.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/data/u_stringlist.h"

TEST(CodeAndName, AreAcceptedWhenValid)
{
    const struct {
        QString keys, refusal, answer;
    } cases[] = {
        {"\r新\r", "", "OK 01008 新"}, // the proposed code
        {"010\r新\r", "", "OK 01010 新"},
        {"０１１\r新\u200b\r", "", "OK 01011 新"},
        {"7\r新\r", "编码必须是 3 位数字！", "CANCEL  "},
        {"00a\r新\r", "编码必须是 3 位数字！", "CANCEL  "},
        {"007\r新\r", "编码 01007 已经存在！", "CANCEL  "},
        {"009\r \r", "请输入名称！", "CANCEL  "},
    };
    registertemplates();
    for (const auto &c : cases) {
        u_stringlist list;
        // The prefix "01" and the proposed "008" make 01008; "3" is the number of digits to type,
        // and the last item lists the codes already taken.
        for (const QString text : {"01", "", "3", "", "30", "008", "1", "01 01001 01007"})
            list.of_add(text);
        usemessage.powerobjectparm = &list;
        QStringList refusals;
        const InDialogs dialogs([&](Window &window) {
            auto &dialog = static_cast<w_dict_edit &>(window);
            setmessageboxhook([&refusals](const MessageBoxCall &call) {
                refusals.append(call.text);
                return 1;
            });
            type(dialog.sle_code, c.keys);
            setmessageboxhook(unexpectedbox);
            // A refusal leaves the dialog open, and Escape then gives "CANCEL" with both items
            // still empty.
            if (!isinvalid(&window))
                press(dialog.sle_code, EscapeKey);
        });
        openwindow("w_dict_edit");
        EXPECT_EQ(refusals.join('|'), c.refusal);
        EXPECT_EQ(usemessage.stringparm + ' ' + list.of_getitem(2) + ' ' + list.of_getitem(4), c.answer);
    }
    // The message still points to a list that ended with the loop.
    usemessage.powerobjectparm = nullptr;
    Lifecycle::deleteall();
}
