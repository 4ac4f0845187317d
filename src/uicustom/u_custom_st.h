/*
 * Static text that keeps its distance to chosen window edges.
 */
#pragma once

#include "platform/controls/label.h"
#include "uicustom/anchored.h"

class u_custom_st : public anchored<StaticText>
{
    Q_OBJECT
public:
    using anchored::anchored;
};
