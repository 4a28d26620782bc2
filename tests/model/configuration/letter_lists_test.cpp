#include "model/configuration/letter_lists.h"
#include "model/configuration/sistema61.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gtest/gtest.h>

namespace {

QString lastOptionCaptions(const ScriptedPrompts &prompts) {
    QStringList captions;
    for (const OptionsBox::Line &line : prompts.optionsBoxes.last().lines)
        captions.append(line.caption);
    return captions.join(u',');
}

TEST(LetterLists, OfferThePortsAndModulesThatTheChipHas) {
    Sistema61 sistema;
    ScriptedPrompts prompts;
    sistema.set(inPairs(cell::portSuffixes, 0), u"A"_s);
    sistema.set(inPairs(cell::portSuffixes, 1), u" B "_s);
    sistema.set(inPairs(cell::portSuffixes, 3), u"D"_s);
    sistema.set(cell::communicationPorts, u"CS"_s);

    prompts.reply(QStringList{u"PUERTO A"_s, u"PUERTO B"_s});
    EXPECT_EQ(Armapuertos(prompts, sistema, u"A,D,Z"_s, PortsOffered::WithLowVoltage), u"B,D"_s);
    EXPECT_EQ(lastOptionCaptions(prompts), u"PUERTO A,PUERTO B,PUERTO D");

    sistema.set(cell::lowVoltageBit, u"A0"_s);
    prompts.reply(QStringList{u"BAJO VOLTAJE"_s}).reply(QStringList()).cancel();
    EXPECT_EQ(Armapuertos(prompts, sistema, u"D"_s, PortsOffered::WithLowVoltage), u"D,Z"_s);
    EXPECT_EQ(Armapuertos(prompts, sistema, u"Z"_s, PortsOffered::Ports), QString());
    EXPECT_EQ(Armapuertos(prompts, sistema, u"A"_s, PortsOffered::Ports), std::nullopt);

    prompts.reply(QStringList{u"S SERIAL_SPI"_s});
    EXPECT_EQ(Armaseriales(prompts, sistema, u"I,C"_s), u"C,S"_s);
    EXPECT_EQ(lastOptionCaptions(prompts), u"C SERIAL_SCI,S SERIAL_SPI");
}

TEST(LetterLists, StateFormsGoRoundUnlessTheSequenceIsMissing) {
    ScriptedPrompts prompts;
    prompts.reply(QStringList{u"1"_s, u"2"_s, u"3"_s, u"4"_s, u"8"_s, u"8"_s});
    EXPECT_EQ(Armaprocesos(prompts, u" R,C,N,?,S"_s), u"S,I,N,R,S,I,I,S,"_s);
}

} // namespace
