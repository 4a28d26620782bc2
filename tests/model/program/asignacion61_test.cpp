#include "model/configuration/sistema61.h"
#include "model/program/asignacion61.h"
#include "model/program/ubicacion61.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/scripted_operand_chooser.h"
#include "support/scripted_prompts.h"

#include <gmock/gmock.h>

namespace {

using Kind = OperandChooser::Kind;
using Choice = OperandChooser::Choice;
using Value = OperandChooser::Value;
using testing::ElementsAre;

constexpr int inputColumn = 4, outputColumn = 18;

class AsignacionTest : public testing::Test {
protected:
    /// A program of this one block.
    void place(const PlacedBlock &block, const QString &propertyClass = u"_____"_s) {
        programa = {};
        row = addBlock(programa, segment::initialization, block);
        programa.Main(Programa61::PropertyClass, row, propertyClass);
        programa.marks = {};
    }

    bool click(int operand, int column = inputColumn) {
        Ubicacion61 ubicacion;
        ubicacion.Puntero = row;
        ubicacion.Posicion = column;
        ubicacion.Indicevar = operand;
        ubicacion.Tipovariable =
            value(operand) + programa.Main(Programa61::OperandType + operand, row);
        return Asigna(programa, sistema, ubicacion, chooser, prompts);
    }

    /// What an operand of this type holds after this choice.
    QString chosen(const QString &type, const Choice &choice) {
        place({.instruction = u"ADXXXNNN_"_s, .types = {type}, .values = {u"OLD"_s}});
        chooser.choices.append(choice);
        click(0);
        return value(0);
    }

    QString value(int operand) const {
        return programa.Main(Programa61::OperandValue + operand, row);
    }

