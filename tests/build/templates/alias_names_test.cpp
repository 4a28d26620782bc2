#include "build/templates/alias_families.h"
#include "build/templates/alias_names.h"

namespace {

struct AliasNames : testing::Test {
    Sistema61 sistema;
    AliasTable aliases;
};

TEST_F(AliasNames, LabelVariablesAndTheirBits) {
    configure(sistema, {{{0, row::ramVariables}, u"1: CONT"_s},
                        {{0, row::ramVariables + 1}, u"2: TOTAL"_s},
                        {{2, row::ramVariables + 1}, u"1: behind a gap"_s},
                        {{0, row::flags}, u"CONT"_s},
                        {{4, row::flags}, u"LISTO"_s},
                        {{9, row::flags}, u"TOTAL"_s},
                        {{17, row::flags}, u"LLENO"_s},
                        {{28, row::flags}, u"behind a gap"_s}});
    addVariableNames(sistema, aliases);
    addFlagNames(sistema, aliases);
    expectAliases(aliases, {{u"CONT"_s, u"DAT00_"_s},
                            {u"TOTAL"_s, u"DAT20_"_s},
                            {u"LISTO"_s, u"3,DAT00_"_s},
                            {u"LLENO"_s, u"7,DAT20_"_s},
                            {u"behind a gap"_s, u"-"_s}});
}

TEST_F(AliasNames, TellVectorsWithTheirLengths) {
    configure(sistema, {{{0, row::flashVectors}, u"DATOS"_s},
                        {{0, row::flashVectors + 1}, u"16::\\01"_s},
                        {{1, row::flashVectors + 2}, u"FIJO"_s},
                        {{1, row::flashVectors + 3}, u"(9C00"_s},
                        {{0, row::romTables}, u"SEG:\\3F"_s},
                        {{0, row::moreRomTables + 7}, u"ULTIMA"_s},
                        {{0, row::ramVectors}, u"TRAMA"_s},
                        {{0, row::ramVectors + 1}, u"8"_s},
                        {{1, row::ramVectors}, u"__BUFFER_FLASH__"_s},
                        {{2, row::ramVectors}, u"behind the buffer"_s}});
    for (const bool unified : {false, true}) {
        const QString mark = unified ? uR"(\\\\)"_s : QString();
        sistema.set(cell::unifiedMemory, unified ? u"1"_s : u"0"_s);
        aliases.clear();
        addFlashVectorNames(sistema, aliases);
        addRomTableNames(sistema, aliases);
        addRamVectorNames(sistema, aliases);
        expectAliases(aliases, {{u"DATOS"_s, u"DATME00_"_s + mark},
                                {u"LV[DATOS]"_s, u"16"_s},
                                {u"MK[DATOS]"_s, u"15"_s},
                                {u"FIJO"_s, u"$9C00"_s},
                                {u"LV[FIJO]"_s, u"-"_s},
                                {u"SEG"_s, u"TABLA01_"_s + mark},
                                {u"ULTIMA"_s, u"TABLA98_"_s + mark},
                                {u"TRAMA"_s, u"BUF00_"_s},
                                {u"MK[TRAMA]"_s, u"7"_s},
                                {u"__BUFFER_FLASH__"_s, u"BUFFLA_"_s},
                                {u"behind the buffer"_s, u"-"_s}});
    }
}

TEST_F(AliasNames, GoOnInTheSecondListsWhenTheFirstAreFull) {
    for (int i = 0; i < 32; ++i)
        configure(sistema, {{{i, row::ramVectors}, u"RAM%1"_s.arg(i)},
                            {{i, row::flashVectors}, u"FLASH%1"_s.arg(i)},
                            {{i, row::flashVectors + 2}, u"FLASH%1"_s.arg(i + 32)},
                            {{i, row::modules}, u"NNN:MODULO%1"_s.arg(i)}});
    configure(sistema, {{{1, row::moreFlashVectors + 2}, u"MAS"_s},
                        {{0, row::ramVectors + 2}, u"RAM32"_s},
                        {{0, row::moreModules}, u"ANN:MODULO32"_s}});
    addFlashVectorNames(sistema, aliases);
    addRamVectorNames(sistema, aliases);
    addModuleNames(sistema, aliases);
    expectAliases(aliases, {{u"FLASH63"_s, u"DATME63_"_s},
                            {u"MAS"_s, u"-"_s}, // its list has a gap before it
                            {u"RAM32"_s, u"BUF20_"_s},
                            {u"MODULO31"_s, u"RUT192_"_s},
                            {u"MODULO32"_s, u"RUT388_"_s}});
    sistema.Interfaz(0, row::moreFlashVectors, u"MAS0"_s);
    addFlashVectorNames(sistema, aliases);
    expectAliases(aliases, {{u"MAS0"_s, u"MASME00_"_s}, {u"MAS"_s, u"MASME33_"_s}});
}

TEST_F(AliasNames, PlaceStatesInTheCodeOfTheirSequence) {
    configure(sistema, {{{group::sequences, row::fastGroup}, u"MOTOR"_s},
                        {{group::sequences + 1, row::fastGroup}, u"VALVULA"_s},
                        {{group::sequences + 2, row::fastGroup}, u"VALVULA_SEC_3"_s},
                        {{group::sequences + 4, row::fastGroup}, u"behind a gap"_s},
                        {cell::stateForms, u"I,R,S,N,I,"_s},
                        {cell::stateRegisterPrefix, u"ESTADO"_s},
                        {cell::stateStartPrefix, u"INICIO"_s}});
    sistema.Enlace(1, 1);
    sistema.Interface(0, 0, u"PARADO"_s);
    sistema.Interface(1, 0, u"MARCHA"_s);
    sistema.Interface(0, 1, u"ABIERTA"_s);
    sistema.Interface(0, 2, u"CERRADA"_s);
    sistema.Interface(0, 4, u"NUNCA"_s);
    addSequenceRegisterNames(sistema, aliases);
    addSequenceNames(sistema, aliases);
    addStateNames(sistema, aliases);
    expectAliases(aliases, {{u"[ESTADO_VALVULA]"_s, u"ESTD1_"_s},
                            {u"[INICIO_MOTOR]"_s, u"7,ESTD0_"_s},
                            {u"[behind a gap]"_s, u"4,I"_s},
                            {u"[ESTADO_behind a gap]"_s, u"-"_s},
                            {u"MARCHA"_s, u"{((STD067_ - ROMET0_) / 2) | $40}"_s},
                            {u"ABIERTA"_s, u"{(EST098_ - ROMES1_) | $4000}"_s},
                            {u"CERRADA"_s, u"{EST196_ - ROMES1_}"_s},
                            {u"NUNCA"_s, u"-"_s}});
}

TEST_F(AliasNames, CoverRoutinesConstantsAndDisplay) {
    configure(sistema, {{{group::routines, row::slowGroup}, u"LENTA"_s},
                        {{group::routines + 1, row::fastGroup}, u"RAPIDA"_s},
                        {{group::routines + 3, row::fastGroup}, u"behind a gap"_s},
                        {{0, row::definitions}, u"REGISTRO"_s},
                        {cell::firstDefinition, u"MOR_"_s},
                        {{0, row::constants + 2}, u"TOPE"_s},
                        {{0, row::constants + 3}, u"$10"_s},
                        {{group::display, row::fastGroup}, u"1"_s},
                        {cell::numericFields, u"1"_s},
                        {cell::formatPointerPrefix, u"VIS"_s},
                        {cell::firstDisplayFormat, u".texto"_s},
                        {{1, row::displayFormats}, u"T=##"_s},
                        {{37, row::states}, u"1"_s}});
    for (const auto add : {addRoutineNames, addDefinitionNames, addConstantNames, addDisplayNames,
                           addStateBackupNames})
        add(sistema, aliases);
    expectAliases(aliases, {{u"LENTA"_s, u"RUT150_"_s},
                            {u"RAPIDA"_s, u"RUT131_"_s},
                            {u"behind a gap"_s, u"-"_s},
                            {u"<REGISTRO>"_s, u"MOR_"_s},
                            {u"(TOPE)"_s, u"$10"_s},
                            {u"[VIS_0]"_s, u"PVIS0_"_s},
                            {u"[VIS_1]"_s, u"-"_s},
                            {u"[FORMATO_0]"_s, u"-"_s},
                            {u"[FORMATO_1]"_s, u"PLANT01_"_s},
                            {u"[<ESTD_ANTERIOR_2>]"_s, u"BCKP1_"_s},
                            {u"[<ESTD_ANTERIOR_3>]"_s, u"-"_s}});
}

} // namespace
