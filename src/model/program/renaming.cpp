#include "model/program/renaming.h"

#include "model/configuration/name_marks.h"
#include "model/configuration/sequence_links.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/programa61.h"
#include "model/program/undo_ring.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// Rows of the configuration table with names of one kind.
constexpr struct NameRows {
    QStringView prompt;
    int first, count, step = 1;
    int firstCell = 0, cells = listLength;

    constexpr bool hold(const NamePlace &name) const {
        const int row = name.place.row - first, cell = name.place.cell - firstCell;
        return !name.isState && row >= 0 && row < count * step && row % step == 0 && cell >= 0
               && cell < cells;
    }
} routines{u"Digite el Nuevo Nombre de la Rutina", row::fastGroup, 3, 1, group::routines, 10},
    sequences{u"Digite el Nuevo Nombre de la Secuencia",
              row::fastGroup,
              1,
              1,
              group::sequences,
              Sistema61::sequenceCount},
    constants{u"Digite el Nuevo Nombre de la Constante", row::constants, 2, 2},
    bits{u"Digite el Nuevo Nombre del Bit Interno", row::flags, 4, 1, 0, 36},
    moreBits{bits.prompt, row::moreFlags, 4, 1, 0, 36},
    vectors{u"Digite el Nuevo Nombre del Vector", row::ramVectors, 2, 2},
    variables{u"Digite el Nuevo Nombre de la Variable", row::ramVariables, 4},
    modules{{}, row::modules, 2, row::moreModules - row::modules},
    inputs{u"Digite el Nuevo Nombre del Puerto de E/S", row::inputLevels, 3, 1, 0, 36},
    outputs{inputs.prompt, row::outputs, 1, 1, 0, 36};

bool isFlagByte(const NamePlace &name) {
    constexpr int flagGroup = 9; // the byte stands before its bits
    return (bits.hold(name) || moreBits.hold(name)) && name.place.cell % flagGroup == 0;
}

/// Empty: no name that the user can change.
QString promptFor(const NamePlace &name) {
    if (name.isState)
        return u"Digite el Nuevo Nombre del Estado"_s;
    for (const NameRows &rows :
         {routines, sequences, constants, bits, moreBits, vectors, variables, inputs, outputs})
        if (rows.hold(name) && !isFlagByte(name))
            return rows.prompt.toString();
    return {};
}

QString nameWithoutMark(const Sistema61 &sistema, const NamePlace &place) {
    const QString text = textAt(sistema, place);
    if (modules.hold(place))
        return Propfunciones::presenta(text);
    return variables.hold(place) ? Longvariables::presenta(text) : text;
}

QString withMarkAt(const Sistema61 &sistema, const NamePlace &place, const QString &name) {
    const QString text = textAt(sistema, place);
    if (modules.hold(place))
        return Propfunciones::modifica(text, name);
    return variables.hold(place) ? Longvariables::modifica(text, name) : name;
}

QString suffixOf(ScanGroup group) {
    return u'_' + QString(QChar(char16_t(group)));
}

/// All that the blocks call a thing by, when its name stands here.
QStringList operandsAt(const Sistema61 &sistema, const NamePlace &place, const QString &name) {
    if (inputs.hold(place))
        return inputOperands(name);
    if (constants.hold(place))
        return {u'(' + name + u')'};
    return sequences.hold(place) ? operandsOfSequence(sistema, name) : QStringList{name};
}

using NewNames = QList<std::pair<NamePlace, QString>>;

/// The lower bytes of a variable are called after it where they have names of their own.
NewNames newVariableNames(const Sistema61 &sistema, Cell place, const QString &name) {
    const int variable = (place.row - row::ramVariables) * listLength + place.cell;
    NewNames names;
    for (const QString &each : Longvariables::separadas(name, separateBytes(sistema, variable)))
        names.append({{symbolCell(SymbolArea::Variables, variable + int(names.size()))}, each});
    return names;
}

