#include "model/configuration/grid_page.h"
#include "model/configuration/sistema61.h"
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

    bool rename(const QString &page, int gridRow, int gridColumn) {
        return Cambiavariable(programa, sistema,
                              {.key = page, .Fila = gridRow, .Columna = gridColumn}, undo, prompts);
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
    Reemplazaconfigura(sistema, Named::Variable, u"B"_s, u"CAUDAL"_s);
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
    const std::pair<Named, QList<Cell>> cases[] = {
        {Named::Bit,
         {cell::firstKeyFlag, cell::displayChangeBit, cell::displayOffFlag, cell::displayStartFlag,
          cell::displayWildcardLock, cell::displayRoutineChange, cell::displayMaskBit,
          cell::spiControlFlag, cell::softwareI2cWrite, cell::softwareI2cRead,
          cell::serial2ModeFlag}},
        {Named::Vector, {cell::frameInputStart, cell::frameOutputStart, cell::i2cTransmitBuffer}},
        {Named::Routine, {cell::keyRoutine, cell::displayRoutine}},
        {Named::Constant,
         {cell::keyClearCode, cell::displayRotation, cell::serialIdentity, cell::spiAddress}},
        {Named::Variable,
         {cell::keyStates, cell::keyCodeFalling, cell::displayOffset, cell::displayVariable,
          cell::displayCursor, cell::serialRateRegister, cell::serialPolledStation,
          cell::serialIdentityRegister, cell::spiAddressRegister, cell::spiShiftRegister,
          cell::frameInputStart, cell::frameOutputLength, cell::frameCounter, cell::frameSum}},
    };
    for (const auto &[named, uses] : cases) {
        const QString name = named == Named::Constant ? u"(B)"_s : u"B"_s;
        for (const Cell place : uses + ports)
            sistema.set(place, ports.contains(place) ? u"B"_s : name);
        Reemplazaconfigura(sistema, named, name, u"NUEVO"_s);
        for (const Cell place : uses)
            EXPECT_EQ(sistema[place], u"NUEVO") << place.cell << ", " << place.row;
        for (const Cell place : ports)
            EXPECT_EQ(sistema[place], u"B") << place.cell << ", " << place.row;
    }
}

TEST_F(RenamingTest, EachPageHasItsNames) {
    const struct {
        QString page;
        int gridRow, gridColumn;
        Cell name, use; ///< in the configuration
        QString prompt;
    } cases[] = {
        {u"C2"_s, 14, 1, {13, 41}, {8, 61}, u"Digite el Nuevo Nombre de la Rutina"_s},
        {u"C2"_s, 23, 3, {22, 43}, {32, 9}, u"Digite el Nuevo Nombre de la Rutina"_s},
        {u"D1"_s, 1, 4, {0, 26}, {5, 106}, u"Digite el Nuevo Nombre de la Variable"_s},
        {u"D3"_s, 1, 1, {1, 27}, {23, 59}, u"Digite el Nuevo Nombre del Bit Interno"_s},
        {u"D3"_s, 35, 8, {35, 106}, {19, 53}, u"Digite el Nuevo Nombre del Bit Interno"_s},
        {u"D4"_s, 32, 2, {31, 85}, {9, 62}, u"Digite el Nuevo Nombre del Vector"_s},
    };
    for (const auto &[page, gridRow, gridColumn, name, use, prompt] : cases) {
        sistema = {};
        sistema.set(name, u"VIEJO"_s);
        sistema.set(use, u"VIEJO"_s);
        prompts.reply(u" nuevo "_s);
        EXPECT_TRUE(rename(page, gridRow, gridColumn)) << page;
        EXPECT_EQ(prompts.asked.last(), prompt);
        EXPECT_EQ(sistema[name], page == u"D1" ? u"1: NUEVO" : u"NUEVO") << page;
        EXPECT_EQ(sistema[use], u"NUEVO") << page;
    }
}

TEST_F(RenamingTest, CellsWithoutSuchANameAreRefused) {
    const struct {
        QString page;
        int gridRow, gridColumn;
    } cases[] = {
        {u"C2"_s, 13, 1}, {u"C2"_s, 24, 1}, {u"C2"_s, 14, 0}, {u"C3"_s, 0, 1},
        {u"C3"_s, 33, 1}, {u"D2"_s, 1, 1},  {u"D3"_s, 9, 1},  {u"D3"_s, 1, 0},
        {u"D4"_s, 1, 1},  {u"E6"_s, 1, 5},  {u"D1"_s, 1, 1},  {u"F1"_s, 1, 1},
    };
    for (int row = 0; row < Sistema61::Entradas; ++row)
        for (int cell = 0; cell < 36 && row != 23; ++cell)
            sistema.Interfaz(cell, row, u"X"_s);
    for (const auto &[page, gridRow, gridColumn] : cases)
        EXPECT_FALSE(rename(page, gridRow, gridColumn)) << page << gridRow;
}

TEST_F(RenamingTest, ANameThatCannotBeUsedChangesNothing) {
    sistema.Interfaz(0, row::ramVariables, u"2: A"_s);
    sistema.Interfaz(1, row::ramVariables, u"1: B"_s);
    use({u"A"_s});
    prompts.reply(u"b"_s).reply(Prompts::Answer::Ok).reply(u"12"_s).reply(u" "_s).cancel();
    for (int i = 0; i < 4; ++i)
        EXPECT_FALSE(rename(u"D1"_s, 1, 1));
    EXPECT_EQ(operands(), u"A");
    EXPECT_EQ(programa.marks, Marks());
}

TEST_F(RenamingTest, OperandsKeepWhatStandsAroundTheName) {
    sistema.Interfaz(0, row::ramVariables, u"2: A"_s);
    sistema.Interfaz(0, row::constants + 1, u"LV[A]"_s);
    use({u"A"_s, u"{{:A:} + !2}"_s, u"LV[A]"_s, u"MK[{{:A:},X}]"_s, u"LB[A]"_s, u"A_R"_s, u"AB"_s,
         u"(A)"_s});
    prompts.reply(u"B"_s);
    EXPECT_TRUE(rename(u"D1"_s, 1, 1));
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
    EXPECT_TRUE(rename(u"D2"_s, 2, 3));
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
    EXPECT_TRUE(rename(u"E6"_s, 1, 3));
    EXPECT_TRUE(rename(u"E6"_s, 1, 4));
    EXPECT_EQ(operands(), u"ALTO_R ALTO_N ALTO_L PARO FARO");
}

TEST_F(RenamingTest, StatesAreRenamedInTheirSequence) {
    sistema.Interface(3, 1, u"ESPERA"_s);
    sistema.Interfaz(2, row::romTables + 8, u"ESPERA"_s);
    use({u"ESPERA"_s});
    prompts.reply(u"PAUSA"_s);
    EXPECT_TRUE(rename(u"C3"_s, 4, 2));
    EXPECT_EQ(sistema.Interface(3, 1), u"PAUSA");
    EXPECT_EQ(sistema.Interfaz(2, row::romTables + 8), u"PAUSA");
    EXPECT_EQ(operands(), u"PAUSA");
    Reemplazainterface(sistema, u"PAUSA"_s, u"MARCHA"_s);
    EXPECT_EQ(sistema.Interface(3, 1), u"MARCHA");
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
