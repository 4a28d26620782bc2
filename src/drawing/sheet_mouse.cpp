#include "drawing/sheet_mouse.h"

#include "drawing/sheet_commands.h"
#include "model/program/alambrado61.h"
#include "model/program/asignacion61.h"
#include "model/program/pin_options.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "model/program/selection.h"
#include "workbench/component_commands.h"
#include "workbench/jumps.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <cstdlib>

namespace {

using SheetWire = Alambrado61::Wire;

Hit hitTest(Workbench &workbench, QPoint place, PlaceAt placeAt = PlaceAt::FittingBlock) {
    constexpr int nameOverhang = 30; // its letters reach that far above the cells of its wire
    const bool onNames = place.x() < sheet::columnLeft(level::first)
                         || (place.x() >= sheet::outputNames && place.x() < sheet::outputEnd);
    Ubicacion61 &cursor = workbench.cursor;
    cursor.Coordenadax = place.x();
    cursor.Coordenaday = place.y() + (onNames ? nameOverhang : 0);
    const Hit hit = Ubica(cursor, *workbench.alambrado, workbench.componentes,
                          workbench.open.programa, placeAt);
    cursor.Coordenaday = place.y(); // where the click is repeated
    return hit;
}

// --- Operands

/// Puts the cursor on the operand of a wire, as the hit test does for its name.
void pointAtOperand(Workbench &workbench, const SheetWire &wire) {
    constexpr int inputColumn = 2, outputColumn = 16;
    const Programa61 &programa = workbench.open.programa;
    Ubicacion61 &cursor = workbench.cursor;
    cursor.Puntero = wire.row;
    cursor.Indicevar = wire.operand;
    cursor.Posicion = wire.part == SheetWire::Output ? outputColumn : inputColumn;
    cursor.Tipovariable = programa.Main(Programa61::OperandValue + wire.operand, wire.row)
                          + programa.Main(Programa61::OperandType + wire.operand, wire.row);
}

/// An input that hangs on the block before it has no name to click on, only its link.
bool pointAtLink(Workbench &workbench, QPoint place) {
    constexpr int reach = 60;
    for (const SheetWire &wire : workbench.alambrado->wires())
        if (wire.part == SheetWire::Drop && std::abs(place.x() - wire.x1) <= reach
            && place.y() >= wire.y1 && place.y() <= wire.y2 + reach) {
            pointAtOperand(workbench, wire);
            return true;
        }
    return false;
}

/// On the text or the field that a block of the display shows.
bool isOnDisplayOperand(const Workbench &workbench) {
    const Ubicacion61 &cursor = workbench.cursor;
    return workbench.open.programa.Main(Programa61::Instruction, cursor.Puntero).startsWith(u"VS")
           && cursor.Tipovariable.endsWith(u'Q');
}

void assignOperand(Workbench &workbench, OperandChooser &chooser) {
    workbench.componentes.Dispositivo = Componentes62::Nothing;
    announceCursor(workbench);
    changeSheet(workbench, Edit::Blocks, [&] {
        Asigna(workbench.open.programa, workbench.open.sistema, workbench.cursor, chooser,
               workbench.prompts);
    });
}

// --- Placing

/// This device is no block: it asks for a component, whose blocks go where it is placed.
constexpr QStringView savedComponent = u"CPAAAANN_";

QString whyNotPlaced(const Programa61 &programa, const Placement &placement) {
    if (placement.refused)
        return u"ESTE DISPOSITIVO NO PUEDE IR JUNTO A LOS QUE TIENE LA LINEA"_s;
    if (placement.row == 0)
        return u"ESTE DISPOSITIVO NO EMPIEZA UNA LINEA: PONGALO SOBRE LA SALIDA DE OTRO"_s;
    return programa.Cantidadmain() + 1 >= Programa61::Entradas
               ? u"EL PROGRAMA NO ADMITE MAS DISPOSITIVOS"_s
               : u"NO SE PUEDE PONER EL DISPOSITIVO AQUI"_s;
}

/// At the cursor, or on a line of its own before the cursor's.
void placeDevice(Workbench &workbench, bool beforeLine) {
    Programa61 &programa = workbench.open.programa;
    const Sistema61 &sistema = workbench.open.sistema;
    const Componentes62 &componentes = workbench.componentes;
    Ubicacion61 &cursor = workbench.cursor;
    if (componentes.Device(Componentes62::Instruction, componentes.Dispositivo) == savedComponent) {
        workbench.componentes.Dispositivo = Componentes62::Nothing;
        emit workbench.servicios.changed();
        return pasteComponent(workbench, ComponentKind::Object);
    }
    const int row = cursor.Puntero;

    const bool lengthensLine = !beforeLine && isInSegment(programa, row, programa.Tarea)
                               && cursor.Posicion > levelOf(programa, row);
    if (lengthensLine
        && levelOf(programa, lastOfLine(programa, row, programa.Tarea)) == level::last) {
        refuse(workbench, u"EN UNA LINEA CABEN CUATRO DISPOSITIVOS"_s);
        return;
    }
    Placement placement;
    const bool changed = changeSheet(workbench, Edit::Blocks, [&] {
        placement = beforeLine
                        ? insertLine(programa, sistema, componentes, componentes.Dispositivo, row)
                        : Pega(programa, sistema, componentes, componentes.Dispositivo, row,
                               cursor.Posicion);
        if (placement.changed)
            cursor.Puntero = placement.row;
    });
    if (changed)
        Autoasistentes(workbench);
    else if (!placement.changed)
        refuse(workbench, whyNotPlaced(programa, placement));
}

/// Wherever a newcomer clicks below the last line, he means the end of the sheet. False: the place
/// is not there.
bool pointBelowLines(Workbench &workbench, QPoint place) {
    const Programa61 &programa = workbench.open.programa;
    if (workbench.alambrado->lineAt(place.y()))
        return false;
    workbench.cursor.Puntero = programa.Mapa(Programa61::LastRow, programa.Tarea) + 1;
    workbench.cursor.Posicion = level::first;
    return true;
}

/// False: the click is not in the columns of the blocks.
bool clickWithDevice(Workbench &workbench, QPoint place) {
    if (pointBelowLines(workbench, place)) {
        placeDevice(workbench, false);
        return true;
    }
    if (place.x() < sheet::columnLeft(level::first)
        || place.x() >= sheet::columnLeft(level::last + level::step))
        return false;

    const bool inserts =
        workbench.servicios.Inserta && place.x() < sheet::columnLeft(level::first + level::step);
    const Hit hit = hitTest(workbench, place, inserts ? PlaceAt::AnyBlock : PlaceAt::FittingBlock);
    if (hit == Hit::Nothing)
        refuse(workbench, u"EL DISPOSITIVO NO ENCAJA AQUI: ELIJA UNA SALIDA DE SU MISMO TIPO, O EL "
                          "FINAL DE LA HOJA"_s);
    else
        placeDevice(workbench, inserts && hit == Hit::Place);
    return true;
}

AfterClick click(Workbench &workbench, QPoint place, OperandChooser &chooser) {
    if (hasDeviceToPlace(workbench) && clickWithDevice(workbench, place))
        return AfterClick::Nothing;
    const Hit hit = pointAtLink(workbench, place) ? Hit::Operand : hitTest(workbench, place);
    if (hit == Hit::Operand) {
        assignOperand(workbench, chooser);
    } else {
        if (hit == Hit::Nothing)
            pointBelowLines(workbench, place); // what is pasted goes there
        announceCursor(workbench);
    }
    return hit == Hit::Comment ? AfterClick::EditComment : AfterClick::Nothing;
}

} // namespace

