#pragma once

#include <QString>

#include <array>

// The texts above and below the table of a print: a main title, and three lines each of titles and footnotes, with
// three places per line.
//
// A text with a quote character is an expression of the grid, such as "仓库：" + lookupdisplay(ckcode); any other is
// plain text. Names, remarks and anything else that was typed or stored must go through quoted().
struct print_texts {
    QString maintitle;
    QString lefttitle1, centertitle1, righttitle1;
    QString lefttitle2, centertitle2, righttitle2;
    QString lefttitle3, centertitle3, righttitle3;
    QString leftfootnote1, centerfootnote1, rightfootnote1;
    QString leftfootnote2, centerfootnote2, rightfootnote2;
    QString leftfootnote3, centerfootnote3, rightfootnote3;
};

// One of these texts, for code that handles them all.
struct print_place {
    enum part { main, title, footnote };

    const char *key; // in dwTitle.ini
    QString print_texts::*text;
    part in;
    int line, column; // from 1: left, centre, right
};

inline constexpr std::array<print_place, 19> print_places = {{
    {"MainTitle", &print_texts::maintitle, print_place::main, 0, 0},
    {"LeftTitle1", &print_texts::lefttitle1, print_place::title, 1, 1},
    {"LeftTitle2", &print_texts::lefttitle2, print_place::title, 2, 1},
    {"LeftTitle3", &print_texts::lefttitle3, print_place::title, 3, 1},
    {"CenterTitle1", &print_texts::centertitle1, print_place::title, 1, 2},
    {"CenterTitle2", &print_texts::centertitle2, print_place::title, 2, 2},
    {"CenterTitle3", &print_texts::centertitle3, print_place::title, 3, 2},
    {"RightTitle1", &print_texts::righttitle1, print_place::title, 1, 3},
    {"RightTitle2", &print_texts::righttitle2, print_place::title, 2, 3},
    {"RightTitle3", &print_texts::righttitle3, print_place::title, 3, 3},
    {"LeftFootNote1", &print_texts::leftfootnote1, print_place::footnote, 1, 1},
    {"LeftFootNote2", &print_texts::leftfootnote2, print_place::footnote, 2, 1},
    {"LeftFootNote3", &print_texts::leftfootnote3, print_place::footnote, 3, 1},
    {"CenterFootNote1", &print_texts::centerfootnote1, print_place::footnote, 1, 2},
    {"CenterFootNote2", &print_texts::centerfootnote2, print_place::footnote, 2, 2},
    {"CenterFootNote3", &print_texts::centerfootnote3, print_place::footnote, 3, 2},
    {"RightFootNote1", &print_texts::rightfootnote1, print_place::footnote, 1, 3},
    {"RightFootNote2", &print_texts::rightfootnote2, print_place::footnote, 2, 3},
    {"RightFootNote3", &print_texts::rightfootnote3, print_place::footnote, 3, 3},
}};

// How a grid looks on paper. Heights are layout units.
struct print_settings : print_texts {
    // The lines that are printed, 0 to 3, and the room for them. A band that is too low for its texts grows.
    int i_i_title_level_count = 2, i_i_footer_level_count = 1;
    int titlebandheight = 0, footerbandheight = 0;

    // The rows form groups, each of which begins a page and has titles and footnotes: rows with the same value in the
    // column i_s_groupby or, if that is empty, `rowsofpage` rows each.
    bool i_b_autogroup = true;
    QString i_s_groupby;
    int rowsofpage = 32767;

    bool i_b_footeronsummary = false; // the footnotes come once, below the totals
    int i_i_summary_height = -1;      // room below the totals, unless the footnotes are there; negative = none

    // Columns and objects to leave out; names separated by commas.
    QString i_s_hidecols, i_s_hideobjs;
    QString i_s_hidecolsifnull; // when empty in all rows

    // The last of the first `among` lines that has a text; 0 for none.
    int lastline(print_place::part in, int among = 3) const
    {
        int last = 0;
        for (const print_place &place : print_places)
            if (place.in == in && place.line <= among && !(this->*place.text).isEmpty())
                last = std::max(last, place.line);
        return last;
    }
};
