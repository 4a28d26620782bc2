#include "libraries/firmware.h"
#include "names/whole_flags.h"

/// A block that clears or saves several variables as one array does so with their flags, too.
TEST(WholeFlags, AreUsedByWhoeverUsesTheirByte) {
    for (const auto &[block, uses] : {std::pair(u"MKKF 0, MANDOS"_s, true),
                                      {u"MKKF 0, NIVEL"_s, false},
                                      {u"MQKKW 0, 3, NIVEL"_s, true},
                                      {u"MQKKW 0, 2, NIVEL"_s, false}}) {
        Firmware firmware;
        Sistema61 &sistema = firmware.sistema;
        for (int variable = 0; const QString &name : {u"NIVEL"_s, u"PIEZAS"_s, u"MANDOS"_s})
            sistema.Interfaz(variable++, row::ramVariables, u"1: "_s + name);
        sistema.Interfaz(0, row::flags, u"MANDOS"_s);
        const Sistema61 before = sistema;
        sistema.Interfaz(1, row::flags, u"ORDEN"_s);
        firmware.draw(drawingOf(block));
        EXPECT_EQ(!usesOfOtherFlags(firmware.programa, {firmware.programa.Cantidadmain()}, before,
                                    sistema)
                       .isEmpty(),
                  uses)
            << block;
    }
}
