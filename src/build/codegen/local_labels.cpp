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

bool hasEnabler(const GeneratorState &state) {
    return state.Argumento[argument::blockClass].startsWith(u'H', Qt::CaseInsensitive);
}

/// Closes the innermost structure. One that needed no test has no label.
QString closeStructure(GeneratorState &state, QStringView rest) {
    const OpenStructure structure = state.Etiquetaspendientes.takeLast();
    return structure.condition == Condition::Tested ? endLabel(structure) % u':' % rest : QString();
}

/// The end of what runs when the condition holds, and the start of what runs when it does not.
QString startAlternative(int number, GeneratorState &state, QStringView rest) {
    QList<OpenStructure> &open = state.Etiquetaspendientes;
    if (open.last().condition != Condition::Tested) {
        const bool wasTrue = open.last().condition == Condition::AlwaysTrue;
        open.last().condition = wasTrue ? Condition::AlwaysFalse : Condition::AlwaysTrue;
        return {};
    }
    const OpenStructure alternative{.row = number};
    const QString code = instructions(u"BRA %1"_s, {endLabel(alternative)}) % u"\r\n"
                         % endLabel(open.takeLast()) % u':' % rest;
    open.append(alternative);
    return code;
}

QString define(QChar mark, QStringView rest, Block &block, GeneratorState &state) {
    const int number = block.number;
    state.forgetIndex();
    if ((mark == u'*' || mark == u'#') && state.Etiquetaspendientes.isEmpty()) {
        block.message = conditionMissing;
        return {};
    }
    switch (mark.unicode()) {
    case u'*':
        return closeStructure(state, rest);
    case u'#':
        return startAlternative(number, state, rest);
    case u'&':
        state.Listabucles.append({state.Argumento[2], number});
        return localLabel(number, u'W') % u':' % rest;
    default:
        return localLabel(number, mark) % u':' % rest;
    }
}

/// A bit that enables the first block of a line enables the blocks behind it too.
bool enablesLine(QStringView before, const Block &block, const GeneratorState &state) {
    return block.nextLevel > block.level && before.endsWith(u"<.1.>,") && hasEnabler(state);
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
        if (enablesLine(before, block, state)) {
            state.Etiquetasalto.append(localLabel(block.number, u'J'));
            return state.Etiquetasalto.last();
        }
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
    return before % loop.variable % u',' % localLabel(loop.row, u'W') % u"\r\n"
           % localLabel(loop.row, u'Q') % u':';
}

} // namespace

QString localLabel(int row, QChar suffix) {
    return u"LI"_s + zeroPadded(row, 4) + suffix + u'_';
}

QString blockEnd(Block &block, GeneratorState &state, const QString &code) {
    QStringList labels;
    if (!state.Etiquetasalto.isEmpty()) {
        if (!hasEnabler(state)) {
            block.message = u"ERROR LA COMBINACION DE DISPOSITIVOS ... CORRIJALO"_s;
            return {};
        }
        if (block.level > block.nextLevel)
            labels = std::exchange(state.Etiquetasalto, {});
    }
    const QString own = localLabel(block.number, u'9');
    const bool isTarget = code.contains(own);
    if (isTarget || !labels.isEmpty())
        state.forgetIndex();
    if (isTarget || labels.isEmpty())
        labels.append(own);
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
