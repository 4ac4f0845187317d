#pragma once

#include "platform/value/value.h"

#include <QDate>
#include <QString>

// Who works with the program, on which date and for which company.
//
// Empty until the login. The work date is the one chosen there, not today's;
// document numbers and default periods start from it.
class n_cst_logininf
{
public:
    // These two are for the login alone.
    void of_setuser(const QString &code, const QString &name);
    void of_setworkdate(QDate date) { i_d_workdate = date; }
    void of_refresh(); // reads the company's name again, after a change

    QString of_getuserid() const { return i_s_userid; } // "00" is the administrator
    // The code may later be given to another user; this key of p_yhxxb never is.
    Value of_getuserkey() const { return i_l_userkey; }
    QString of_getusername() const { return i_s_username; }
    QString of_getconame() const { return i_s_coname; }
    QDate of_getworkdate() const { return i_d_workdate; }
    int of_getworkyear() const { return i_d_workdate.year(); }
    int of_getworkmonth() const { return i_d_workdate.month(); }

private:
    QString i_s_userid, i_s_username, i_s_coname;
    Value i_l_userkey;
    QDate i_d_workdate;
};
