#include "build/templates/alias_builder.h"
#include "build/templates/alias_families.h"
#include "support/test_workbench.h"

namespace {

struct AliasBuilder : testing::Test {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;
    AliasTable &aliases = context.prepared.aliases;
};

TEST_F(AliasBuilder, GivesSystemNamesPriorityOverTheUsers) {
    configure(sistema, {{cell::lowVoltageFlag, u"VOLTAJE"_s},
                        {{0, row::ramVariables}, u"2: NRZDEVICE"_s},
                        {{1, row::ramVariables}, u"1: TOTAL"_s}});
    aliases.add(u"of the last build"_s, u"X_"_s);
    Armanombres(context);
    expectAliases(aliases, {{u""_s, u" "_s},
                            {u"NRZDEVICE"_s, u"NRZDEVICE_"_s},
                            {u"TOTAL"_s, u"DAT01_"_s},
                            {u"[PULSO_VOLTAJE]"_s, u"4,FLAG0_"_s},
                            {u"[LONGITUD DE VARIABLES]"_s, u"3"_s},
                            {u"[]"_s, u"-"_s},
                            {u"of the last build"_s, u"-"_s}});
}

TEST_F(AliasBuilder, TakesDefaultsAndDefinitionsFromTheChipLibrary) {
    test.useChip(uR"([VALORES POR DEFECTO]
<0045>=1:
<1145>=PERIODO:
' end
[RECURSOS_ASIGNADOS]
;IF <$0045> == "1"
;DEFINE <[1145]	PERIOD_:
;ELSE
;DEFINE <[1145 	NEVER_:
;ENDIF
' end
)"_s);
    Armanombres(context);
    expectAliases(aliases, {{u"[PERIODO]"_s, u"PERIOD_"_s}, {u"PERIODO"_s, u"-"_s}});
}

TEST_F(AliasBuilder, MarksAVariableWithItsBits) {
    configure(sistema, {{{0, row::ramVariables}, u"1: BYTE"_s},
                        {{0, row::flags}, u"BYTE"_s},
                        {{1, row::flags}, u"CERO"_s},
                        {{8, row::flags}, u"SIETE"_s}});
    Armanombres(context);
    const QString mark = extendedMark.toString();
    aliases.Modificanombres(u"DAT00_"_s);
    expectAliases(aliases, {{u"BYTE"_s, u"DAT00_"_s + mark},
                            {u"CERO"_s, u"0,DAT00_"_s + mark},
                            {u"SIETE"_s, u"7,DAT00_"_s + mark}});
}

TEST_F(AliasBuilder, CompletesTheSecurityCodeOnce) {
    sistema.set(cell::securityCode, u"AB12"_s);
    Armanombres(context);
    const QString code = sistema[cell::securityCode];
    EXPECT_TRUE(code.startsWith(u"AB12")) << code;
    EXPECT_EQ(code.size(), 20);
    const QString key = sistema[cell::encryptedCode], vector = sistema[cell::encryptedVector];
    EXPECT_THAT((key + vector).toStdString(), testing::MatchesRegex("(\\$[0-9A-F]{4}){2}"));

    sistema.set(cell::securityCode, code + u"12345"_s);
    Armanombres(context);
    EXPECT_EQ(sistema[cell::securityCode], code);
    EXPECT_EQ(sistema[cell::encryptedCode] + sistema[cell::encryptedVector], key + vector);
}

} // namespace
