#include "ahc08/assembler.h"
#include "build/assembler/assembler_run.h"
#include "build/templates/alias_builder.h"
#include "dialogs/operands/menu_chooser.h"
#include "dialogs/operands/operand_menu.h"
#include "dialogs/operands/traceable_names.h"
#include "libraries/chip_program.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/asignacion61.h"
#include "model/program/device_forms.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "names/flags.h"
#include "platform/codepage.h"
#include "workbench/build_failure.h"

#include <gtest/gtest.h>

// What the menus offer, held against the delivered libraries.

namespace {

/// Names of every sort that the user can declare.
void declareAllSorts(ChipProgram &program) {
    using enum SymbolArea;
    const std::pair<SymbolArea, Symbol> symbols[] = {
        {Variables, {u"1: BANDERAS"_s}},   {Variables, {u"4: TOTAL"_s}},
        {Vectors, {u"COLA"_s, u"8"_s}},    {Flash, {u"TEXTO"_s, u"4:ABCD"_s}},
        {Flash, {u"RTC"_s, u"(00A0):"_s}}, {Constants, {u"TOPE"_s, u"25"_s}},
        {Routines, {u"PARAR"_s}},          {Modules, {u"ANN:MEDIA"_s}}};
    for (const auto &[area, symbol] : symbols)
        ASSERT_TRUE(Buscareemplazo(program.sistema, area, symbol));
    ASSERT_TRUE(storeFlags(program.sistema, u"BANDERAS"_s, {u"LISTO"_s}));
    program.set({{{0, row::romTables + 8}, u"SENO"_s},
                 {{1, row::romTables + 8}, u"7"_s},
                 {{0, row::inputLevels}, u"MARCHA"_s},
                 {{0, row::inputRises}, u"SUBE"_s},
                 {{1, row::inputFalls}, u"BAJA"_s},
                 {{8, row::outputs}, u"LUZ"_s},
                 {{group::inputPorts, row::normalGroup}, u"A"_s},
                 {{group::outputPorts, row::normalGroup}, u"B"_s},
                 {{group::sequences, row::fastGroup}, u"MOTOR_SEC_1"_s}});
    program.sistema.Interface(0, 0, u"PARADO_SEC_1"_s);
}

void useAllPeripherals(ChipProgram &program) {
    program.set({{{group::serialPort, row::fastGroup}, u"1"_s},
                 {{group::converter, row::normalGroup}, u"1"_s},
                 {{group::flash, row::normalGroup}, u"1"_s},
                 {{group::display, row::normalGroup}, u"1"_s},
                 {cell::allCommunication, u"S"_s},
                 {cell::lowVoltageFlag, u"CAIDA"_s},
                 {cell::displayTextsUsed, u"1"_s},
                 {cell::firstDisplayFormat, u"T (###)"_s},
                 {{timer::timeBase, row::timers}, u"16"_s},
                 {{timer::frequency, row::timers + 1}, u"100"_s},
                 {{20, row::timers + 1}, u"1"_s},
                 {{7, row::interruptVectors}, u"PARAR"_s}});
}

/// Picks a name in every menu, each time one further.
class RoamingUser : public ScriptedPrompts {
public:
    bool hasPicked = false;

private:
    const Item *chooseItem(const QList<Item> &items) override {
        QList<const Item *> names;
        for (const Item &item : items) {
            if (item.text == u"-")
                break;
            if (!item.items.isEmpty())
                names += &item.items[m_turn % item.items.size()];
            else if (item.shown && !item.text.endsWith(u"..."))
                names += &item;
        }
        hasPicked = !names.isEmpty();
        return hasPicked ? names[m_turn++ % names.size()] : nullptr;
    }

    int m_turn = 0;
};

/// The operands of a block that have a menu, each with the cursor on it.
template<class Action>
void clickAllOperands(Workbench &workbench, Prompts &user, int row, const Action &action) {
    constexpr int inputColumn = 4, outputColumn = 16;
    Programa61 &programa = workbench.open.programa;
    MenuChooser chooser(workbench);
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString type = programa.Main(Programa61::OperandType + operand, row);
        const QString value = programa.Main(Programa61::OperandValue + operand, row);
        if (type.size() != 3 || u"APN"_s.contains(type[1]) || type[2] == u'T'
            || value == u"[STACK]")
            continue;
        workbench.cursor = {.Puntero = row,
                            .Posicion = u"SQ"_s.contains(type[2]) ? outputColumn : inputColumn,
                            .Tipovariable = value + type,
                            .Indicevar = operand};
        Asigna(programa, workbench.open.sistema, workbench.cursor, chooser, user);
        action(type);
    }
}

void chooseAllOperands(Workbench &workbench, RoamingUser &user, int row) {
    user.hasPicked = false;
    clickAllOperands(workbench, user, row, [&user](const QString &type) {
        EXPECT_TRUE(std::exchange(user.hasPicked, false)) << type;
    });
}

/// Only reads the menus.
class LookingUser : public ScriptedPrompts {
public:
    QString seen;

private:
    const Item *chooseItem(const QList<Item> &items) override {
        for (const Item &item : items) {
            seen += item.text + u'|';
            chooseItem(item.items);
        }
        return nullptr;
    }
};

} // namespace

