#include "model/configuration/sequence_links.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/renaming.h"
#include "model/program/undo_ring.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gtest/gtest.h>

namespace {

class RenamingTest : public testing::Test {
protected:
    UndoRing undo;

    bool rename(const NamePlace &place) {
        const std::optional<QString> name = Cambiavariable(sistema, place, prompts);
        if (name)
            renameAt(programa, sistema, undo, place, *name);
        return name.has_value();
    }
    /// Puts the operands into one block each.
    void use(const QStringList &values) {
        for (const QString &value : values)
            addBlock(programa, segment::initialization, {.values = {value}});
    }
    QString operands() const {
        QStringList values;
        for (int row = 1; row <= programa.Cantidadmain(); ++row)
            values.append(programa.Main(Programa61::OperandValue, row));
        return values.join(u' ');
    }

    Sistema61 sistema;
    Programa61 programa;
    ScriptedPrompts prompts;
};

TEST_F(RenamingTest, ReachesTheBitOfALinkedCondition) {
    addBlock(programa, segment::initialization, {.values = {{}, u"LISTO_R"_s}});
    Reemplazaetiqueta(programa, u"LISTO_R"_s, u"HECHO_R"_s);
    Cambiasufijotareas(programa, sistema, ScanGroup::Fast, ScanGroup::Normal);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, 1), u"HECHO_N");
}

TEST_F(RenamingTest, AVariableIsNoPortOfTheSameLetter) {
    const Cell traced{0, 46}, filteredPorts{2, 46}, portSuffix{26, 46};
    for (const Cell place : {traced, filteredPorts, portSuffix})
        sistema.set(place, u"B"_s);
    Reemplazaconfigura(sistema, u"B"_s, u"CAUDAL"_s);
    EXPECT_EQ(sistema[traced], u"CAUDAL");
    EXPECT_EQ(sistema[filteredPorts], u"B");
    EXPECT_EQ(sistema[portSuffix], u"B");
}

TEST_F(RenamingTest, FollowsIntoTheDevicesButSparesTheirPortsAndPins) {
    const QList<Cell> ports{
        cell::displayDataPort,  cell::displaySelectPort, cell::displayScanPort,
        cell::keyScanPort,      cell::keyReturnPort,     cell::serialControlPin,
        cell::spiClockPin,      cell::spiInputPin,       cell::spiOutputPin,
        cell::frameInputPin,    cell::frameOutputPin,    cell::softwareI2cData,
        cell::softwareI2cClock, cell::serial2ControlPin, cell::communicationPorts,
        cell::allCommunication};
    const std::pair<QString, QList<Cell>> cases[] = {
        {u"B"_s, {cell::firstKeyFlag,       cell::displayChangeBit,    cell::displayOffFlag,
                  cell::displayStartFlag,   cell::displayWildcardLock, cell::displayRoutineChange,
                  cell::displayMaskBit,     cell::scalingFlag,         cell::spiControlFlag,
                  cell::softwareI2cWrite,   cell::softwareI2cRead,     cell::serial2ModeFlag,
                  cell::i2cTransmitBuffer,  cell::keyRoutine,          cell::displayRoutine,
                  {0, row::converter}, // the first channel: its variable and its field in flash
                  {0, row::converter + 1},  cell::keyStates,           cell::keyCodeFalling,
                  cell::displayOffset,      cell::displayVariable,     cell::displayCursor,
                  cell::serialRateRegister, cell::serialPolledStation, cell::serialIdentityRegister,
                  cell::spiAddressRegister, cell::spiShiftRegister,    cell::frameInputStart,
                  cell::frameOutputLength,  cell::frameCounter,        cell::frameSum}},
        {u"(B)"_s,
         {cell::keyClearCode, cell::displayRotation, cell::serialIdentity, cell::spiAddress}},
    };
    for (const auto &[name, uses] : cases) {
        for (const Cell place : uses + ports)
            sistema.set(place, ports.contains(place) ? u"B"_s : name);
        Reemplazaconfigura(sistema, name, u"NUEVO"_s);
        for (const Cell place : uses)
            EXPECT_EQ(sistema[place], u"NUEVO") << place.cell << ", " << place.row;
        for (const Cell place : ports)
            EXPECT_EQ(sistema[place], u"B") << place.cell << ", " << place.row;
    }
}