/// Sequences that are linked keep the name that they share, and each of them its suffix.
NewNames newSequenceNames(const Sistema61 &sistema, Cell place, const QString &name) {
    const int chosen = place.cell - group::sequences;
    NewNames names;
    for (int sequence = chosen - 1; sequence <= chosen + 1; ++sequence) {
        const bool isLinked = sequence == chosen || sistema.Enlace(std::min(sequence, chosen)) == 1;
        const QString suffix = sequenceSuffix(sequence);
        if (isLinked)
            names.append({{sequenceNameCell(sequence)},
                          sistema[sequenceNameCell(sequence)].endsWith(suffix)
                              ? Quitasecuencia(name) + suffix
                              : name});
    }
    return names;
}

/// All names that change with this one.
NewNames newNames(const Sistema61 &sistema, const NamePlace &place, const QString &name) {
    if (variables.hold(place))
        return newVariableNames(sistema, place.place, name);
    if (sequences.hold(place))
        return newSequenceNames(sistema, place.place, name);
    return {{place, name}};
}

} // namespace

std::optional<QString> Cambiavariable(const Sistema61 &sistema, const NamePlace &place,
                                      Prompts &prompts) {
    const QString prompt = promptFor(place), present = nameWithoutMark(sistema, place);
    if (prompt.isEmpty() || present.isEmpty())
        return {};
    const auto answer = prompts.input({.prompt = prompt, .proposal = present});
    const QString name = upper(trim(answer.value_or(QString())));
    if (name == present || Repetidos(sistema, name, prompts) || name.isEmpty() || isNumber(name))
        return {};
    for (const auto &[each, newName] : newNames(sistema, place, name))
        if (newName != nameWithoutMark(sistema, each) && Repetidos(sistema, newName, prompts))
            return {};
    return name;
}

void setNameAt(Sistema61 &sistema, const NamePlace &place, const QString &name) {
    for (const auto &[each, newName] : newNames(sistema, place, name))
        setTextAt(sistema, each, withMarkAt(sistema, each, newName));
}

void renameAt(Programa61 &programa, Sistema61 &sistema, UndoRing &undo, const NamePlace &place,
              const QString &name) {
    const auto names = newNames(sistema, place, name);
    const Sistema61 before = sistema;
    setNameAt(sistema, place, name);
    for (const auto &[each, newName] : names) {
        const QStringList oldOperands = operandsAt(sistema, each, nameWithoutMark(before, each)),
                          newOperands = operandsAt(sistema, each, newName);
        for (qsizetype i = 0; i < oldOperands.size(); ++i)
            carryName(programa, sistema, undo, oldOperands[i], newOperands[i]);
    }
    if (sequences.hold(place))
        updateSequenceLinks(sistema);
    Actualizable(programa.marks, u"M__");
}

void carryName(Programa61 &programa, Sistema61 &sistema, UndoRing &undo, const QString &oldName,
               const QString &newName) {
    Reemplazaetiqueta(programa, oldName, newName);
    undo.rename(oldName, newName);
    Reemplazaconfigura(sistema, oldName, newName);
}

void Reemplazainterface(Sistema61 &sistema, const QString &oldName, const QString &newName) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        for (int state = 0; state < segment::statesPerSequence; ++state)
            if (!oldName.isEmpty() && sistema.Interface(state, sequence) == oldName)
                sistema.Interface(state, sequence, newName);
}

QStringList inputOperands(const QString &name) {
    return {name + suffixOf(ScanGroup::Fast), name + suffixOf(ScanGroup::Normal),
            name + suffixOf(ScanGroup::Slow)};
}

QStringList operandsOfSequence(const Sistema61 &sistema, const QString &name) {
    QStringList operands{u'[' + name + u']'};
    for (const Cell prefix :
         {cell::stateStartPrefix, cell::stateEndPrefix, cell::stateRegisterPrefix})
        operands += u"[%1_%2]"_s.arg(sistema[prefix], name);
    return operands;
}

void Cambiasufijotareas(Programa61 &programa, const Sistema61 &sistema, ScanGroup from,
                        ScanGroup to) {
    const QString suffix = suffixOf(from);
    changeOperands(programa, [&](const QString &value) {
        // "MOTOR_L" may be the whole name of an output, and "MOTOR_R" that of another.
        const bool isInput = value.endsWith(suffix) && !findName(sistema, value);
        return isInput ? value.chopped(suffix.size()) + suffixOf(to) : value;
    });
    Actualizable(programa.marks, u"M_C");
}