bool hasDeviceToPlace(const Workbench &workbench) {
    const Componentes62 &componentes = workbench.componentes;
    const QString code = componentes.Device(Componentes62::Instruction, componentes.Dispositivo);
    return !code.isEmpty() && code != u"EMPTY";
}

void pressOnSheet(Workbench &workbench, QPoint place) {
    workbench.cursor.Coordowny = place.y();
    workbench.selector->press(*workbench.alambrado, place.x(), place.y());
}

bool dragOnSheet(Workbench &workbench, QPoint place) {
    return workbench.selector->move(*workbench.alambrado, place.x(), place.y());
}

AfterClick releaseOnSheet(Workbench &workbench, QPoint place, OperandChooser &chooser) {
    constexpr int steadyHand = 100;
    Ubicacion61 &cursor = workbench.cursor;
    cursor.Coordupy = place.y();
    cursor.Indicador = CursorMark::Normal;
    const QString selection =
        workbench.selector->release(*workbench.alambrado, place.x(), place.y());
    if (place.x() >= sheet::margin && std::abs(cursor.Coordupy - cursor.Coordowny) <= steadyHand)
        return click(workbench, place, chooser);
    workbench.servicios.Mensaje(selection);
    return AfterClick::Nothing;
}

void repeatRelease(Workbench &workbench, OperandChooser &chooser) {
    const QPoint place(workbench.cursor.Coordenadax, workbench.cursor.Coordenaday);
    if (hasActiveSheet(workbench) && !hasDeviceToPlace(workbench)
        && pointAt(workbench, place) == Pointed::Name && isOnDisplayOperand(workbench))
        click(workbench, place, chooser);
}

Pointed pointAt(Workbench &workbench, QPoint place) {
    const int device = std::exchange(workbench.componentes.Dispositivo, Componentes62::Nothing);
    const bool isName = pointAtLink(workbench, place) || hitTest(workbench, place) == Hit::Operand;
    workbench.componentes.Dispositivo = device;
    workbench.cursor.Indicador = CursorMark::Normal;

    const Alambrado61::Block *block = workbench.alambrado->blockAt(place.x(), place.y());
    if (block && !isName)
        workbench.cursor.Puntero = block->row;
    if (block || isName)
        announceCursor(workbench);
    return isName                    ? Pointed::Name
           : block                   ? Pointed::Block
           : workbench.cursor.Blanco ? Pointed::Blank
                                     : Pointed::Place;
}

void chooseOperand(Workbench &workbench, OperandStep step, OperandChooser &chooser) {
    emit workbench.servicios.showCursor();
    QList<SheetWire> operands; // that have a chooser
    for (const SheetWire &wire : workbench.alambrado->wires()) {
        const QString type =
            workbench.open.programa.Main(Programa61::OperandType + wire.operand, wire.row);
        if (wire.row == workbench.cursor.Puntero && wire.part != SheetWire::Drop
            && !QStringView(u"AP").contains(plainKind(type[1])))
            operands.append(wire);
    }
    if (operands.isEmpty())
        return;
    std::ranges::sort(operands, {}, &SheetWire::operand);
    if (step == OperandStep::Previous)
        std::ranges::reverse(operands);
    const auto present =
        std::ranges::find(operands, workbench.cursor.Indicevar, &SheetWire::operand);
    const bool goesOn = step != OperandStep::First && operands.end() - present > 1;
    pointAtOperand(workbench, goesOn ? present[1] : operands.first());
    assignOperand(workbench, chooser);
}
