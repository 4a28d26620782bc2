#include "dialogs/operands/module_menu.h"
#include "dialogs/operands/task_menu.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "tasks/fast_tasks.h"
#include "tasks/tareabarrido.h"

namespace {

struct TaskMenus : testing::Test, TestWorkbench {
    TaskMenus() {
        sistema.set(cell::scanFrequency, u"1000"_s);
        sistema.set(cell::sampler, u"1 SOBREFLUJO TIM"_s);
        sistema.set(cell::busFrequency, u"8000000"_s);
        sistema.set(cell::resetVector, u"__MAIN__"_s);
        sistema.Interfaz(timer::frequency, row::timers, u"SYS"_s);
        for (const int timerChannels : {12, 13})
            sistema.Parametros(timerChannels, u"2"_s);
        for (int vector = 1; vector <= 17; ++vector)
            releaseInterrupt(sistema, vector);
    }

    /// Picks an item of the tree's menu. Answers whether the program has to be built again.
    bool pick(const QStringList &way, const QList<ScriptedPrompts::Reply> &replies) {
        marks = {};
        prompts.reply(way);
        for (const ScriptedPrompts::Reply &reply : replies)
            prompts.reply(reply);
        editTaskGroups(workbench);
        return marks == Marks{true, true, true};
    }

    Sistema61 &sistema = workbench.open.sistema;
    Marks &marks = workbench.open.programa.marks;
};

} // namespace

TEST_F(TaskMenus, ADialogIsOfferedTheGroupsThatExistAndNoFastTasks) {
    setGroupFrequency(sistema, normalGroup, u"100"_s);
    prompts.reply(QStringList{u"Grupo de 100 Hertz (Normal)"_s});
    EXPECT_EQ(chooseScanGroup(workbench), normalGroup);
    EXPECT_EQ(marks, Marks());

    QStringList shown;
    for (const Prompts::Item &item : prompts.menus.last())
        if (item.shown)
            shown += item.text;
    EXPECT_EQ(shown.join(u'|'),
              u"Recurso Desactivado|Grupo de 1000 Hertz (Rápido)|Grupo de 100 Hertz (Normal)|-|"
              u"Cambiar Frecuencia Rápida ...|Agregar Tarea Rápida ...|Muestreo: SOBREFLUJO TIM1|-|"
              u"Cambiar Frecuencia Normal ...|Agregar Tarea Normal ...|Renombrar Tarea Normal|-|"
              u"Cambiar Frecuencia Lenta ..."_s);
}

TEST_F(TaskMenus, FrequenciesMarkTheProgramWhenTheyChange) {
    for (const QString &mistaken : {u"cero"_s, u"2.000"_s, u"2 kHz"_s})
        EXPECT_FALSE(pick({u"Cambiar Frecuencia Rápida ..."_s}, {mistaken, Prompts::Answer::Ok}));
    EXPECT_TRUE(pick({u"Cambiar Frecuencia Rápida ..."_s}, {u"500 Hertz"_s}));
    EXPECT_TRUE(pick({u"Cambiar Frecuencia Normal ..."_s}, {QStringList{u"25 Hertz"_s}}));
    EXPECT_EQ(sistema.Interfaz(group::frequency, row::normalGroup), u"25"_s);
    EXPECT_EQ(sistema.Interfaz(group::divider, row::normalGroup), u"20"_s);
    EXPECT_TRUE(pick({u"Cambiar Frecuencia Normal ..."_s}, {QStringList{u"Grupo Ausente"_s}}));
    EXPECT_EQ(runningGroups(sistema), QList{fastGroup});
}

TEST_F(TaskMenus, AFrequencyThatWouldStopAGroupIsRefused) {
    for (const int row : {row::fastGroup, row::normalGroup, row::slowGroup})
        for (int service = group::tracing; service <= group::flash; ++service)
            sistema.Interfaz(service, row, {});
    sistema.Interfaz(group::timing, row::fastGroup, u"1"_s);
    setGroupFrequency(sistema, normalGroup, u"100"_s);
    setGroupFrequency(sistema, slowGroup, u"10"_s);
    const QStringList fast{u"500 Hertz"_s}, none{u"Grupo Ausente"_s};
    EXPECT_FALSE(pick({u"Cambiar Frecuencia Normal ..."_s}, {fast, Prompts::Answer::Ok}));
    EXPECT_TRUE(prompts.asked.last().startsWith(u"Quedaría Desactivado: Grupo Normal de 500 Hertz"))
        << prompts.asked.last().toStdString();
    EXPECT_EQ(runningGroups(sistema), QList({fastGroup, normalGroup, slowGroup}));

    EXPECT_TRUE(pick({u"Cambiar Frecuencia Normal ..."_s}, {none, Prompts::Answer::Ok}));
    EXPECT_TRUE(prompts.asked.last().startsWith(u"Queda Desactivado: Grupo Lento de 10 Hertz"));
}

TEST_F(TaskMenus, FastGroupTasksAreAddedBeforeOrAfterAndRenamedWhereTheyStand) {
    pick({u"Agregar Tarea Rápida ..."_s}, {u"antes"_s});
    pick({u"Agregar Tarea Rápida ..."_s}, {Typed{.text = u"despues"_s, .option = 1}});
    pick({u"Renombrar Tarea Rápida"_s, u"DESPUES"_s}, {u"al final"_s});
    EXPECT_EQ(sistema[cell::firstFastTask], u"ANTES"_s);
    EXPECT_EQ(sistema[cell::firstLateFastTask], u"AL FINAL"_s);
    EXPECT_EQ(sistema[cell::fastTasksUsed], u"2"_s);
}

