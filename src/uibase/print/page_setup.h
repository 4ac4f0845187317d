#pragma once

#include "platform/print/paper.h"

#include <array>
#include <optional>

// Printer and page of one print, stored on this machine under the id of the print.
struct page_setup {
    static constexpr std::array<const char *, 4> sides = {"Top", "Bottom", "Left", "Right"};

    QString printer; // "" = the default one
    int paper = 9;   // see paperkinds
    int orientation = AnyOrientation;
    int zoom = 100;
    std::array<std::optional<int>, 4> margins; // layout units; none = as the grid has it

    static page_setup load(const QString &id); // missing and invalid values get their defaults
    [[nodiscard]] bool save(const QString &id) const;
};