    Sistema61 sistema;
    Programa61 programa;
    int row = 0;
    ScriptedOperandChooser chooser;
    ScriptedPrompts prompts;
};

TEST_F(AsignacionTest, TheKindOfTheOperandDecidesWhatCanBeChosen) {
    sistema.Interfaz(group::sequences, row::fastGroup, u"MOTOR"_s);
    const struct {
        QString instruction, type;
        int column;
        std::optional<Kind> kind;
    } cases[] = {
        {u"ANBBBNNN_"_s, u"0BE"_s, inputColumn, Kind::Bits},
        {u"ADFFFNNN_"_s, u"0FE"_s, inputColumn, Kind::Bytes},
        {u"WHKFNNNN_"_s, u"0KE"_s, inputColumn, Kind::Valores},
        {u"XXXXNNNN_"_s, u"0XE"_s, inputColumn, Kind::Dispositivos},
        {u"LEAANNNN_"_s, u"0AI"_s, inputColumn, std::nullopt},
        {u"LLBMNNNN_"_s, u"1ME"_s, inputColumn, Kind::Rutinas},
        {u"CEMMNNNN_"_s, u"0ME"_s, inputColumn, Kind::Secuencias},
        {u"CEMMNNNN_"_s, u"1MQ"_s, outputColumn, Kind::Estados},
        {u"PEMMNNNN_"_s, u"0ME"_s, inputColumn, Kind::Secuencias},
        {u"ZZMNNNNN_"_s, u"0ME"_s, inputColumn, Kind::General},
        {u"ANBBBNNN_"_s, u"0BE"_s, 8, std::nullopt},
        {u"ANBBBNNN_"_s, u"0BE"_s, 22, std::nullopt},
    };
    for (const auto &[instruction, type, column, kind] : cases) {
        chooser.kinds.clear();
        place({.instruction = instruction, .types = {type}});
        if (kind)
            chooser.choices.append(std::nullopt);
        EXPECT_FALSE(click(0, column)) << instruction;
        EXPECT_EQ(chooser.kinds, kind ? std::vector{*kind} : std::vector<Kind>())
            << instruction << type;
    }
}

TEST_F(AsignacionTest, AStateIsComparedWithStates) {
    sistema.set(sequenceNameCell(0), u"MOTOR"_s); // without suffix, as in the samples
    sistema.set(cell::stateRegisterPrefix, u"PASO"_s);
    place({.instruction = u"EQFKBNNN_"_s,
           .types = {u"0FE"_s, u"1KE"_s},
           .values = {u"[PASO_MOTOR]"_s, u"0"_s}});
    chooser.choices.append(Choice{u"[PARADO]"_s});
    EXPECT_TRUE(click(1));
    EXPECT_THAT(chooser.kinds, ElementsAre(Kind::EstadosCompara));
    EXPECT_EQ(value(1), u"[PARADO]");
}

TEST_F(AsignacionTest, AValueIsStoredInTheFormOfItsOperand) {
    const struct {
        QString type, choice, result;
    } cases[] = {
        {u"0FE"_s, u"2: TOTAL"_s, u"TOTAL"_s},
        {u"0FE"_s, u"TEMP."_s, u"TEMP."_s},
        {u"0NE"_s, u"[A]"_s, u"LB[[A]]"_s},
        {u"0VE"_s, u"{{:A:} + !1}"_s, u"{{:A:} + !1}"_s},
    };
    for (const auto &[type, choice, result] : cases)
        EXPECT_EQ(chosen(type, {choice}), result) << choice;
    EXPECT_EQ(prompts.asked, QStringList());
}

TEST_F(AsignacionTest, ItemsOfAVariableAreNumbered) {
    chooser.values = {Value{2}, Value{200}, std::nullopt};
    EXPECT_EQ(chosen(u"0VE"_s, {u"[A]"_s}), u"{{:[A]:} + !2}");
    EXPECT_EQ(chosen(u"0ZE"_s, {u"[T]"_s}), u"{{:[T]:} + !200}");
    EXPECT_EQ(chosen(u"0VE"_s, {u"[A]"_s}), u"OLD");
    EXPECT_THAT(chooser.maxima, ElementsAre(4, 255, 4));
    EXPECT_FALSE(chooser.indexed.front());
}

TEST_F(AsignacionTest, BlocksRefuseValuesThatTheyCannotWorkWith) {
    const struct {
        QString propertyClass, type;
        int operand;
        QString choice, result;
    } cases[] = {
        {u"_____"_s, u"0BE"_s, 0, u"[VERDADERO]"_s, u"OLD"_s},
        {u"_____"_s, u"0BH"_s, 0, u"[VERDADERO]"_s, u"[VERDADERO]"_s},
        {u"____H"_s, u"0BE"_s, 0, u"[VERDADERO]"_s, u"[VERDADERO]"_s},
        {u"____H"_s, u"1BE"_s, 1, u"[VERDADERO]"_s, u"OLD"_s},
        {u"_____"_s, u"2BE"_s, 2, u"[[ BIT ]]"_s, u"[[ BIT ]]"_s},
        {u"_____"_s, u"1BE"_s, 1, u"[[ BIT ]]"_s, u"OLD"_s},
        {u"____B"_s, u"0BE"_s, 0, u"[[ BIT ]]"_s, u"OLD"_s},
        {u"____B"_s, u"0BH"_s, 0, u"[[ BIT ]]"_s, u"[[ BIT ]]"_s},
        {u"___5_"_s, u"0FE"_s, 0, u"[[ DATO ]]"_s, u"OLD"_s},
        {u"___5_"_s, u"1FE"_s, 1, u"[[ DATO ]]"_s, u"[[ DATO ]]"_s},
        {u"___5_"_s, u"2FE"_s, 2, u"[[A]].[_B]"_s, u"OLD"_s},
        {u"___G_"_s, u"0FE"_s, 0, u"[[ DATO ]]"_s, u"[ NO_REG ]"_s},
    };
    for (const auto &[propertyClass, type, operand, choice, result] : cases) {
        QStringList types{u"0FE"_s, u"1FE"_s, u"2FE"_s};
        types[operand] = type;
        place({u"ADXXXNNN_"_s, {}, {}, types, {}, {u"OLD"_s, u"OLD"_s, u"OLD"_s}}, propertyClass);
        chooser.choices.append(Choice{choice});
        EXPECT_EQ(click(operand), result != u"OLD") << propertyClass << type << choice;
        EXPECT_EQ(value(operand), result) << propertyClass << type << choice;
    }
}

TEST_F(AsignacionTest, MemoriesLoseTheNoteBehindTheirName) {
    for (const auto &[choice, result] :
         {std::pair{u"[[A]] B"_s, u"[[A]]"_s}, {u"[[A]][B]"_s, u"[[A]][B]"_s}}) {
        place({.instruction = u"MEAXNNNN_"_s, .types = {u"0XE"_s}});
        chooser.choices.append(Choice{choice});
        click(0);
        EXPECT_EQ(value(0), result);
    }
}

TEST_F(AsignacionTest, ATimeHasAClock) {
    const PlacedBlock delay{.instruction = u"NDBKTFBN_"_s,
                            .types = {u"0BE"_s, u"1KE"_s, u"2KT"_s},
                            .values = {u"A"_s, u"300"_s, u"3,CLOCK_"_s}};
    place(delay);
    chooser.choices = {Choice{u"25"_s, u'1'}};
    EXPECT_TRUE(click(1));
    EXPECT_EQ(value(1) + u' ' + value(2), u"25 1,CLOCK_");

    place(delay);
    chooser.choices = {Choice{u"(PAUSA)"_s}};
    EXPECT_TRUE(click(1));
    EXPECT_EQ(value(1) + u' ' + value(2), u"(PAUSA) 3,CLOCK_");

    place({.instruction = delay.instruction,
           .types = {u"0BE"_s, u"1VE"_s, u"2KT"_s},
           .values = delay.values});
    chooser.choices = {Choice{u"T"_s}};
    chooser.values = {Value{1, 5}};
    EXPECT_TRUE(click(1));
    EXPECT_EQ(value(1) + u' ' + value(2), u"{{:T:} + !1} 5,CLOCK_");
    EXPECT_EQ(chooser.proposals.front().timeBase, 3);
}

TEST_F(AsignacionTest, AComparedStateBringsItsSequence) {
    sistema.Interfaz(group::sequences, row::fastGroup, u"MOTOR"_s);
    sistema.Interface(0, 0, u"PARADO"_s);
    place({.instruction = u"CEMMNNNN_"_s,
           .types = {u"0ME"_s, u"1MQ"_s},
           .values = {u"[BASICO]"_s, u""_s}});
    chooser.choices = {Choice{u"PARADO"_s}};
    EXPECT_TRUE(click(1, outputColumn));
    EXPECT_EQ(value(0) + u' ' + value(1), u"[MOTOR] PARADO");
}

TEST_F(AsignacionTest, AnExpressionCanBeWrittenAroundTheValue) {
    prompts.reply(u"# + 2"_s);
    EXPECT_EQ(chosen(u"0KE"_s, {.text = u"(K)"_s, .editExpression = true}), u"{{:(K):} + !2}");
}

TEST_F(AsignacionTest, OnlyAStoredValueMarksTheProgram) {
    sistema.set(cell::markVersions, u"1"_s);
    sistema.set(cell::versionTag, u"_V_01_00"_s);
    place({.types = {u"0FE"_s}});
    chooser.choices = {std::nullopt, Choice{u"A"_s}};
    EXPECT_FALSE(click(0));
    EXPECT_EQ(programa.marks, Marks());
    EXPECT_TRUE(click(0));
    EXPECT_EQ(programa.marks, (Marks{true, true, true}));
    EXPECT_EQ(programa.Main(Programa61::RowComment, row), u"_V_01_00 ");
}

TEST(Cuentadatos, CountsEachListUpToItsFirstGap) {
    Sistema61 sistema;
    for (const auto &[cell, row] : {std::pair{0, 23}, {1, 23}, {3, 23}, {0, 26}, {1, 25}, {0, 27}})
        sistema.Interfaz(cell, row, u"1: X"_s);
    EXPECT_EQ(Cuentadatos(sistema), 3);
}

} // namespace