TEST_F(TaskMenus, TheSamplerAsksWhatItWorksWith) {
    sistema.set(cell::portSuffixes, u"A"_s);
    sistema.set(cell::portBits, u"0_A0,1_A1"_s);
    sistema.set(moduleName(0), u"ANN:ESPERA"_s);
    const struct {
        QString item;
        ScriptedPrompts::Reply reply;
        QString stored;
    } cases[] = {
        {u"COMPARA TIM2 ..."_s, u"1"_s, u"3 COMPARA TIM2=>1=>1"_s},
        {u"RETARDO BUS ..."_s, u"200001"_s, u"3 COMPARA TIM2=>1=>1"_s}, // it stays
        {u"RETARDO BUS ..."_s, u" 100"_s, u"9 RETARDO BUS=>100"_s},
        {u"ASCENDENTE ..."_s, QStringList{u"PORT_IRQ"_s}, u"6 ASCENDENTE=>IRQ"_s},
        {u"SUBRUTINA  ..."_s, QStringList{u"ESPERA:ANN"_s}, u"10 SUBRUTINA =>ESPERA"_s},
    };
    QString caption = u"Muestreo: SOBREFLUJO TIM1"_s;
    for (const auto &c : cases) {
        const QString before = sistema[cell::sampler];
        EXPECT_EQ(pick({caption, c.item}, {c.reply}), c.stored != before);
        EXPECT_EQ(sistema[cell::sampler], c.stored);
        caption = u"Muestreo: "_s + c.stored.mid(2);
    }

    prompts.reply(QStringList{caption, u"SOBREFLUJO TIM ..."_s}).cancel();
    editTaskGroups(workbench);
    EXPECT_EQ(sistema[cell::sampler], u"10 SUBRUTINA =>ESPERA"_s);
}

TEST_F(TaskMenus, AFastTaskIsDeclaredRenamedAndSwitchedOff) {
    const QString menu = u"Declarar Tareas Veloces"_s;
    const Typed withNewRoutine{.text = u"2000"_s, .listed = u"<AGREGAR RUTINA DE LA TAREA>"_s};
    pick({menu, u"Sobreflujo Timer 1  [Libre] ..."_s},
         {withNewRoutine, u"paso"_s, Prompts::Answer::Ok});
    EXPECT_TRUE(prompts.asked.last().startsWith(u"Debe Modificar el Muestreador"));

    for (const QString &mistaken : {u"2.000"_s, u"2 kHz"_s}) {
        Typed other = withNewRoutine;
        other.text = mistaken;
        pick({menu, u"Sobreflujo Timer 2  [Libre] ..."_s}, {other, u"paso"_s, Prompts::Answer::Ok});
        EXPECT_EQ(prompts.asked.last(), u"La Frecuencia Seleccionada NO se Puede Asignar");
    }

    pick({menu, u"Sobreflujo Timer 2  [Libre] ..."_s}, {withNewRoutine, u"paso"_s});
    pick({menu, u"Sobreflujo Timer 2  [PASO] ..."_s},
         {Typed{.text = u"2000"_s, .listed = u"<RENOMBRAR RUTINA DE LA TAREA>"_s}, u"motor"_s});
    EXPECT_EQ(fastTaskIn(sistema, 4)->modulo, 4000);
    EXPECT_EQ(sistema[routineName(0)], u"MOTOR"_s);

    pick({menu, u"Sobreflujo Timer 2  [MOTOR] ..."_s},
         {Typed{.text = u"2000"_s, .listed = u"<DESACTIVAR LA TAREA VELOZ>"_s}});
    EXPECT_FALSE(fastTaskIn(sistema, 4));
    EXPECT_EQ(serviceRoutineOf(sistema, 9), QString());
}

TEST_F(TaskMenus, RoutinesModulesAndEventsGetNamesThatAreNotTaken) {
    const auto add = [this](const QString &item, const QList<ScriptedPrompts::Reply> &replies) {
        prompts.reply(QStringList{item});
        for (const ScriptedPrompts::Reply &reply : replies)
            prompts.reply(reply);
        prompts.menu(moduleMenu(workbench).items);
    };
    add(u"Agregar Rutina ..."_s, {u"uno"_s});
    add(u"Agregar Funcional ..."_s, {u"Uno"_s, Prompts::Answer::Ok});
    add(u"Agregar Rutina ..."_s, {Typed{.text = u"dos"_s, .option = 1}});
    // Without a routine there is nothing to rename, so a new one is asked for.
    const Typed renaming{.text = u"02 []"_s, .listed = u"<RENOMBRAR RUTINA SERVICIO>"_s};
    add(u"Declarar Evento ..."_s, {renaming, u"tres"_s});
    EXPECT_EQ(prompts.asked.last(), u"Digite el Nombre de la Rutina de Servicio"_s);
    add(u"Declarar Evento ..."_s, {renaming, u"uno"_s, Prompts::Answer::Ok});

    EXPECT_EQ(sistema[routineName(0)], u"UNO"_s);
    EXPECT_EQ(sistema[routineName(1)], u"TRES"_s);
    EXPECT_EQ(sistema[moduleName(0)], u"NNN:DOS"_s);
    EXPECT_EQ(sistema[moduleName(1)], QString());
    EXPECT_EQ(serviceRoutineOf(sistema, 2), u"TRES"_s);
}
