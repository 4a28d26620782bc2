#include "model/program/marks.h"

#include "platform/text.h"

void Actualizable(Marks &marks, QStringView code) {
    marks.Modificado |= mid(code, 1, 1) == u"M";
    marks.Ensamblable |= mid(code, 2, 1) == u"E";
    marks.Compilable |= mid(code, 3, 1) == u"C";
}
