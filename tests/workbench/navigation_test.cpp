#include "documents/document.h"
#include "project/documentation.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/project_tree.h"
#include "support/test_workbench.h"
#include "tasks/sequences.h"
#include "tree/explorer_state.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/jumps.h"
#include "workbench/navigation.h"

#include <gmock/gmock.h>

namespace {

class NavigationTest : public testing::Test, protected TestWorkbench {
protected:
    using Kind = Place::Kind;

    /// Plays the main window.
    NavigationTest() {
        startScanning(sistema);
        workbench.prepared.presentDevices = {u"NUMERICO"_s, u"TRAMAS_NRZ"_s};
        Armaarbol(workbench);
        QObject::connect(&servicios, &Servicios61::placeChosen, [this](const Place &place) {
            opened.append(place);
            arriveAt(workbench, place.key);
        });
        QObject::connect(&servicios, &Servicios61::placeLeft,
                         [this](Kind kind) { closed.append(kind); });
    }

    /// Keys of what was opened since the last question.
    QString visited() {
        QStringList keys;
        for (const Place &place : std::exchange(opened, {}))
            keys.append(place.key);
        return keys.join(u' ');
    }

    /// Puts the cursor on an operand of a new block of the first normal task.
    void pointAt(const QString &instruction, const QString &operand, const QString &first = {}) {
        Seleccionamenu(workbench, u"U1"_s);
        workbench.cursor.Puntero = addBlock(programa, segment::normalTasks,
                                            {.instruction = instruction, .values = {first}});
        workbench.cursor.Tipovariable = operand;
        opened.clear();
    }

