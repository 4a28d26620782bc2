#include "model/configuration/sistema61.h"
#include "model/program/state_owner.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Buscaestado, NamesTheSequenceOfAState) {
    Sistema61 sistema;
    EXPECT_EQ(Buscaestado(sistema, u"[<ESTD_ANTERIOR_1>]"), u"[VACIO]");

    const QString names[] = {u"PUERTA"_s, u"MOTOR"_s, u"LUZ"_s, {}, u"LATER"_s};
    for (int i = 0; i < 5; ++i)
        sistema.Interfaz(group::sequences + i, row::fastGroup, names[i]);
    sistema.Interface(0, 0, u"ABIERTA"_s);
    sistema.Interface(1, 1, u"AFTER A GAP"_s);
    sistema.Interface(31, 2, u"LAST"_s);
    for (int i = 0; i < 31; ++i)
        sistema.Interface(i, 2, u"LUZ"_s);
    sistema.Interface(0, 4, u"UNREACHED"_s);
    const struct {
        QStringView state, sequence;
    } cases[] = {{u"ABIERTA", u"[PUERTA]"},
                 {u"[<ESTD_ANTERIOR_3>]", u"[LUZ]"},
                 {u"LAST", u"[LUZ]"},
                 {u"AFTER A GAP", u"[VACIO]"},
                 {u"UNREACHED", u"[VACIO]"},
                 {u"", u"[VACIO]"},
                 {u"[<ESTD_ANTERIOR_5>]", u"[VACIO]"}};
    for (const auto &c : cases)
        EXPECT_EQ(Buscaestado(sistema, c.state), c.sequence) << c.state;
}

} // namespace
