#pragma once

#include "platform/text.h"

/// The programmer board as last seen. The link writes it; saving, building and the windows read it.
struct Board {
    bool found = false;
    QString label = u"________"_s, model = {};
    int trim = 128;
};