TEST_F(RenamingTest, EachKindOfNameHasItsPrompt) {
    const struct {
        NamePlace name;
        Cell use; ///< in the configuration
        QString prompt;
    } cases[] = {
        {{{13, 41}}, {8, 61}, u"Digite el Nuevo Nombre de la Rutina"_s},
        {{{22, 43}}, {32, 9}, u"Digite el Nuevo Nombre de la Rutina"_s},
        {{{0, 26}}, {9, 106}, u"Digite el Nuevo Nombre de la Variable"_s},
        {{{1, 27}}, {23, 59}, u"Digite el Nuevo Nombre del Bit Interno"_s},
        {{{35, 106}}, {19, 53}, u"Digite el Nuevo Nombre del Bit Interno"_s},
        {{{31, 85}}, {9, 62}, u"Digite el Nuevo Nombre del Vector"_s},
    };
    for (const auto &[name, use, prompt] : cases) {
        sistema = {};
        sistema.set(name.place, u"VIEJO"_s);
        sistema.set(use, u"VIEJO"_s);
        prompts.reply(u" nuevo "_s);
        EXPECT_TRUE(rename(name)) << name.place.row;
        EXPECT_EQ(prompts.asked.last(), prompt);
        EXPECT_EQ(sistema[name.place], name.place.row == 26 ? u"1: NUEVO" : u"NUEVO");
        EXPECT_EQ(sistema[use], u"NUEVO") << name.place.row;
    }
}

TEST_F(RenamingTest, OtherCellsHoldNoNameToChange) {
    const Cell others[] = {
        {12, 41}, {23, 41}, {24, 42}, {0, 32}, {9, 27}, {0, 103}, {0, 84}, {0, 21}, {1, 23}, {0, 1},
    };
    for (int row = 0; row < Sistema61::Entradas; ++row)
        for (int cell = 0; cell < 36 && row != 23; ++cell)
            sistema.Interfaz(cell, row, u"X"_s);
    for (const Cell place : others)
        EXPECT_FALSE(rename({place})) << place.cell << ", " << place.row;
}

TEST_F(RenamingTest, ANameThatCannotBeUsedChangesNothing) {
    sistema.Interfaz(0, row::ramVariables, u"2: A"_s);
    sistema.Interfaz(1, row::ramVariables, u"1: B"_s);
    use({u"A"_s});
    prompts.reply(u"b"_s).reply(Prompts::Answer::Ok).reply(u"12"_s).reply(u" "_s).cancel();
    for (int i = 0; i < 4; ++i)
        EXPECT_FALSE(rename({{0, row::ramVariables}}));
    EXPECT_EQ(operands(), u"A");
    EXPECT_EQ(programa.marks, Marks());
}

TEST_F(RenamingTest, AVariableTakesTheNamesOfItsLowerBytesAlong) {
    const auto declare = [&](const QStringList &names) {
        sistema = {};
        for (int entry = 0; entry < names.size(); ++entry)
            sistema.set(symbolCell(SymbolArea::Variables, entry + 30), names[entry]);
    };
    const auto names = [&] {
        QStringList found;
        for (int entry = 30; entry < 36; ++entry)
            found += symbolAt(sistema, SymbolArea::Variables, entry).name;
        return found.join(u' ').trimmed();
    };
    const NamePlace first{symbolCell(SymbolArea::Variables, 30)};
    const struct {
        QStringList declared;
        QString after;
    } cases[] = {
        {{u"1: A"_s, u"1: A_BAJO"_s, u"1: C"_s}, u"1: B 1: B_BAJO 1: C"_s},
        {{u"1: A"_s, u"1: A_ALTO"_s, u"1: A_MEDIO"_s, u"1: A_BAJO"_s},
         u"1: B 1: B_ALTO 1: B_MEDIO 1: B_BAJO"_s},
        {{u"1: A"_s, u"1: C"_s, u"1: A_BAJO"_s}, u"1: B 1: C 1: A_BAJO"_s},
    };
    use({u"A"_s, u"A_BAJO"_s});
    for (const auto &[declared, after] : cases) {
        declare(declared);
        prompts.reply(u"B"_s);
        EXPECT_TRUE(rename(first));
        EXPECT_EQ(names(), after);
    }
    EXPECT_EQ(operands(), u"B B_BAJO");

    declare({u"1: A"_s, u"1: A_BAJO"_s, u"1: B_BAJO"_s});
    prompts.reply(u"B"_s).reply(Prompts::Answer::Ok);
    EXPECT_FALSE(rename(first));
    EXPECT_TRUE(prompts.asked.last().contains(u"\"B_BAJO\"  Repetida")) << prompts.asked.last();
}

TEST_F(RenamingTest, OperandsKeepWhatStandsAroundTheName) {
    sistema.Interfaz(0, row::ramVariables, u"2: A"_s);
    sistema.Interfaz(0, row::constants + 1, u"LV[A]"_s);
    use({u"A"_s, u"{{:A:} + !2}"_s, u"LV[A]"_s, u"MK[{{:A:},X}]"_s, u"LB[A]"_s, u"A_R"_s, u"AB"_s,
         u"(A)"_s});
    prompts.reply(u"B"_s);
    EXPECT_TRUE(rename({{0, row::ramVariables}}));
    EXPECT_EQ(sistema.Interfaz(0, row::ramVariables), u"2: B");
    EXPECT_EQ(sistema.Interfaz(0, row::constants + 1), u"LV[B]");
    EXPECT_EQ(operands(), u"B {{:B:} + !2} LV[B] MK[{{:B:},X}] LB[B] A_R AB (A)");
}