TEST(OfferedNames, AreAllKnownToTheBuild) {
    ChipProgram program;
    declareAllSorts(program);
    useAllPeripherals(program);
    Workbench &workbench = program.bench.workbench;
    Armanombres(workbench.build);

    using enum Clavemenu;
    for (const Clavemenu key : {VAR, VEC, FLS, TAB, RTO, PRT, REG, IFZ, VIS, VAL, CTE,
                                RUT, FUN, NIV, ASC, DSC, SAL, BOL, BTI, RTB, FEM, EST}) {
        int names = 0;
        nameItems(workbench, {}, {{key}}, [&](const PickedName &name) {
            ++names;
            EXPECT_NE(Aliastoreal(workbench.prepared.aliases, name.text).text, name.text);
            return nullptr;
        });
        EXPECT_GT(names, 0) << int(key);
    }
}

/// Each operand of each device gets a name of its menu.
TEST(OfferedNames, BuildOrAreRefusedInWordsAtTheirBlock) {
    ChipProgram program;
    declareAllSorts(program);
    RoamingUser user;
    Workbench drawing(program.bench.folder.path(), program.bench.settings, user);
    Cargarreglo(drawing.componentes, program.bench.workbench.libraries, program.sistema);
    drawing.open.sistema = program.sistema;
    drawing.open.sistema.set(cell::firstDisplayFormat, u"T (###)"_s);
    Programa61 &programa = drawing.open.programa;

    constexpr int firstDevice = 32, devices = 144, row = 1;
    int built = 0;
    for (int device = firstDevice; device < firstDevice + devices; ++device) {
        programa.Borra();
        programa.Tarea = segment::normalTasks;
        if (!Pega(programa, drawing.open.sistema, drawing.componentes, device, row, level::first)
                 .changed)
            continue; // It only goes on from another block.
        SCOPED_TRACE(device);
        chooseAllOperands(drawing, user, row);

        program.programa = programa;
        if (program.build().startsWith(u"ERROR: ")) {
            EXPECT_EQ(program.compiler.result().failedRow, row) << program.compiler.result().text;
            continue;
        }
        const QString code = program.compiler.code();
        const std::string source = toCodePage(code).toStdString();
        const ahc08::Program image = ahc08::assemble(source);
        built += image.problems.empty();
        for (const ahc08::Problem &problem : image.problems)
            EXPECT_EQ(failureAt({int(problem.line) + 1, {}, {}}, code, programa, {}).where, row)
                << problem.text;
    }
    EXPECT_GT(built, devices / 3);
}

/// The enabler stands before the operands, which must not change what they are offered.
TEST(OfferedNames, AreTheSameBehindAnEnabler) {
    ChipProgram program;
    declareAllSorts(program);
    useAllPeripherals(program);
    LookingUser user;
    Workbench drawing(program.bench.folder.path(), program.bench.settings, user);
    Cargarreglo(drawing.componentes, program.bench.workbench.libraries, program.sistema);
    drawing.open.sistema = program.sistema;
    Programa61 &programa = drawing.open.programa;

    const auto menusOf = [&](int device) {
        programa.Borra();
        programa.Tarea = segment::normalTasks;
        Pega(programa, drawing.open.sistema, drawing.componentes, device, 1, level::first);
        QStringList menus;
        clickAllOperands(drawing, user, 1, [&](const QString &type) {
            const QString menu = std::exchange(user.seen, {});
            if (!type.endsWith(u'H'))
                menus += menu;
        });
        return menus;
    };
    constexpr int firstDevice = 32, devices = 144;
    int compared = 0;
    for (int device = firstDevice; device < firstDevice + devices; ++device) {
        if (enablerOf(drawing.componentes, device) != Enabler::Off)
            continue;
        const QStringList menus = menusOf(device);
        switchEnabler(drawing.componentes, device);
        EXPECT_EQ(menusOf(device), menus) << device;
        ++compared;
    }
    EXPECT_GT(compared, devices / 2);
}

TEST(TraceableNames, AreFoundByACompileOrTheUserIsToldWhyNot) {
    ChipProgram program;
    Workbench &workbench = program.bench.workbench;
    ScriptedPrompts &user = program.bench.prompts;
    workbench.servicios.path = program.bench.folder.filePath(u"Motor.Zvd"_s);
    TestBlock block = increment(program.variable(u"CUENTA"_s));
    block.operands[1] = u"KE (PASO)"_s;
    program.add(segment::normalTasks, {block, block});

    user.reply(Prompts::Answer::Ok);
    ASSERT_FALSE(Listatrazables(workbench));
    EXPECT_TRUE(user.asked.last().contains(u"CONSTANTE NO EXISTENTE")) << user.asked.last();

    ASSERT_TRUE(Buscareemplazo(program.sistema, SymbolArea::Constants, {u"PASO"_s, u"1"_s}));
    EXPECT_TRUE(Listatrazables(workbench).value_or(QStringList()).contains(u"CUENTA"));

    workbench.prepared.trace = {.text = u"X"_s};
    user.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Listatrazables(workbench));
    EXPECT_EQ(user.asked.last(), u"No hay Variables Trazables en esta Aplicación");
}
