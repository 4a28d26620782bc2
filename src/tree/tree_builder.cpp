#include "tree/tree_builder.h"

#include "build/resources/scan_groups.h"
#include "platform/aplicacion.h"
#include "platform/numbers.h"
#include "tree/keys.h"
#include "tree/program_nodes.h"

#include <algorithm>
#include <span>

namespace {

// --- What a node can depend on

using NodeCondition = bool (*)(const TreeSources &);

/// One of the cells at least holds something.
template<Cell... places>
bool filled(const TreeSources &sources) {
    return (!sources.sistema[places].isEmpty() || ...);
}
template<int... resources>
bool scanned(const TreeSources &sources) {
    return (!ofAllGroups(sources.sistema, resources).isEmpty() || ...);
}
template<int resource>
bool switchedOn(const TreeSources &sources) {
    return std::ranges::any_of(
        scanGroups, [&](int row) { return sources.sistema.Interfaz(resource, row) == u"1"; });
}
template<char16_t port>
bool communicates(const TreeSources &sources) {
    return sources.sistema[cell::allCommunication].contains(port);
}

double displayKind(const TreeSources &sources) {
    return number(ofAllGroups(sources.sistema, group::display));
}
bool hasDisplay(const TreeSources &sources) {
    return displayKind(sources) > 0;
}
bool hasDataSheets(const TreeSources &sources) {
    constexpr int characterDisplay = 2;
    return displayKind(sources) == characterDisplay;
}

bool plots(const TreeSources &sources) {
    return !sources.assemblyMode;
}
bool traces(const TreeSources &sources) {
    return plots(sources) && sources.programmerFound;
}
bool plotsOnly(const TreeSources &sources) {
    return plots(sources) && !sources.programmerFound;
}
/// A component's text is reached from its own commands only.
bool never(const TreeSources &) {
    return false;
}

// A list gets its page when the one before it is in use.
constexpr Cell firstVariable{0, row::ramVariables}, firstFlag{0, row::flags};
constexpr Cell firstRamVector{0, row::ramVectors};
constexpr Cell normalFrequency{group::frequency, row::normalGroup};
constexpr Cell lastTableOfA{0, row::romTables + 15};
constexpr Cell firstTableOfB{0, row::romTables}, lastTableOfB{0, row::romTables + 7};

// --- The nodes that have the same name in every program

struct FixedNode {
    QStringView key, parent, caption;
    NodeImage image;
    QStringView target = {};
    QStringView device = {}; ///< that the chip must have
    NodeCondition condition = nullptr;
};

constexpr FixedNode gridPage(QStringView key, QStringView parent, QStringView caption,
                             QStringView device = {}, NodeCondition condition = nullptr) {
    return {key, parent, caption, NodeImage::Page, {}, device, condition};
}

constexpr FixedNode developmentNodes[] = {
    {u"MA", u"Z", u"REQUERIMIENTO", NodeImage::RecordGroup, u"M4"},
    {u"M4", u"MA", u"Definición_Básica", NodeImage::RecordStep},
    {u"MB", u"Z", u"MATRICES", NodeImage::RecordGroup, u"M2"},
    {u"M1", u"MB", u"Casos_de_Uso", NodeImage::RecordStep},
    {u"M2", u"MB", u"Modelo_Funcional", NodeImage::RecordStep},
    {u"MC", u"Z", u"LISTADOS", NodeImage::RecordGroup, u"M3"},
    {u"M3", u"MC", u"Verificación", NodeImage::RecordStep},
};

constexpr FixedNode configurationNodes[] = {
    {u"X1", u"Z", u"Opciones_del_Entorno", NodeImage::Options},
    {u"X", u"Z", u"SISTEMA_OPERATIVO", NodeImage::System, u"C2"},

    {u"B", u"X", u"PARTE", NodeImage::PageGroup, u"B1"},
    gridPage(u"B1", u"B", u"Esquema"),
    gridPage(u"B2", u"B", u"Eventos"),

    {u"E", u"X", u"INTERFAZ", NodeImage::PageGroup, u"E1"},
    gridPage(u"E1", u"E", u"Numérico", u"NUMERICO"),
    gridPage(u"E6", u"E", u"E/S_Digital", {}, scanned<group::inputPorts, group::outputPorts>),
    gridPage(u"E5", u"E", u"Análogo", u"ANALOGO", switchedOn<group::converter>),
    gridPage(u"E2", u"E", u"Display", u"DISPLAY", hasDisplay),
    gridPage(u"E3", u"E", u"Teclado", u"TECLADO", switchedOn<group::keypad>),
    gridPage(u"E4", u"E", u"Serial_SCI", u"SERIAL_SCI", scanned<group::serialPort>),
    gridPage(u"E7", u"E", u"Serial_SPI", u"SERIAL_SPI", communicates<u'S'>),
    gridPage(u"E11", u"E", u"Serial_I2C", u"SERIAL_I2C", communicates<u'I'>),
    gridPage(u"E12", u"E", u"Serial_SC2", u"SERIAL_SC2", communicates<u'C'>),
    gridPage(u"E10", u"E", u"Serial_USB", u"SERIAL_USB"),
    gridPage(u"E9", u"E", u"Ondulador", u"ONDULADOR"),
    gridPage(u"E8", u"E", u"Especiales", u"ESPECIALES"),

    {u"C", u"X", u"NUCLEO", NodeImage::PageGroup, u"C2"},
    gridPage(u"C2", u"C", u"Estructura"),
    gridPage(u"C1", u"C", u"Recursos", u"RECURSOS"),
    gridPage(u"C3", u"C", u"Estados", u"ESTADOS"),
    gridPage(u"C4", u"C", u"Tareas", u"TAREAS", filled<normalFrequency>),
    gridPage(u"C5", u"C", u"Funcionales", u"FUNCIONALES"),
    gridPage(u"G1", u"C", u"Editables", u"EDITABLES"),
    gridPage(u"C6", u"C", u"Ajustes", u"AJUSTES"),

    {u"D", u"X", u"DATOS", NodeImage::PageGroup, u"D2"},
    gridPage(u"D2", u"D", u"Constantes_A", u"CONSTANTES"),
    gridPage(u"D5", u"D", u"Constantes_B", u"CONSTANTES", filled<cell::lastConstant>),
    gridPage(u"D1", u"D", u"Ram_Directa", u"VARIABLES"),
    gridPage(u"D3", u"D", u"Booleanos", u"BOOLEANOS", filled<firstVariable, firstFlag>),
    gridPage(u"D4", u"D", u"Ram_Vectores", u"VECTORES", filled<firstVariable, firstRamVector>),
    gridPage(u"G3", u"D", u"Definiciones", u"DEFINICIONES"),

    {u"F", u"X", u"TABLAS", NodeImage::PageGroup, u"F2"},
    gridPage(u"F2", u"F", u"T_Fijas_A", u"DE 16 BITS"),
    gridPage(u"F1", u"F", u"T_Fijas_B", u"DE 8 BITS", filled<lastTableOfA, firstTableOfB>),
    gridPage(u"F5", u"F", u"T_Fijas_C", u"DE 8 BITS", filled<lastTableOfB>),
    gridPage(u"F3", u"F", u"Formatos", u"FORMATOS", hasDisplay),
    gridPage(u"F7", u"F", u"Planillas", u"PLANILLAS", hasDataSheets),
    gridPage(u"F4", u"F", u"T_Flash_A", u"EXTENDIDA"),
    gridPage(u"F6", u"F", u"T_Flash_B", u"EXTENDIDA", filled<cell::lastFlashVector>),
};

constexpr FixedNode documentNodes[] = {
    {u"YA", u"Z", u"PROYECTO", NodeImage::DocumentGroup, u"Y1"},
    {u"Y1", u"YA", u"Documentación", NodeImage::Document},
    {u"Y2", u"YA", u"Rutinas_ASM", NodeImage::Document},
    {u"Y3", u"YA", u"Dispositivos", NodeImage::Document},
    {u"YB", u"Z", u"LISTADOS", NodeImage::DocumentGroup, u"Y4"},
    {u"Y4", u"YB", u"Archivo_ASM", NodeImage::Document},
    {u"Y5", u"YB", u"Archivo_LST", NodeImage::Document},
    {u"Y6", u"YB", u"Archivos_LIB", NodeImage::Document},
    {u"Y7", u"YB", u"COMPONENTES", NodeImage::Document, {}, {}, never},
};

constexpr FixedNode debuggingNodes[] = {
    gridPage(u"G4", u"Z", u"Información"),
    {u"PA", u"Z", u"TERMINAL_SERIAL", NodeImage::DebugGroup, u"P1"},
    gridPage(u"G2", u"PA", u"Tramas_NRZ", u"TRAMAS_NRZ"),
    {u"P1", u"PA", u"Terminal_NRZ", NodeImage::Terminal},
    {u"PB", u"Z", u"TRAZADORES", NodeImage::DebugGroup, u"P2", {}, traces},
    {u"P2", u"PB", u"Trazador_Gráfico", NodeImage::Plotter, {}, {}, traces},
    {u"PB", u"Z", u"TRAZADORES", NodeImage::DebugGroup, u"P3", {}, plotsOnly},
    {u"P3", u"PB", u"Graficador_Serial", NodeImage::Plotter, {}, {}, plots},
};

NodeType typeOfFixedNode(NodeImage image) {
    switch (image) {
    case NodeImage::Page:
    case NodeImage::Options:
    case NodeImage::RecordStep:
        return NodeType::Page;
    case NodeImage::Document:
    case NodeImage::Terminal:
        return NodeType::Text;
    default:
        return NodeType::Group;
    }
}

void addFixedNodes(Nodosarbol &tree, const TreeSources &sources, Tab tab,
                   std::span<const FixedNode> nodes) {
    for (const FixedNode &node : nodes)
        if ((node.device.isEmpty() || sources.presentDevices.contains(node.device.toString()))
            && (!node.condition || node.condition(sources)))
            tree.add({.Llave = node.key.toString(),
                      .Relativo = node.parent.toString(),
                      .caption = node.caption.toString(),
                      .target = node.target.toString(),
                      .tab = tab,
                      .type = typeOfFixedNode(node.image),
                      .Imagen = node.image});
}

} // namespace

Nodosarbol buildTree(const TreeSources &sources) {
    const bool whole = !sources.componentInWork;
    Nodosarbol tree;
    tree.add({.Llave = treeKey::root,
              .caption = upper(Aplicacion::Aplicacion),
              .target = firstTaskKey(sources.sistema),
              .type = NodeType::Group,
              .Imagen = NodeImage::Root});
    if (whole)
        addFixedNodes(tree, sources, Tab::Desarrollo, developmentNodes);
    addFixedNodes(tree, sources, Tab::Configura, configurationNodes);
    addProgramNodes(tree, sources);
    if (whole) {
        addFixedNodes(tree, sources, Tab::Documenta, documentNodes);
        addFixedNodes(tree, sources, Tab::Depura, debuggingNodes);
    }
    return tree;
}
