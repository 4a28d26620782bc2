#include "drawing/sheet_commands.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "support/grid_driver.h"
#include "workbench/commands.h"
#include "workbench/navigation.h"
#include "workbench/parted_variables.h"
#include "workbench/program_edits.h"

#include <gmock/gmock.h>

// Blocks that use several variables as one still find them when the list has changed, or the user
// knows.

namespace {

/// A task fills the word TOTAL, TOTAL_BAJO.
struct PartedVariables : testing::Test, GridDriver {
    static constexpr int firstVariable = 1, setWord = 81;
    int block = 0;

    PartedVariables() {
        int place = 0;
        for (const char *name : {"TOTAL", "TOTAL_BAJO", "PESO", "OTRA"})
            sistema.set({place++, row::ramVariables}, u"1: "_s + QLatin1String(name));
        programa.Tarea = segment::normalTasks;
        block = Pega(programa, sistema, workbench.componentes, setWord,
                     programa.Mapa(Programa61::LastRow, programa.Tarea) + 1, level::first)
                    .row;
        programa.Main(Programa61::OperandValue, block, u"5"_s);
        programa.Main(Programa61::OperandValue + 1, block, u"TOTAL"_s);
    }
    void moveTo(const QString &name) {
        open("D1");
        int row = firstVariable;
        while (!page.text(row, 1).endsWith(u": "_s + name) && !page.text(row, 1).isEmpty())
            ++row;
        page.moveTo(row, 1);
    }
    void cutBlock() {
        arriveAt(workbench, projectTree(workbench).keyOfSegment(segment::normalTasks));
        openSheet(workbench, segment::normalTasks);
        workbench.cursor.Inisel = workbench.cursor.Finsel = block;
        Formedicion(workbench, ClipboardCommand::Cortar);
    }
    /// "-PESO" deletes a variable, "PESO TOTAL" inserts one before another, "PESO=LITROS" types
    /// over it, "PESO>LITROS" renames it.
    void edit(const QString &step) {
        if (step == u"undo")
            return undoChange(workbench);
        if (step == u"paste")
            return Formedicion(workbench, ClipboardCommand::Pegar);
        if (step.contains(u'>'))
            return giveNewName(workbench, findName(sistema, step.section(u'>', 0, 0)).value(),
                               step.section(u'>', 1));
        moveTo(step.section(u' ', -1).section(u'=', 0, 0).remove(u'-'));
        if (step.startsWith(u'-'))
            return deleteAtCursor(workbench);
        if (!step.contains(u'='))
            insertAtCursor(workbench);
        commitText(workbench,
                   step.contains(u'=') ? step.section(u'=', 1) : step.section(u' ', 0, 0));
    }
    QString told() { return prompts.asked.join(u'|'); }
};

/// Who moves a variable deletes it first, and types it elsewhere.
TEST_F(PartedVariables, AreComparedWhenAllAreThereAgain) {
    const Sistema61 before = sistema;
    const struct {
        const char *steps, *asks, *builds;
    } cases[] = {
        {"-TOTAL,TOTAL OTRA", "Con este Cambio Usarían OTRA en Lugar de TOTAL_BAJO", ""},
        {"TOTAL_BAJO=LITROS,PESO=TOTAL_BAJO", "Usarían LITROS en Lugar de TOTAL_BAJO", ""},
        {"TOTAL_BAJO=LITROS", "", ""},
        {"TOTAL_BAJO=LITROS,OTRA=SUMA", "", ""},
        {"TOTAL_BAJO=LITROS,NUEVA LITROS", "Usarían Memoria de Nadie en Lugar de LITROS", ""},
        {"TOTAL_BAJO=LITROS,-LITROS", "Usarían PESO en Lugar de LITROS",
         "Ahora Usan PESO en Lugar de LITROS"},
        {"-TOTAL,TOTAL TOTAL_BAJO", "", ""},
        {"-TOTAL,-TOTAL_BAJO,TOTAL PESO,TOTAL_BAJO PESO", "", ""},
        {"-TOTAL,-TOTAL_BAJO,TOTAL OTRA,TOTAL_BAJO OTRA", "", ""},
        {"-TOTAL,-TOTAL_BAJO,TOTAL OTRA", "", "Ahora Usan OTRA en Lugar de TOTAL_BAJO"},
        {"-PESO,PESO TOTAL", "", ""}};
    for (const auto &[steps, asks, builds] : cases) {
        SCOPED_TRACE(steps);
        sistema = before;
        prompts.asked.clear();
        if (*asks)
            prompts.reply(Prompts::Answer::Yes);
        for (const QString &step : QString::fromUtf8(steps).split(u','))
            edit(step);
        EXPECT_THAT(told().toStdString(), testing::HasSubstr(asks));
        prompts.asked.clear();
        if (*builds)
            prompts.reply(Prompts::Answer::Ok);
        for (int build = 0; build < 2; ++build) {
            programa.marks.Compilable = true;
            EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje().toStdString();
        }
        EXPECT_THAT(told().toStdString(), testing::HasSubstr(builds));
    }
}

TEST_F(PartedVariables, MayBePutBackWithoutAQuestion) {
    prompts.reply(Prompts::Answer::Yes);
    edit(u"-TOTAL_BAJO"_s);
    edit(u"TOTAL_BAJO PESO"_s);
    EXPECT_EQ(prompts.asked.size(), 1) << told().toStdString();
    EXPECT_EQ(usesOfPartedVariables(workbench), QStringList());
}

TEST_F(PartedVariables, AreNotComparedWithAnOrderThatTheirBlocksNeverKnew) {
    programa.Main(Programa61::OperandValue + 1, block, u"PESO"_s);
    edit(u"-PESO"_s);
    programa.Main(Programa61::OperandValue + 1, block, u"TOTAL_BAJO"_s);
    EXPECT_EQ(usesOfPartedVariables(workbench), QStringList());
}

/// They were away when the variable moved.
TEST_F(PartedVariables, AreComparedWhenBlocksComeBack) {
    cutBlock();
    const TextTable without = programa.Arrmain();
    edit(u"-TOTAL"_s);
    edit(u"TOTAL OTRA"_s);
    ASSERT_EQ(told(), u"");
    prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
    undoChange(workbench);
    EXPECT_TRUE(programa.Arrmain() == without);
    undoChange(workbench);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, block), u"TOTAL");
    EXPECT_EQ(prompts.asked.last().count(u"Usarían OTRA en Lugar de TOTAL_BAJO"), 1);
}

/// Only the last step lets the block use something else.
TEST_F(PartedVariables, AreComparedInWhateverOrderBlocksAndVariablesComeBack) {
    cutBlock();
    const ProgramDocument cut = workbench.open;
    const UndoRing earlier = workbench.undo;
    for (const char *steps :
         {"-TOTAL,TOTAL OTRA,paste", "-TOTAL,undo,TOTAL OTRA", "-TOTAL,paste,TOTAL OTRA",
          "TOTAL>SUMA,-SUMA,SUMA OTRA,undo", "TOTAL_BAJO=LITROS,-OTRA,OTRA LITROS,undo",
          "TOTAL>SUMA,-SUMA,undo,SUMA OTRA"}) {
        SCOPED_TRACE(steps);
        workbench.open = cut;
        workbench.undo = earlier;
        prompts.asked.clear();
        const QStringList all = QString::fromUtf8(steps).split(u',');
        std::ranges::for_each(all.first(all.size() - 1), [&](const QString &step) { edit(step); });
        EXPECT_EQ(told(), u"");
        prompts.reply(Prompts::Answer::Yes);
        edit(all.last());
        EXPECT_THAT(told().toStdString(), testing::HasSubstr("Usarían OTRA en Lugar de "));
    }
}

} // namespace
