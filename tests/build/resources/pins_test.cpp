#include "build/resources/caption_places.h"
#include "build/resources/pins.h"
#include "support/settings.h"

namespace {

TEST(Pins, AreNamedUpToTheFirstPortThatIsMissing) {
    Sistema61 sistema = configured({{{11, row::hardware + 1}, u"0,1,2,3"_s},
                                    {{12, row::hardware + 1}, u"0,1"_s},
                                    {{14, row::hardware + 1}, u"0,1"_s},
                                    {{26, row::system}, u"A"_s},
                                    {{26, row::system + 1}, u"B"_s},
                                    {{27, row::system + 1}, u"D"_s}});
    sistema.Puertos(6, u"before"_s);
    Conformapuertos(sistema);

    QStringList names;
    for (int pin = 0; pin < 7; ++pin)
        names += sistema.Puertos(pin);
    EXPECT_EQ(names.join(u' '), u"A0 A1 A2 A3 B0 B1 ");
    EXPECT_EQ(sistema.Variables(caption::placeOf(0), caption::pins), u"PORTA0");
    EXPECT_EQ(sistema.Variables(caption::placeOf(5), caption::pins), u"PORTB1");
    EXPECT_EQ(sistema.Variables(caption::placeOf(6), caption::pins), u"");
}

TEST(Pins, EachGroupHasAMaskOfItsPorts) {
    const struct {
        int row;
        QString inputs, outputs, used, mask;
    } cases[] = {{row::fastGroup, u"A,B"_s, u"C"_s, u""_s, u"259"_s},
                 {row::fastGroup, u"AB"_s, u"C"_s, u"D"_s, u"267"_s},
                 {row::fastGroup, u"FG"_s, u""_s, u""_s, u"32"_s},
                 {row::fastGroup, u""_s, u"G"_s, u"G"_s, u"2080"_s},
                 {row::fastGroup, u"ab"_s, u""_s, u"Z"_s, u"0"_s},
                 {row::normalGroup, u"Z,G"_s, u"G"_s, u"D"_s, u"4096"_s},
                 {row::slowGroup, u"F,Z"_s, u"F"_s, u""_s, u"6176"_s}};
    for (const auto &c : cases) {
        Sistema61 sistema =
            configured({{{group::frequency, row::normalGroup}, u"100"_s},
                        {{group::frequency, row::slowGroup}, u"10"_s},
                        {{group::inputPorts, c.row}, c.inputs},
                        {{group::outputPorts, c.row}, c.outputs},
                        {{cell::usedInputPorts.cell, cell::usedInputPorts.row + 2}, c.used}});
        Conformapuertos(sistema);
        EXPECT_EQ(sistema.Interfaz(group::ports, c.row), c.mask) << c.inputs << c.outputs << c.used;
    }
}

TEST(Pins, FilteredAndSharedPortsHaveMasksToo) {
    Sistema61 sistema = configured({{cell::filteredFastPorts, u"A"_s},
                                    {cell::filteredNormalPorts, u"B"_s},
                                    {cell::filteredSlowPorts, u"C"_s},
                                    {cell::sharedPorts, u"F"_s}});
    Conformapuertos(sistema);
    expectSettings(
        sistema, {{cell::fastAndNormalFilters, u"129"_s}, {cell::slowFiltersAndShared, u"2052"_s}});
}

TEST(Pins, OnlyChannelsThatTheChipHasAreCaptioned) {
    Sistema61 sistema;
    for (int entry = 0; entry < Sistema61::Items; ++entry)
        sistema.Variables(entry, caption::converter, u"before"_s);
    sistema.Interfaz(cell::converterChannels.cell + 1, row::hardware + 1, u"1"_s);
    Conformaanalogos(sistema);

    EXPECT_EQ(sistema.Variables(caption::placeOf(11), caption::converter), u"");
    EXPECT_EQ(sistema.Variables(caption::placeOf(12), caption::converter),
              u"@__VARIABLE / VECTOR CONFIGURA DEL ADC_3   !$/");
    EXPECT_EQ(sistema.Variables(caption::placeOf(13), caption::converter),
              u" INTEGRACIONES / FORMATO DEL ADC_! ~3");
    EXPECT_EQ(sistema.Variables(caption::placeOf(15), caption::converter),
              u" VALOR A PRESENTAR PARA ADC_3");
    EXPECT_EQ(sistema.Variables(caption::placeOf(16), caption::converter), u"");
}

} // namespace
