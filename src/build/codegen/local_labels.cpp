#include "build/codegen/local_labels.h"

#include "build/codegen/instructions.h"
#include "platform/numbers.h"

#include <QStringBuilder>

#include <algorithm>
#include <utility>

using Condition = OpenStructure::Condition;

namespace {

constexpr qsizetype markLength = 5; ///< "<_1_>"
const QString conditionMissing = u"FALTA EL INICIO DE UN BLOQUE CONDICIONAL"_s,
              loopMissing = u"FALTA EL INICIO DE UN BLOQUE DE REPETICION"_s;

QString endLabel(const OpenStructure &structure) {
    return localLabel(structure.row, u'E');
}

/// The labels where the part of a structure ends. One that needed no test has none of its own.
QString labelsBehind(const OpenStructure &structure, QStringView rest) {
    QStringList labels = structure.skips;
    if (structure.condition == Condition::Tested)
        labels.append(endLabel(structure));
    return labels.isEmpty() ? QString() : labels.join(u":\r\n"_s) % u':' % rest;
}

/// The end of what runs when the condition holds, and the start of what runs when it does not.
QString startAlternative(int number, GeneratorState &state, QStringView rest) {
    const OpenStructure first = state.Etiquetaspendientes.takeLast();
    OpenStructure alternative{
        .row = number,
        .isAlternative = true,
        .results = std::exchange(state.Estadoresultado, first.results),
    };
    QString jump;
    if (first.condition == Condition::Tested) {
        jump = instructions(u"BRA %1"_s, {endLabel(alternative)});
    } else {
        alternative.row = first.row;
        alternative.condition = first.condition == Condition::AlwaysTrue ? Condition::AlwaysFalse
                                                                         : Condition::AlwaysTrue;
    }
    state.Etiquetaspendientes.append(alternative);
    return joinLines({jump, labelsBehind(first, rest)});
}

/// Why the innermost structure cannot end here, or go on with its alternative.
std::optional<QString> checkStructureEnd(QChar mark, const GeneratorState &state) {
    if (state.Etiquetaspendientes.isEmpty())
        return conditionMissing;
    const OpenStructure &structure = state.Etiquetaspendientes.last();
    if (mark == u'#' && structure.isAlternative)
        return u"ESTE BLOQUE CONDICIONAL YA TIENE UNA ALTERNATIVA. QUITE UNA DE LAS DOS"_s;
    if (!state.Listabucles.isEmpty() && state.Listabucles.last().row > structure.row)
        return u"FALTA EL FIN DE UN BLOQUE DE REPETICION ANTES DE ESTE DISPOSITIVO"_s;
    return {};
}

QString define(QChar mark, QStringView rest, Block &block, GeneratorState &state) {
    const int number = block.number;
    state.forgetIndex();
    if (mark == u'*' || mark == u'#')
        block.message = checkStructureEnd(mark, state);
    if (block.message)
        return {};
    switch (mark.unicode()) {
    case u'*': {
        const OpenStructure ended = state.Etiquetaspendientes.takeLast();
        if (ended.condition == Condition::AlwaysFalse) // what never runs leaves nothing
            state.Estadoresultado = ended.results;
        return labelsBehind(ended, rest);
    }
    case u'#':
        return startAlternative(number, state, rest);
    case u'&':
        state.Listabucles.append({state.Argumento[2], number});
        return localLabel(number, u'W') % u':' % rest;
    default:
        return localLabel(number, mark) % u':' % rest;
    }
}

QString reference(QChar mark, QStringView before, Block &block, GeneratorState &state) {
    QList<OpenStructure> &open = state.Etiquetaspendientes;
    switch (mark.unicode()) {
    case u'*':
        open.append(OpenStructure{.row = block.number});
        return endLabel(open.last());
    case u'%':
        if (open.isEmpty())
            return {};
        if (open.last().condition == Condition::AlwaysTrue) // from here on it needs its label
            open.last().condition = Condition::Tested;
        return endLabel(open.last());
    case u'&':
        if (state.Listabucles.isEmpty()) {
            block.message = loopMissing;
            return {};
        }
        return localLabel(state.Listabucles.last().row, u'Q');
    case u'9':
        if (before.endsWith(u"<.1.>,"))
            return skipLabel(block, state);
        [[fallthrough]];
    default:
        return localLabel(block.number, mark);
    }
}

/// "DBNZ <_&_>" closes a loop: its variable and its start are put behind the instruction.
QString closeLoop(QStringView before, Block &block, GeneratorState &state) {
    if (state.Listabucles.isEmpty()) {
        block.message = loopMissing;
        return {};
    }
    state.forgetIndex();
    const OpenLoop loop = state.Listabucles.takeLast();
    if (!state.Etiquetaspendientes.isEmpty() && state.Etiquetaspendientes.last().row > loop.row)
        block.message = u"FALTA EL FIN DE UN BLOQUE CONDICIONAL ANTES DE ESTE DISPOSITIVO"_s;
    return before % loop.variable % u',' % localLabel(loop.row, u'W') % u"\r\n"
           % localLabel(loop.row, u'Q') % u':';
}

/// A line that is not enabled passes over the structure that its last block opens, too.
void skipWithStructure(OpenStructure &structure, GeneratorState &state) {
    structure.skips = std::exchange(state.Etiquetasalto, {});
    if (structure.condition == Condition::AlwaysTrue)
        structure.condition = Condition::Tested;
}

} // namespace

