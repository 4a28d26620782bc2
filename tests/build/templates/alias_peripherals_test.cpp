#include "build/templates/alias_families.h"
#include "build/templates/alias_peripherals.h"

namespace {

struct AliasPeripherals : testing::Test {
    Sistema61 sistema;
    AliasTable aliases;
};

TEST_F(AliasPeripherals, ExceptThoseThatNoTaskUses) {
    configure(sistema, {{cell::serialParityFlag, u"PARIDAD"_s},
                        {{26, row::serialPort}, u"CUENTA"_s},
                        {{3, row::i2cPort}, u"DIRECCION"_s},
                        {{10, row::secondSerialPort}, u"DATO"_s},
                        {{3, row::synchronousPort}, u"MAESTRO"_s}});
    const auto addAll = [this] {
        for (const auto add :
             {addSerialNames, addI2cNames, addSecondSerialNames, addSynchronousNames})
            add(sistema, aliases);
    };
    addAll();
    for (const QString &name :
         {u"PARIDAD"_s, u"CUENTA_TXD"_s, u"DIRECCION"_s, u"DATO"_s, u"MAESTRO"_s})
        EXPECT_FALSE(aliases.find(u'[' + name + u']')) << name;

    configure(sistema, {{{group::serialPort, row::slowGroup}, u"1"_s},
                        {{group::communication, row::fastGroup}, u"C"_s},
                        {{group::communication, row::normalGroup}, u"I"_s},
                        {cell::allCommunication, u"S"_s}});
    addAll();
    expectAliases(aliases, {{u"[PARIDAD]"_s, u"0,SCS1_"_s},
                            {u"[CUENTA_TXD]"_s, u"CNCOMTX_"_s},
                            {u"[DIRECCION]"_s, u"MMADR_"_s},
                            {u"[DATO]"_s, u"S1DR_"_s},
                            {u"[MAESTRO]"_s, u"5,SPCR_"_s},
                            {u"[]"_s, u"-"_s}});
}

TEST_F(AliasPeripherals, NameEachPortForTheGroupsThatReadIt) {
    configure(sistema, {{cell::portBits, u"0_A0,1_A1,2_A2"_s},     // pins 0 to 2
                        {{12, row::hardware + 1}, u"4_B4,5_B5"_s}, // pins 3 and 4
                        {cell::portSuffixes, u"A"_s},
                        {{26, row::system + 1}, u"B"_s},
                        {cell::inputPrefix, u"ENT"_s},
                        {cell::outputPrefix, u"SAL"_s},
                        {cell::risingPrefix, u"SUBE"_s},
                        {cell::directionPrefix, u"DIR"_s},
                        {cell::portAddress, u"0000"_s},
                        {{18, row::hardware}, u"0005"_s},
                        {{group::frequency, row::normalGroup}, u"100"_s},
                        {{group::frequency, row::slowGroup}, u"10"_s},
                        {{group::inputPorts, row::fastGroup}, u"A"_s},
                        {{group::inputPorts, row::slowGroup}, u"A,B"_s},
                        {{1, row::inputLevels}, u"BOTON"_s},
                        {{4, row::inputRises}, u"PULSO"_s},
                        {{2, row::outputs}, u"LED"_s}});
    addPortNames(sistema, aliases);
    addInputRegisterNames(sistema, aliases);
    addPinNames(sistema, aliases);
    expectAliases(aliases, {{u"[ENT_R_A]"_s, u"ENTRA_"_s},
                            {u"[ENT_N_A]"_s, u"-"_s},
                            {u"[ENT_L_A]"_s, u"ENTLA_"_s},
                            {u"[ENT_L_B]"_s, u"-"_s},
                            {u"[SUBE_L_B]"_s, u"FLALB_"_s},
                            {u"[SUBE_R_B]"_s, u"-"_s},
                            {u"[SAL_A]"_s, u"SALEA_"_s},
                            {u"[SAL_B]"_s, u"-"_s},
                            {u"[PORT_A]"_s, u"PORTA_"_s},
                            {u"[DIR_B]"_s, u"DDRB_"_s},
                            {u"[DIR_A]"_s, u"-"_s},
                            {u"[SUBEB]"_s, u"FLARB_"_s},
                            {u"BOTON_R"_s, u"1,ENTRA_"_s},
                            {u"BOTON_L"_s, u"1,ENTLA_"_s},
                            {u"BOTON"_s, u"1,ENTRA_"_s},
                            {u"BOTON_N"_s, u"-"_s},
                            {u"PULSO_L"_s, u"5,FLALB_"_s},
                            {u"PULSO"_s, u"5,FLARB_"_s},
                            {u"LED"_s, u"2,SALEA_"_s}});

    aliases.clear();
    sistema.set(cell::usedInputPorts, u"B"_s); // not shared, so the fast tasks see it too
    addPinNames(sistema, aliases);
    expectAliases(aliases, {{u"PULSO_R"_s, u"5,FLARB_"_s}});
}

TEST_F(AliasPeripherals, NameClocksPulsesAndTimers) {
    configure(sistema, {{cell::firstClock, u"TAREA"_s},
                        {{13, row::system}, u"MINUTO"_s},
                        {cell::clockPrefix, u"PERIODO"_s},
                        {{13, row::system + 1}, u"60"_s},
                        {{18, row::system + 1}, u"ONDA"_s},
                        {{23, row::system}, u"TICK"_s},
                        {{7, row::timers + 1}, u"DESBORDA"_s},
                        {{24, row::timers}, u"EVENTO"_s}});
    addClockNames(sistema, aliases);
    addPulseNames(sistema, aliases);
    addTimerNames(sistema, aliases);
    expectAliases(aliases, {{u"[TAREA]"_s, u"1,CLOCK_"_s},
                            {u"[PERIODO_TAREA]"_s, u"-"_s},
                            {u"[MINUTO]"_s, u"3,CLOCK_"_s},
                            {u"[PERIODO_MINUTO]"_s, u"CNCK13_"_s},
                            {u"[ONDA]"_s, u"1,WAVES_"_s},
                            {u"[TICK]"_s, u"2,PTICKS_"_s},
                            {u"[DESBORDA]"_s, u"7,T2SC_"_s},
                            {u"[EVENTO]"_s, u"7,T1SC1_"_s},
                            {u"[EVENTO_ENAB]"_s, u"6,T1SC1_"_s},
                            {u"[EVENTO_CTRL]"_s, u"T1SC1_"_s}});
}

TEST_F(AliasPeripherals, ComeFromTheChipLibraryToo) {
    configure(sistema, {{{0, row::synchronousPort}, u"DATO"_s},
                        {{1, row::synchronousPort}, u"LIBRE"_s},
                        {{2, row::synchronousPort}, u"ROTO"_s}});
    addLibraryNames(sistema, aliases,
                    u";DEFINE <[0053]\tSPDR_: free text\r\n;ELSE\r\n;DEFINE <[0153 \tFREE_:\r\n"
                    u";DEFINE <[0253]\tno end\r\n;DEFINE <[9953]\tOUTSIDE_:\r\n"_s);
    expectAliases(aliases, {{u"[DATO]"_s, u"SPDR_"_s},
                            {u"LIBRE"_s, u"FREE_"_s},
                            {u"[ROTO]"_s, u"-"_s},
                            {u"[]"_s, u"-"_s}});
}

} // namespace
