#pragma once

#include "platform/text.h"

/// Generated lines as a test can read them: "LDA DAT00_; LI00011_: CLRH".
inline QString brief(QString code) {
    code.replace(u"\r\n"_s, u"; "_s).remove(u"\t\t"_s).replace(u'\t', u' ');
    return code;
}
