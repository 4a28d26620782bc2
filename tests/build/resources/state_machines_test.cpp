#include "build/resources/state_machines.h"
#include "support/settings.h"

namespace {

constexpr Cell sequenceName(int sequence) {
    return {group::sequences + sequence, row::fastGroup};
}

/// Sequences "A", "B" ..., each with the state "S".
Sistema61 withSequences(int count) {
    Sistema61 sistema;
    for (int sequence = 0; sequence < count; ++sequence) {
        sistema.set(sequenceName(sequence), QChar(u'A' + sequence));
        sistema.Interface(0, sequence, u"S"_s);
    }
    return sistema;
}

TEST(StateMachines, StatesTravelInTheConfiguration) {
    Sistema61 sistema;
    sistema.Interface(0, 0, u"parado"_s);
    sistema.Interface(0, 1, u"MARCHA"_s);
    sistema.Interface(5, 2, u"UNO"_s);
    sistema.Interface(31, 7, u"FIN"_s);
    packStates(sistema);
    expectSettings(sistema, {{{0, row::states}, u"PARADO========0000MARCHA"_s},
                             {{5, row::states + 1}, u"UNO========0051"_s},
                             {{31, row::states + 3}, u"========0313FIN"_s}});

    Sistema61 other;
    other.Arrinterfaz(sistema.Arrinterfaz());
    other.Interfaz(1, row::states, u"no states"_s);
    other.Interface(1, 0, u"before"_s);
    unpackStates(other);
    EXPECT_EQ(other.Interface(0, 0), u"PARADO");
    EXPECT_EQ(other.Interface(0, 1), u"MARCHA");
    EXPECT_EQ(other.Interface(1, 0), u"");
    EXPECT_EQ(other.Interface(5, 2), u"UNO");
    EXPECT_EQ(other.Interface(31, 7), u"FIN");
}

TEST(StateMachines, AStateBelongsToASequence) {
    Sistema61 sistema = withSequences(2);
    sistema.Interface(3, 2, u"of no sequence"_s);
    sistema.Interface(0, 1, {});
    tidyStates(sistema);
    EXPECT_EQ(sistema.Interface(3, 2), u"");
    EXPECT_EQ(sistema.Interfaz(0, row::states), u"S========0000");
}

TEST(StateMachines, WithoutTheFirstThereIsNone) {
    Sistema61 sistema = withSequences(3);
    sistema.set(sequenceName(0), {});
    tidyStates(sistema);
    EXPECT_EQ(sistema[sequenceName(2)], u"");
    EXPECT_EQ(sistema.Interface(0, 2), u"");
}

TEST(StateMachines, EachHasAFormLetter) {
    Sistema61 sistema = withSequences(2);
    sistema.set(cell::stateForms, u"R,S,"_s);
    completeStateForms(sistema);
    EXPECT_EQ(sistema[cell::stateForms], u"R,S,I,I,I,I,I,I,");
    markMissingSequences(sistema);
    EXPECT_EQ(sistema[cell::stateForms], u"R,S,N,N,N,N,N,N,");
    sistema.set(cell::stateForms, u"R,N,N,N,N,N,N,N,"_s);
    markMissingSequences(sistema);
    EXPECT_EQ(sistema[cell::stateForms], u"R,I,N,N,N,N,N,N,") << "it would never run";
}

TEST(StateMachines, TheTemplateReadsFormsAndSegments) {
    Sistema61 sistema = withSequences(5);
    sistema.set(cell::stateForms, u"R,S,"_s);
    sistema.Interfaz(33, row::states + 1, u"before"_s);
    fillStateTemplateCells(sistema);
    QStringList segments, forms;
    for (const int row : {row::states, row::states + 1})
        for (int cell = 32; cell < 36; ++cell) {
            segments += sistema.Interfaz(cell, row);
            forms += sistema.Interfaz(cell, row + 2);
        }
    EXPECT_EQ(segments.join(u' '), u"066 098 196 228 260   ");
    EXPECT_EQ(forms.join(u' '), u"R S I I I N N N");
}

TEST(StateMachines, ASequenceInUseKeepsItsName) {
    const struct {
        QString page;
        int row, column;
        QString typed, nameAfter, formsAfter;
    } cases[] = {{u"C2"_s, 26, 1, u""_s, u"B"_s, u"N,I,I,I,I,I,I,I,"_s},
                 {u"C3"_s, 0, 2, u""_s, u"B"_s, u"N,I,I,I,I,I,I,I,"_s},
                 {u"C3"_s, 0, 1, u"NEW"_s, u"NEW"_s, u"I,I,I,I,I,I,I,I,"_s},
                 {u"C3"_s, 0, 3, u""_s, u""_s, u"N,I,N,I,I,I,I,I,"_s},
                 {u"C3"_s, 0, 0, u""_s, u""_s, u"N,"_s}};
    for (const auto &c : cases) {
        Sistema61 sistema = withSequences(2);
        sistema.set(cell::stateForms, u"N,"_s);
        GridPage page;
        page.key = c.page;
        page.Fila = c.row;
        page.Columna = c.column;
        page.typed = c.typed;
        checkSequenceName(sistema, page);
        EXPECT_EQ(page.typed, c.nameAfter);
        EXPECT_EQ(sistema[cell::stateForms], c.formsAfter);
    }
}

TEST(StateMachines, ThePageOfTheStatesShowsNamesAndCalls) {
    Sistema61 sistema = withSequences(2);
    GridPage page;
    page.cells.fill(QStringList(9), 34);
    showSequences(sistema, page);
    EXPECT_EQ(page.cells.first().join(u' '), u" A B      ");
    EXPECT_EQ(page.cells.last().join(u' '), u"Bkp 0 0 0 0 0 0 0 0");

    page.set(33, 2, u"1"_s);
    page.set(33, 8, u"3"_s);
    storeSequences(sistema, page);
    expectSettings(sistema, {{{37, row::states}, u"1"_s}, {{37, row::states + 3}, u"3"_s}});
    EXPECT_EQ(sistema.Interfaz(0, row::states), u"S========0000S");
}

} // namespace
