#include "workbench/shared_names.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/converter_channel.h"
#include "model/configuration/name_marks.h"
#include "model/program/comments.h"
#include "model/program/name_uses.h"
#include "model/program/renaming.h"
#include "model/program/rows.h"
#include "model/program/segment_lists.h"
#include "names/display.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/neighbours.h"
#include "names/pins.h"
#include "names/registers.h"
#include "names/system_bits.h"
#include "peripherals/digital_pins.h"
#include "platform/numbers.h"
#include "project/block_meaning.h"
#include "project/relied_services.h"
#include "workbench/workbench.h"

#include <QSet>

#include <algorithm>

namespace {

struct UsedNames {
    QSet<QString> all; ///< in lines that the other program has not
    QSet<QString> changed;
};

const QString display = u"El Display"_s, typing = u"El DIGITADOR"_s;
/// It runs as fast as it is called: a second call, be it the same, doubles its speed.
const QString serialLine = u"NRZDEVICE"_s;

/// What the block takes away from the others, and no operand names: formats and their values take
/// turns on the display, transfers on the I2C bus, and a key is typed only once. Empty: nothing.
QString takenDevice(const Sistema61 &sistema, const Programa61 &programa, int row) {
    return usesI2cBus(programa, row)       ? u'[' + sistema[cell::softwareI2cControl] + u']'
           : showsOnDisplay(programa, row) ? display
           : takesKeys(programa, row)      ? typing
                                           : QString();
}

void addNamesIn(const Sistema61 &sistema, const Programa61 &programa, int row, bool isOfBoth,
                UsedNames &used) {
    const QString device = takenDevice(sistema, programa, row);
    if (!isOfBoth && !device.isEmpty()) {
        used.all += device;
        used.changed += device;
    }
    for (int index = 0; index < Programa61::operandCount; ++index)
        for (const QString &name : namesInOperand(sistema, programa, row, index)) {
            if (name.isEmpty())
                continue;
            if (!isOfBoth || name == serialLine)
                used.all += name;
            if (changesOperand(programa, row, index) || index == memoryOperand(programa, row)
                || name == serialLine)
                used.changed += name;
        }
}

UsedNames namesIn(const Sistema61 &sistema, const BlocksOfProgram &blocks,
                  const QStringList &othersLines) {
    const QSet<int> rows(blocks.rows.begin(), blocks.rows.end());
    const QSet<QString> others(othersLines.begin(), othersLines.end());
    UsedNames used;
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        for (const QList<int> &line : linesOf(blocks.programa, segment)) {
            const bool isOfBoth =
                others.contains(lineAsText(blocks.sistema, blocks.programa, line));
            for (const int row : line)
                if (rows.contains(row) && !RowComment::of(blocks.programa, row).off)
                    addNamesIn(sistema, blocks.programa, row, isOfBoth, used);
        }
    return used;
}

/// The sequences that these blocks run, or whose state they change or ask for.
QList<int> sequencesUsed(const ProgramDocument &program, const BlocksOfProgram &blocks) {
    const QStringList operands = operandsOf(blocksAtWork(program, blocks.programa, blocks.rows));
    QList<int> sequences;
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        if (const QString name = program.sistema[sequenceNameCell(sequence)];
            !name.isEmpty()
            && !usedNames(operands, operandsOfSequence(program.sistema, name)).isEmpty())
            sequences += sequence;
    return sequences;
}

/// Routines, modules and sequences that the new blocks work with, be it through others, and whose
/// blocks do something else here than in their own program.
QStringList otherRoutines(const ProgramDocument &program, const BlocksOfProgram &own,
                          const BlocksOfProgram &brought) {
    const Sistema61 &sistema = program.sistema;
    const Segments called = segmentsRunBy(sistema, own.programa, brought.programa, brought.rows);
    const QList<int> sequences = sequencesUsed(program, brought);
    const QSet<int> ownRows(own.rows.begin(), own.rows.end());
    const auto hasCome = [&](int segment) {
        const int first = own.programa.Mapa(Programa61::FirstRow, segment);
        return isInSegment(own.programa, first, segment) && !ownRows.contains(first);
    };
    QStringList names;
    for (const SheetKind kind : {SheetKind::Routine, SheetKind::Module, SheetKind::State})
        for (const SegmentList &list : segmentLists(kind))
            for (int entry = 0; entry < list.size(); ++entry) {
                const int segment = list.segment(entry);
                const QString name = textAt(sistema, list.name(entry));
                const bool isUsed = kind == SheetKind::State ? sequences.contains(list.part)
                                                             : called[std::size_t(segment)];
                if (!name.isEmpty() && isUsed && !hasCome(segment)
                    && !brought.lines.contains(partAsText(sistema, own.programa, name, segment)))
                    names += kind == SheetKind::State ? sistema[sequenceNameCell(list.part)]
                                                      : Propfunciones::presenta(name);
            }
    names.removeDuplicates();
    return names;
}

/// Those that some of the blocks change while the others use them, too. What both change comes
/// first.
QStringList sharedNames(QStringList names, const UsedNames &own, const UsedNames &brought) {
    names.removeDuplicates();
    names.removeIf([&](const QString &name) {
        return !own.all.contains(name) || !brought.all.contains(name)
               || !(own.changed.contains(name) || brought.changed.contains(name));
    });
    std::ranges::stable_partition(names, [&](const QString &name) {
        return own.changed.contains(name) && brought.changed.contains(name);
    });
    return names;
}

/// Pins, keys and measures that blocks of both read: the button of one machine starts the other,
/// too, which is right for a stop.
QStringList sharedInputs(const Sistema61 &sistema, const UsedNames &own, const UsedNames &brought) {
    QStringList inputs;
    const auto add = [&](const QString &name, const QStringList &operands) {
        const auto areIn = [&](const QSet<QString> &names) {
            return std::ranges::any_of(
                operands, [&](const QString &operand) { return names.contains(operand); });
        };
        if (areIn(own.all) && areIn(brought.all) && !areIn(own.changed + brought.changed))
            inputs += name;
    };
    constexpr auto bare = InputsListed::Bare;
    for (const QString &pin : Listaentradas(sistema, bare) + Listaascendentes(sistema, bare)
                                  + Listadescendentes(sistema, bare))
        add(pin, inputOperands(pin));
    for (Cell place = cell::keyStates; place.cell <= cell::keyCodeFalling.cell; ++place.cell)
        for (const QString &key : QStringList{sistema[place]} + flagsOf(sistema, sistema[place]))
            add(key, {key});
    for (int channel = 0; channel < converterChannelCount; ++channel)
        add(converterChannel(sistema, channel).variable,
            {converterChannel(sistema, channel).variable});
    inputs.removeDuplicates();
    return inputs;
}

QStringList namesOfUser(const Sistema61 &sistema) {
    return Listabanderas(sistema) + Listavariables(sistema)
           + Listavectores(sistema, VectorsListed::Declared) + Listamemoria(sistema)
           + Listasalidas(sistema);
}

/// Every program calls them the same.
QStringList namesOfSystem(Sistema61 sistema) {
    QStringList names = Listabolsistema(sistema) + Listaperifericos(sistema)
                        + Listavarsistema(sistema) + Listavisualizadores(sistema)
                        + QStringList{display, typing, serialLine};
    for (const SystemVector &buffer : systemVectors(sistema))
        names += buffer.operand;
    return names;
}

/// "ORDEN, CUENTA y 3 Más".
QString listed(const QStringList &names) {
    constexpr int mostNamed = 8;
    const QString first = names.first(std::min<qsizetype>(names.size(), mostNamed)).join(u", "_s);
    return names.size() > mostNamed
               ? u"%1 y %2 Más"_s.arg(first, decimal(int(names.size()) - mostNamed))
               : first;
}

QString textOn(const QString &text, const QStringList &names) {
    return listedUnder(text, {listed(names)});
}

QString textOnSystem(const Sistema61 &sistema, const UsedNames &own, const UsedNames &brought) {
    return textOn(
        u"Su Programa ya Usa Esto del Sistema, y los Bloques Nuevos También. Solo Hay Uno, y lo "
        "que Unos Cambian lo Pierden los Otros. Elija Otro para los Nuevos, o Atienda Todo en una "
        "Misma Tarea"_s,
        sharedNames(namesOfSystem(sistema), own, brought));
}

} // namespace