QString localLabel(int row, QChar suffix) {
    return u"LI"_s + zeroPadded(row, 4) + suffix + u'_';
}

QString skipLabel(const Block &block, GeneratorState &state) {
    if (!block.hasEnabler || block.nextLevel <= block.level)
        return localLabel(block.number, u'9');
    state.Etiquetasalto.append(localLabel(block.number, u'J'));
    return state.Etiquetasalto.last();
}

OpenStructure *structureOpenedBy(const Block &block, GeneratorState &state) {
    QList<OpenStructure> &open = state.Etiquetaspendientes;
    return !open.isEmpty() && open.last().row == block.number ? &open.last() : nullptr;
}

QString blockEnd(Block &block, GeneratorState &state) {
    QStringList labels;
    if (!state.Etiquetasalto.isEmpty()) {
        if (!block.hasEnabler) {
            block.message =
                u"ERROR LA COMBINACION DE DISPOSITIVOS ... CORRIJALO. ESTE NO PUEDE IR DETRAS DE "
                "UNO CON HABILITADOR: PONGALO EN SU PROPIA LINEA"_s;
            return {};
        }
        if (OpenStructure *structure = structureOpenedBy(block, state))
            skipWithStructure(*structure, state);
        else if (block.level > block.nextLevel)
            labels = std::exchange(state.Etiquetasalto, {});
    }
    const QString own = localLabel(block.number, u'9');
    if (block.code.contains(own) || !labels.isEmpty())
        state.forgetIndex();
    labels.append(own); // by it a fault that the assembler finds is traced to its block
    return labels.join(u":\r\n"_s) + u':';
}

void resolveLabel(QString &line, Block &block, GeneratorState &state) {
    if (line == u"TRUE,<_*_>" || line == u"FALSE,<_*_>") {
        const bool holds = line.startsWith(u'T');
        state.Etiquetaspendientes.append(
            {block.number, holds ? Condition::AlwaysTrue : Condition::AlwaysFalse});
        line.clear();
        return;
    }
    const qsizetype start = line.indexOf(u"_>") - 3;
    if (start < 0 || !QStringView(line).sliced(start).startsWith(u"<_"))
        return;
    const QChar mark = line[start + 2];
    const QStringView before = QStringView(line).first(start);
    const QStringView after = QStringView(line).sliced(start + markLength);
    if (start == 0 && after.startsWith(u':'))
        line = define(mark, after.sliced(1), block, state);
    else if (mark == u'&' && before.contains(u"DBNZ"))
        line = closeLoop(before, block, state);
    else
        line = before % reference(mark, before, block, state) % after;
}

const OpenStructure *unreachableStructure(const GeneratorState &state) {
    const QList<OpenStructure> &open = state.Etiquetaspendientes;
    const auto found = std::find_if(open.crbegin(), open.crend(), [](const OpenStructure &each) {
        return each.condition == Condition::AlwaysFalse;
    });
    return found == open.crend() ? nullptr : &*found;
}
