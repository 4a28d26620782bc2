#include "platform/character_names.h"

#include "platform/text.h"

QString Chrc(int code) {
    constexpr QStringView controlNames = u"NULSOHSTXETXEOTENQACKBELBS HT LF VT FF CR SO SI "
                                         u"DLEDC1DC2DC3DC4NAKSYNETBCANEM SUBESCFS GS RS US ";
    constexpr int nameLength = 3;
    if (code < 0 || code > u'~')
        return {};
    return code < u' ' ? mid(controlNames, nameLength * code + 1, nameLength)
                       : QString(QChar(code));
}