QString textOnSharedNames(const Workbench &workbench, const BlocksOfProgram &own,
                          const BlocksOfProgram &brought) {
    const Sistema61 &sistema = workbench.open.sistema;
    const UsedNames owns = namesIn(sistema, own, brought.lines),
                    brings = namesIn(sistema, brought, own.lines);
    QStringList texts{
        textOn(u"Su Programa ya Usa Estos Nombres, y los Bloques Nuevos los Comparten. Si son Otra "
               "Cosa, Deshaga, Cambie el Nombre en el Otro Programa y Tráigalos de Nuevo"_s,
               otherRoutines(workbench.open, own, brought)
                   + sharedNames(namesOfUser(sistema), owns, brings)),
        textOnSystem(sistema, owns, brings),
        textOn(u"Los Bloques Nuevos Leen las Mismas Entradas que los Suyos. Si son Otros Botones o "
               "Sensores, Deshaga, Cambie su Nombre y su Pin en el Otro Programa y Tráigalos de "
               "Nuevo"_s,
               sharedInputs(sistema, owns, brings))};
    texts.removeAll(QString());
    return texts.join(u"\n\n");
}

QString textOnSharedSystem(const Sistema61 &sistema, const BlocksOfProgram &own,
                           const BlocksOfProgram &brought) {
    return textOnSystem(sistema, namesIn(sistema, own, brought.lines),
                        namesIn(sistema, brought, own.lines));
}