TEST_F(RenamingTest, ConstantsStandInParentheses) {
    sistema.Interfaz(1, row::constants + 2, u"K"_s);
    sistema.Interfaz(3, row::romTables, u"(K)"_s);
    sistema.Interfaz(0, row::constants + 1, u"OP(K) * (KM) + (K)"_s);
    sistema.Interfaz(0, row::moreConstants + 3, u"HI(K)"_s);
    use({u"(K)"_s, u"K"_s});
    prompts.reply(u"L"_s);
    EXPECT_TRUE(rename({{1, row::constants + 2}}));
    EXPECT_EQ(operands(), u"(L) K");
    EXPECT_EQ(sistema.Interfaz(1, row::constants + 2), u"L");
    EXPECT_EQ(sistema.Interfaz(3, row::romTables), u"(L)");
    EXPECT_EQ(sistema.Interfaz(0, row::constants + 1), u"OP(L) * (KM) + (L)");
    EXPECT_EQ(sistema.Interfaz(0, row::moreConstants + 3), u"HI(L)");
}

TEST_F(RenamingTest, InputsAreReadInThreeGroups) {
    sistema.Interfaz(0, row::inputFalls, u"PARO"_s);
    sistema.Interfaz(0, row::outputs, u"LUZ"_s);
    use({u"PARO_R"_s, u"PARO_N"_s, u"PARO_L"_s, u"PARO"_s, u"LUZ"_s});
    prompts.reply(u"ALTO"_s).reply(u"FARO"_s);
    EXPECT_TRUE(rename({{0, row::inputFalls}}));
    EXPECT_TRUE(rename({{0, row::outputs}}));
    EXPECT_EQ(operands(), u"ALTO_R ALTO_N ALTO_L PARO FARO");
}

TEST_F(RenamingTest, StatesAreRenamedInTheirSequence) {
    sistema.Interface(3, 1, u"ESPERA"_s);
    sistema.Interfaz(2, row::romTables + 8, u"ESPERA"_s);
    use({u"ESPERA"_s});
    prompts.reply(u"PAUSA"_s);
    EXPECT_TRUE(rename({{3, 1}, true}));
    EXPECT_EQ(sistema.Interface(3, 1), u"PAUSA");
    EXPECT_EQ(sistema.Interfaz(2, row::romTables + 8), u"PAUSA");
    EXPECT_EQ(operands(), u"PAUSA");
    Reemplazainterface(sistema, u"PAUSA"_s, u"MARCHA"_s);
    EXPECT_EQ(sistema.Interface(3, 1), u"MARCHA");
}

TEST_F(RenamingTest, LinkedSequencesKeepTheNameThatTheyShare) {
    const Cell names[] = {sequenceNameCell(0), sequenceNameCell(1), sequenceNameCell(2)};
    for (int sequence = 0; sequence < 3; ++sequence)
        sistema.set(names[sequence],
                    (sequence < 2 ? u"M_SEC_%1"_s : u"X_SEC_%1"_s).arg(sequence + 1));
    sistema.set(cell::stateStartPrefix, u"INICIO"_s);
    updateSequenceLinks(sistema);
    use({u"[M_SEC_1]"_s, u"[M_SEC_2]"_s, u"[INICIO_M_SEC_1]"_s, u"[X_SEC_3]"_s});
    prompts.reply(u"puerta"_s);
    EXPECT_TRUE(rename({names[1]}));
    EXPECT_EQ(operands(), u"[PUERTA_SEC_1] [PUERTA_SEC_2] [INICIO_PUERTA_SEC_1] [X_SEC_3]");
    EXPECT_EQ(sistema[names[0]], u"PUERTA_SEC_1");
    EXPECT_EQ(sistema.Enlace(0), 1);
}

TEST_F(RenamingTest, TasksReadTheirInputsInAnotherGroup) {
    sistema.Interfaz(0, row::outputs, u"LUZ_L"_s);
    use({u"A_L"_s, u"B_R"_s, u"C_N"_s, u"LUZ_L"_s});
    addBlock(programa, segment::initialization, {.values = {QString(), u"D_L"_s}});
    programa.marks = {};
    Cambiasufijotareas(programa, sistema, ScanGroup::Slow, ScanGroup::Fast);
    EXPECT_EQ(operands(), u"A_R B_R C_N LUZ_L ");
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, 5), u"D_R")
        << "An empty operand does not end its block";
    EXPECT_EQ(programa.marks, (Marks{.Modificado = true, .Compilable = true}));
}

} // namespace