    Sistema61 &sistema = workbench.open.sistema;
    Programa61 &programa = workbench.open.programa;
    Servicios61 &servicios = workbench.servicios;
    ExplorerState &explorer = *workbench.explorer;
    QList<Place> opened;
    QList<Kind> closed;
};

TEST_F(NavigationTest, NotesFollowTheSheetThatIsRenamed) {
    RichText &documentation = workbench.open.documentacion;
    documentation = defaultDocumentation();
    nameSequence(sistema, 0, u"PUERTA"_s, {u"ABIERTA"_s, u"CERRADA"_s});
    Armaarbol(workbench);
    storeSection(documentation, sectionTitle(u"ABIERTA"_s), RichText(u"Entra aire"_s));
    storeSection(documentation, sectionTitle(u"NIVEL"_s), RichText(u"El del tanque"_s));
    arriveAt(workbench, u"SA1"_s);
    const auto open = documentOfType(workbench, documentType::comments);

    const auto notesOn = [&](const QString &sheet) {
        return Extraecomentarios(documentation, sectionTitle(sheet)).text().trimmed();
    };
    renameState(programa, sistema, u"ABIERTA"_s, u"LIBRE"_s);
    sistema.Interfaz(0, row::slowTasks, u"ALTURA"_s);
    Armaarbol(workbench);
    EXPECT_EQ(notesOn(u"LIBRE"_s), u"Entra aire");
    EXPECT_EQ(notesOn(u"ALTURA"_s), u"El del tanque");
    EXPECT_EQ(open->Cargatexto().text().trimmed(), u"Entra aire") << "the window that shows them";

    // One that moves keeps its name, and so its notes.
    sistema.Interface(1, 0, u"LIBRE"_s);
    sistema.Interface(0, 0, u"NUEVA"_s);
    Armaarbol(workbench);
    EXPECT_EQ(notesOn(u"LIBRE"_s), u"Entra aire");
}

TEST_F(NavigationTest, OpensTheWindowOfEachKindOfKey) {
    const std::pair<QString, Place> cases[] = {
        {u"Z"_s, {Kind::Sheet, u"T1"_s, u"034=Nivel"_s}},
        {u"MB"_s, {Kind::Record, u"M2"_s, u"Modelo_Funcional"_s}},
        {u"E"_s, {Kind::Page, u"E1"_s, u"Numérico"_s}},
        {u"G4"_s, {Kind::Page, u"G4"_s, u"Información"_s}},
        {u"K3"_s, {Kind::Document, u"K3"_s, u"RTOS_E/S_Normales"_s}},
        {u"Y2"_s, {Kind::Document, u"Y2"_s, u"Rutinas_ASM"_s}},
        {u"PA"_s, {Kind::Plot, u"P1"_s, u"Terminal_NRZ"_s}},
        {u"PB"_s, {Kind::Plot, u"P3"_s, u"Graficador_Serial"_s}},
    };
    for (const auto &[key, place] : cases) {
        Seleccionamenu(workbench, key);
        EXPECT_EQ(std::exchange(opened, {}), QList{place}) << key;
    }
}

TEST_F(NavigationTest, OpensNothingWhereThereIsNothing) {
    Seleccionamenu(workbench, u"U"_s);
    EXPECT_EQ(explorer.marked, u"U1");
    opened.clear();
    for (const QString &key : {u"D"_s, u"U2"_s, QString()})
        Seleccionamenu(workbench, key);
    EXPECT_EQ(explorer.marked, u"");

    servicios.assemblyMode = true;
    Seleccionamenu(workbench, u"U1"_s);
    servicios.assemblyMode = false;
    sistema = {};
    Seleccionamenu(workbench, u"C2"_s);
    EXPECT_EQ(visited(), u"");
}

TEST_F(NavigationTest, EachTabReturnsToItsLastPlace) {
    for (const Tab tab :
         {Tab::Desarrollo, Tab::Configura, Tab::Documenta, Tab::Depura, Tab::Depura, Tab::Programa})
        selectTab(workbench, tab);
    EXPECT_EQ(visited(), u"M4 C2 Y4 G4 T1");
    EXPECT_EQ(closed,
              QList({Kind::Record, Kind::Page, Kind::Document, Kind::StateDiagram, Kind::Page}));

    Seleccionamenu(workbench, u"E"_s);
    Seleccionamenu(workbench, u"P1"_s);
    selectTabOf(workbench, u"P1"_s);
    EXPECT_EQ(explorer.Tabselec, Tab::Programa);
    selectTab(workbench, Tab::Depura);
    selectTabOf(workbench, u"B1"_s);
    EXPECT_EQ(visited(), u"E1 P1 G2 E1");
}

TEST_F(NavigationTest, ASheetBringsItsTabAndOpensAlone) {
    selectTab(workbench, Tab::Configura);
    Seleccionamenu(workbench, u"V1"_s);
    EXPECT_EQ(visited(), u"C2 V1");
    EXPECT_EQ(explorer.Tabselec, Tab::Programa);
    EXPECT_EQ(closed, QList{Kind::Page});
}

TEST_F(NavigationTest, AnotherProgramBeginsAtItsFirstSheetWithoutHistory) {
    pointAt(u"LLBMNNNN_"_s, u"NADA1ME"_s);
    Saltaventana(workbench, Jump::Find);
    Seleccionamenu(workbench, u"B2"_s);
    installLibraries();
    prompts.reply(u"ZVP32SYS.Zvl"_s);
    Nuevaaplicacion(workbench, u"U"_s);
    selectTab(workbench, Tab::Configura);
    EXPECT_EQ(visited(), u"B2 U1 C2");
    EXPECT_FALSE(canGoBack(workbench));
}

TEST_F(NavigationTest, TheTreeFollowsTheConfiguration) {
    nameRoutines(sistema, {u"TECLA"_s});
    for (const auto &[service, key] :
         {std::pair(u"TECLA"_s, u"L1"_s), {u"__NO_SERVICE__"_s, u"R1"_s}}) {
        sistema.Interfaz(2, row::interruptVectors, service);
        edited(workbench, Edit::Configuration);
        EXPECT_EQ(explorer.tree.keyOfSegment(segment::routines), key);
    }
    EXPECT_FALSE(explorer.tree.Consultanodo(u"L"_s).exists());

    sistema.set({group::frequency, row::normalGroup},
                u"500"_s); // too fast, and the slow one needs it
    prompts.reply(Prompts::Answer::Ok);
    Seleccionamenu(workbench, u"Z"_s);
    EXPECT_THAT(prompts.asked.last().toStdString(),
                testing::HasSubstr("Grupo Normal de 500 Hertz, Grupo Lento de 10 Hertz"));
    EXPECT_EQ(visited(), u"V1");
    EXPECT_FALSE(explorer.tree.Consultanodo(u"U"_s).exists());
}

TEST_F(NavigationTest, ListsTheSheetsVisited) {
    Controlventanas(workbench); // nothing to ask
    for (const QString &key : {u"T1"_s, u"V1"_s, u"C2"_s, u"W1"_s, u"T1"_s})
        Seleccionamenu(workbench, key);
    EXPECT_EQ(explorer.Listamenus.paths(),
              QStringList({uR"(\Grupo_de_10_hertz_(lento)\034=Nivel)"_s,
                           uR"(\Grupo_de_inicializacion\000=Inicializa)"_s,
                           uR"(\Grupo_de_1000_hertz_(rapido)\Pretareas_entra\001=Lectura)"_s}));
    opened.clear();
    prompts.reply(2);
    Controlventanas(workbench);
    EXPECT_EQ(visited(), u"V1");

    sistema.set({group::frequency, row::slowGroup}, {});
    edited(workbench, Edit::Configuration);
    prompts.reply(1); // the slow task, which is gone
    Controlventanas(workbench);
    EXPECT_EQ(visited(), u"");
    EXPECT_EQ(explorer.Listamenus.paths().size(), 2);
}

TEST_F(NavigationTest, JumpsToWhatAnOperandNames) {
    nameEverySegment(sistema);
    sistema.Interfaz(2, row::interruptVectors, u"RUTINA_4"_s);
    programa.Rutinas = u"RUTEXTERNA:\r\n\t\tRTS"_s;
    programa.Devices = u"[[ESPERA]]\r\n"_s;
    Armaarbol(workbench);
    QString selected;
    QObject::connect(&servicios, &Servicios61::showText,
                     [&](const QString &text) { selected = text; });
    const struct {
        QString instruction, operand, key, text = {};
    } cases[] = {
        {u"LLBMNNNN_"_s, u"RUTINA_11ME"_s, u"R2"_s},
        {u"LLBMNNNN_"_s, u"RUTINA_41ME"_s, u"L1"_s}, // it serves an interrupt
        {u"LLBMNNNN_"_s, u"MODULO_321ME"_s, u"Q33"_s},
        {u"LLBXNNNN_"_s, u"RUTEXTERNA1XE"_s, u"Y2"_s, u"RUTEXTERNA:"_s},
        {u"EDXNNNNN_"_s, u"[[ESPERA]]0XE"_s, u"Y3"_s, u"[[ESPERA]]"_s},
        {u"CEBMNNNN_"_s, u"PASO_2_51ME"_s, u"SC6"_s},
        {u"SEMANNNN_"_s, u"SEL ESTADO1AQ"_s, u"SB1"_s},
        {u"CEBMNNNN_"_s, u"RUTINA_11ME"_s, {}},
        {u"LLBMNNNN_"_s, u"NADA1ME"_s, {}},
        {u"MOFFNNNN_"_s, u"RUTINA_10FE"_s, {}},
        {u"MOFFNNNN_"_s, {}, {}},
    };
    for (const auto &[instruction, operand, key, text] : cases) {
        SCOPED_TRACE(operand.toStdString());
        pointAt(instruction, operand, u"[SECUENCIA_1]"_s);
        EXPECT_EQ(Saltaventana(workbench, Jump::Find), !key.isEmpty());
        EXPECT_EQ(Saltaventana(workbench, Jump::Go), !key.isEmpty());
        EXPECT_FALSE(Saltaventana(workbench, Jump::Go));
        EXPECT_EQ(visited(), key);
        EXPECT_EQ(std::exchange(selected, {}), text);
    }
}

TEST_F(NavigationTest, GoesBackThroughEightPlaces) {
    nameEverySegment(sistema);
    Armaarbol(workbench);
    const int first = addBlock(programa, segment::slowTasks, {});
    Saltaventana(workbench, Jump::Find); // no window, no place
    EXPECT_FALSE(canGoBack(workbench));
    for (const QString &key : u"U1 T1 V17 V17 Q33 SH32 W3 R30 V2 U32"_s.split(u' ')) {
        Seleccionamenu(workbench, key);
        Saltaventana(workbench, Jump::Find);
    }
    opened.clear();
    for (int step = 0; step < 9; ++step)
        goBack(workbench);
    EXPECT_EQ(visited(), u"U32 V2 R30 W3 SH32 Q33 V17 T1");
    EXPECT_EQ(workbench.cursor.Puntero, first);
    EXPECT_EQ(servicios.Mensaje(), u"NO HAY ORIGEN PARA REGRESAR");
}

TEST_F(NavigationTest, OnlyAStateHasADiagram) {
    nameSequence(sistema, 0, u"MOTOR"_s, {u"PARO"_s});
    Arbolpresente(workbench, u"U1"_s);
    Dibujaestados(workbench);
    Seleccionamenu(workbench, u"S"_s);
    Dibujaestados(workbench);
    EXPECT_EQ(opened.last().kind, Kind::StateDiagram);
    EXPECT_EQ(visited(), u"U1 SA1 SA1");
}

TEST_F(NavigationTest, ABlockAsksForItsResourceUntilThatIsSetUp) {
    QString dialog;
    QObject::connect(&servicios, &Servicios61::openDialog,
                     [&](const QString &code) { dialog = code; });
    const struct {
        QString instruction, dialog;
        Cell thenSet;
    } steps[] = {
        {u"NLBWTWBN_"_s, u"TIEMPOREAL"_s, {3, 43}},
        {u"NDBKTFBN_"_s, {}, {}},
        {u"VSFONNNN_"_s, u"DISPLAY"_s, {9, 42}},
        {u"VSFONNNN_"_s, u"FORMATOS"_s, {0, 65}},
        {u"VSBONNNN_"_s, {}, {}},
        {{}, {}, {}},
        {u"WRFKMNNN_"_s, u"ALMACENA"_s, {11, 41}},
        {u"CLKMNNNN_"_s, {}, {}},
        {u"RDMKKWNN_"_s, u"BUSIICSOFT"_s, {4, 62}},
        {u"RDMKKWNN_"_s, u"BUSIICSOFT"_s, {5, 61}},
        {u"WRWKKMNN_"_s, u"BUSIICSOFT"_s, {5, 62}},
    };
    for (const auto &step : steps) {
        pointAt(step.instruction, {});
        EXPECT_EQ(Autoasistentes(workbench), !step.dialog.isEmpty()) << step.instruction;
        EXPECT_EQ(std::exchange(dialog, {}), step.dialog);
        sistema.set(step.thenSet, u"1"_s);
    }

    prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Autoasistentes(workbench));
    EXPECT_TRUE(prompts.asked.value(0).startsWith(u"Debe Invocar La Rutina \"I2CDEVICE\""));
    addBlock(programa, segment::slowTasks,
             {.instruction = u"LLBMNNNN_"_s, .values = {{}, u"I2CDEVICE"_s}});
    EXPECT_FALSE(Autoasistentes(workbench));
}

TEST_F(NavigationTest, ABlockWithItsEnablerAsksForItsResourceToo) {
    workbench.cursor.Puntero = addBlock(programa, segment::normalTasks,
                                        {.instruction = u"WRBFKMNN_"_s, .types = {u"0BH"_s}});
    programa.Main(Programa61::PropertyClass, workbench.cursor.Puntero, u"HO___"_s);
    EXPECT_TRUE(Autoasistentes(workbench));
}

} // namespace
