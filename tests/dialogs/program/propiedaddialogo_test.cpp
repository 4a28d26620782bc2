#include "build/codegen/routine_index.h"
#include "build/codegen/routine_keys.h"
#include "dialogs/program/propiedaddialogo.h"
#include "model/program/device_forms.h"
#include "model/program/instruction_codes.h"
#include "model/program/placement.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/program_edits.h"

#include <QRegularExpression>

namespace {

class BlockProperties : public testing::Test, protected DialogDriver {
protected:
    /// At the start of a sheet without blocks.
    void place(int device) {
        programa.Borra();
        programa.Tarea = segment::normalTasks;
        workbench.cursor.Puntero = 1;
        Pega(programa, sistema, workbench.componentes, device, 1, 8);
    }
    QString code() const { return programa.Main(Programa61::Instruction, 1); }

    Programa61 &programa = workbench.open.programa;
};

TEST_F(BlockProperties, ABoxSwitchesItsOperandAlsoBehindAnEnabler) {
    const struct {
        int device;
        bool enabler;
        QList<const char *> ticked;
        QStringView code;
    } cases[] = {
        {48, false, {"Entrada 2 Negada", "Salida Negada"}, u"ANBCCNNN_"},
        {50, true, {"Habilitador Negado", "Entrada 1 Negada"}, u"ALCGFFNN_"},
        {33, false, {"Borar Booleano Habilitador"}, u"JPBJNNNN_"},
        {82, true, {"Salida Negada", "Salida Indirecta"}, u"MVBFgNNN_"},
        {175, false, {"Habilitador Negado", "Salida Indirecta"}, u"DDCwNNNN_"},
        {68, false, {"Salida Negada"}, u"NDBKTFCN_"},
        {166, true, {"Salida Negada"}, u"RTBFKCNN_"},
    };
    for (const auto &[device, enabler, ticked, expected] : cases) {
        if (enabler)
            switchEnabler(workbench.componentes, device);
        place(device);
        const QString plain = code();
        for (const bool on : {true, false}) {
            ASSERT_TRUE(open("PROPIEDAD")) << device;
            for (const char *box : ticked) {
                EXPECT_EQ((*this)[box].number, !on);
                set(box, on);
            }
            accept();
            EXPECT_EQ(code(), on ? expected.toString() : plain);
        }
    }
    place(114);
    EXPECT_FALSE(open("PROPIEDAD"));
}

TEST_F(BlockProperties, ANegatedOperandThatIsDirectAgainHasTheTypeItHad) {
    for (const int device : {82, 83}) { // the copies of a byte and of an integer
        place(device);
        const QString type = programa.Main(Programa61::OperandType + 1, 1);
        setNegated(programa, 1, 1, true);
        for (const bool indirect : {true, false})
            setIndirect(programa, 1, 1, indirect);
        EXPECT_TRUE(isNegated(programa, 1, 1));
        EXPECT_EQ(programa.Main(Programa61::OperandType + 1, 1), type);
    }
}

TEST_F(BlockProperties, WritesTheBlockItOpenedOnAndCanBeUndone) {
    place(68);
    const int clock = clockOf(sistema, programa, 1);
    open("PROPIEDAD");
    press("[1 SEG.]");
    workbench.cursor.Puntero = 0;
    EXPECT_EQ(clockOf(sistema, programa, 1), clock);
    accept();
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 2, 1), u"3,CLOCK_");
    undoChange(workbench);
    EXPECT_EQ(clockOf(sistema, programa, 1), clock);

    workbench.cursor.Puntero = 1;
    open("PROPIEDAD");
    set("Entrada Negada", true);
    place(48);
    prompts.reply(Prompts::Answer::Ok);
    accept();
    EXPECT_EQ(code(), u"ANBBBNNN_") << "another block has come into its row";
}

/// In every form of every device, with and without its enabler.
TEST_F(BlockProperties, TheBoxesGiveEveryKnownCodeAndOnlyCodesWithARoutine) {
    RoutineIndex routines;
    routines.read(
        workbench.libraries.Recuperalibreria(Library::Routines, u"[COMPILADORES PRESENTES]"_s));
    const auto hasRoutine = [&](const QString &instruction) {
        Argumentos arguments;
        fillKeys(arguments, instruction, programa.Main(Programa61::OperandType, 1));
        return routines.find(arguments[argument::key]).has_value();
    };
    QSet<QString> seen, reached;
    const auto tryBoxes = [&](int device) {
        place(device);
        if (code().isEmpty()) // it only goes on from another block
            for (const auto &[column, field] :
                 {std::pair{Programa61::PropertyClass, Componentes62::PropertyClass},
                  {Programa61::Instruction, Componentes62::Instruction}})
                programa.Main(column, 1, workbench.componentes.Device(field, device));
        if (seen.contains(code()) || !hasRoutine(code()))
            return;
        seen.insert(code());
        const QList<PinBox> negations = negationBoxes(programa, 1);
        const QList<PinBox> all = negations + indirectionBoxes(programa, 1);
        for (int ticks = 0; ticks < 1 << all.size(); ++ticks) {
            for (int box = 0; box < all.size(); ++box)
                (box < negations.size() ? setNegated : setIndirect)(programa, 1, all[box].operand,
                                                                    ticks >> box & 1);
            reached.insert(code());
            EXPECT_TRUE(hasRoutine(code())) << device << ' ' << code();
            EXPECT_EQ(negationBoxes(programa, 1).size(), negations.size())
                << code() << " has no way back";
        }
    };
    constexpr int mostForms = 8;
    for (int device = 32; device < 176; ++device)
        for (int step = 0; step < (hasForms(device) ? formKeys * mostForms : 1); ++step) {
            for (int turn = 0; turn < 2; ++turn) {
                tryBoxes(device);
                switchEnabler(workbench.componentes, device);
            }
            switchForm(workbench.componentes, device, 1 + step / mostForms);
        }
    EXPECT_GT(seen.size(), 200);

    // The forms of these two have classes without that box.
    const QRegularExpression withoutBox(u"^(JZ.?f|SDC)"_s);
    for (const QString &known : instructionCodes().keys())
        EXPECT_TRUE(reached.contains(known) || known.contains(withoutBox))
            << "no box gives " << known;
}

} // namespace
