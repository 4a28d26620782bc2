#include "model/program/programa61.h"
#include "support/printers.h"
#include "support/project_tree.h"
#include "tree/tree_builder.h"

#include <gmock/gmock.h>

namespace {

class TreeBuilderTest : public testing::Test {
protected:
    TreeBuilderTest() { startScanning(sistema); }

    /// What stands below a node, in order: "V1 001=Lectura", and of a group "VA>V1 PRETAREAS".
    QStringList below(const QString &parent) const {
        const Nodosarbol tree = buildTree(sources);
        QStringList lines, parents{parent};
        for (const Nodoarbol &node : tree.nodes())
            if (parents.contains(node.Relativo)) {
                parents.append(node.Llave);
                lines.append(node.Llave + (node.target.isEmpty() ? u""_s : u'>' + node.target)
                             + u' ' + node.caption);
            }
        return lines;
    }
    QString keysOf(Tab tab) const {
        const Nodosarbol tree = buildTree(sources);
        QStringList keys;
        for (const Nodoarbol &node : tree.nodes())
            if (node.tab == tab)
                keys.append(node.Llave);
        return keys.join(u' ');
    }
    bool has(const QString &key) const { return buildTree(sources).Consultanodo(key).exists(); }
    QString leadsTo(const QString &key) const { return buildTree(sources).destination(key).Llave; }

    Sistema61 sistema;
    Programa61 programa;
    QSet<QString> devices;
    TreeSources sources{sistema, programa, devices};
};

TEST_F(TreeBuilderTest, HasThePlacesOfEveryProgram) {
    EXPECT_EQ(keysOf(Tab::Desarrollo), u"MA M4 MB M1 M2 MC M3");
    EXPECT_EQ(keysOf(Tab::Configura), u"X1 X B B1 B2 E C C2 D F");
    EXPECT_EQ(keysOf(Tab::Programa), u"W W2 K1 W3 W1 V K2 VA V1 U K3 U1 T K4 T1");
    EXPECT_EQ(keysOf(Tab::Documenta), u"YA Y1 Y2 Y3 YB Y4 Y5 Y6");
    EXPECT_EQ(keysOf(Tab::Depura), u"G4 PA P1 PB P3");
    EXPECT_EQ(leadsTo(u"E"_s), u"") << "its first page is missing";
    EXPECT_EQ(leadsTo(u"C2"_s), u"C2");
}

TEST_F(TreeBuilderTest, APageNeedsItsDeviceAndItsCell) {
    const struct {
        const char *page, *device;
        Cell cell;
        const char *shows, *hides;
    } cases[] = {
        {"E5", "ANALOGO", {5, 43}, "1", "0"},       {"E2", "DISPLAY", {9, 42}, "2", "0"},
        {"E3", "TECLADO", {10, 41}, "1", "2"},      {"E4", "SERIAL_SCI", {7, 42}, "3", ""},
        {"E7", "SERIAL_SPI", {35, 53}, "C,S", "I"}, {"E11", "SERIAL_I2C", {35, 53}, "I", "C,S"},
        {"E12", "SERIAL_SC2", {35, 53}, "C", "S"},  {"C4", "TAREAS", {0, 42}, "100", ""},
        {"D5", "CONSTANTES", {31, 33}, "K", ""},    {"D3", "BOOLEANOS", {0, 27}, "B", ""},
        {"D4", "VECTORES", {0, 83}, "V", ""},       {"D4", "VECTORES", {0, 23}, "1: V", ""},
        {"F1", "DE 8 BITS", {0, 16}, "T", ""},      {"F5", "DE 8 BITS", {0, 8}, "T", ""},
        {"F3", "FORMATOS", {9, 41}, "1", ""},       {"F7", "PLANILLAS", {9, 42}, "2", "1"},
        {"F6", "EXTENDIDA", {31, 51}, "F", ""},
    };
    for (const auto &[page, device, cell, shows, hides] : cases) {
        SCOPED_TRACE(page);
        const QString key = QString::fromUtf8(page);
        devices = {};
        sistema.set(cell, QString::fromUtf8(shows));
        EXPECT_FALSE(has(key));
        devices = {QString::fromUtf8(device)};
        EXPECT_TRUE(has(key));
        sistema.set(cell, QString::fromUtf8(hides));
        EXPECT_FALSE(has(key));
        sistema.set(cell, {});
    }
}

TEST_F(TreeBuilderTest, ThePlottersFollowProgrammerAndMode) {
    sources.programmerFound = true;
    EXPECT_EQ(keysOf(Tab::Depura), u"G4 PA P1 PB P2 P3");
    EXPECT_EQ(leadsTo(u"PB"_s), u"P2");
    sources.assemblyMode = true;
    EXPECT_EQ(keysOf(Tab::Depura), u"G4 PA P1");
}

TEST_F(TreeBuilderTest, TheRootLeadsToTheSlowestGroup) {
    EXPECT_EQ(leadsTo(u"Z"_s), u"T1");
    sistema.set({group::frequency, row::slowGroup}, {});
    EXPECT_EQ(leadsTo(u"Z"_s), u"U1");
    sistema.set({group::frequency, row::normalGroup}, {});
    EXPECT_EQ(leadsTo(u"Z"_s), u"V1");
}

TEST_F(TreeBuilderTest, ListsFastTasksBeforeAndAfterTheScan) {
    sistema.Interfaz(1, row::fastTasks, u"filtro"_s);
    sistema.Interfaz(3, row::fastTasks, u"TRAS_UN_HUECO"_s);
    sistema.set(cell::firstLateFastTask, u"SALIDA"_s);
    EXPECT_EQ(below(u"V"_s), QStringList({u"K2 RTOS_E/S Rápidos"_s, u"VA>V1 PRETAREAS_ENTRA"_s,
                                          u"V1 001=Lectura"_s, u"V2 420=Filtro"_s,
                                          u"VB>V17 POSTTAREAS_SALIDA"_s, u"V17 160=Salida"_s}));
    sistema.set(cell::firstFastTask, {});
    EXPECT_EQ(leadsTo(u"V"_s), u"V17");
    sistema.set(cell::firstLateFastTask, {});
    EXPECT_EQ(leadsTo(u"V"_s), u"K2");
}

TEST_F(TreeBuilderTest, ARoutineStandsWhereItIsUsed) {
    nameRoutines(sistema, {u"TECLA"_s, u"TICK"_s, u"ALARMA"_s, {}, u"TRAS_UN_HUECO"_s});
    sistema.set(cell::vectorsUsed, u"1"_s);
    sistema.Interfaz(2, row::interruptVectors, u"TECLA"_s);
    sistema.Interfaz(6, row::interruptVectors, u"TICK"_s);
    sistema.Interfaz(9, row::interruptVectors, {});
    sistema.Params(248, u"06:0640:000125:001000"_s);
    sistema.Params(252, u"09:0640:000125:000500"_s); // its vector names nothing
    EXPECT_EQ(below(u"L"_s), QStringList({u"LA>L1 TAREAS_VELOCES"_s, u"L1 131=Tick:1000 hz"_s,
                                          u"LB>L2 INTERRUPCIONES"_s, u"L2 130=Tecla"_s}));
    EXPECT_EQ(below(u"Z2"_s), QStringList({u"R>R3 RUTINAS"_s, u"R3 132=Alarma"_s}));
    EXPECT_EQ(buildTree(sources).Consultanodo(u"L1"_s).name, u"TICK");
}

TEST_F(TreeBuilderTest, ListsStatesAndModules) {
    nameSequence(sistema, 0, u"MOTOR"_s, {u"ARRANQUE"_s});
    nameSequence(sistema, 1, u"LUZ"_s, {u"ROJO_SEC_2"_s});
    EXPECT_EQ(leadsTo(u"Z2"_s), u"SA1");
    sistema.set(moduleName(0), u"ANN:PROMEDIO"_s);
    sistema.set(moduleName(1), u"NNN:BORRA"_s);
    EXPECT_EQ(leadsTo(u"Z2"_s), u"Q1");
    EXPECT_EQ(below(u"Z2"_s),
              QStringList({u"S>SA1 ESTADOS"_s, u"SA>SA1 MOTOR"_s, u"SA1 066=Arranque"_s,
                           u"SB>SB1 LUZ"_s, u"SB1 098=Rojo_sec_2"_s, u"Q>Q1 FUNCIONALES"_s,
                           u"Q1 161=Promedio:ann"_s, u"Q2 162=Borra"_s}));

    nameRoutines(sistema, {u"ALARMA"_s});
    sources.componentInWork = true;
    EXPECT_EQ(keysOf(Tab::Programa), u"Z2 S SA SA1 SB SB1 Q Q1 Q2");
    EXPECT_EQ(keysOf(Tab::Desarrollo) + keysOf(Tab::Documenta) + keysOf(Tab::Depura), u"");
}

TEST_F(TreeBuilderTest, EverySegmentOfAFullProgramHasOneKey) {
    nameEverySegment(sistema);
    const Nodosarbol tree = buildTree(sources);
    QSet<QString> keys{QString()};
    QSet<int> segments;
    for (const Nodoarbol &node : tree.nodes()) {
        EXPECT_TRUE(keys.contains(node.Relativo)) << node.Llave;
        EXPECT_FALSE(keys.contains(node.Llave)) << node.Llave;
        keys += node.Llave;
        if (node.isSheet()) {
            segments += node.segment;
            EXPECT_EQ(node.caption.left(3).toInt(), node.segment);
        }
    }
    EXPECT_EQ(segments.size(), segment::count - 2); // 435 and 451 belong to nothing
    for (const auto &[segment, key] : {std::pair(434, u"V16"),
                                       {450, u"V32"},
                                       {33, u"U32"},
                                       {387, u"SH32"},
                                       {159, u"R30"},
                                       {388, u"Q33"},
                                       {435, u""}})
        EXPECT_EQ(tree.keyOfSegment(segment), QStringView(key));
}

} // namespace
