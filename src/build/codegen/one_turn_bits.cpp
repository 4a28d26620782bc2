#include "build/codegen/one_turn_bits.h"

#include "build/codegen/operand_use.h"
#include "build/resources/keypad.h"
#include "build/resources/state_machines.h"
#include "model/program/segments.h"
#include "model/program/wires.h"

#include <QRegularExpression>

#include <algorithm>

OneTurnBits::OneTurnBits(const BuildContext &context)
    : m_context(context), m_given(flagsOfKeyEdges(context.sistema)) {
    m_given += u'[' + context.sistema[cell::coldStartFlag] + u']';
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        m_given += stateFlagsOf(context.sistema, sequence);
    const Programa61 &programa = context.programa;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index)
            if (const QString &name = programa.Main(Programa61::OperandValue + index, row);
                OperandUse::of(programa, row, index).writes && !isWire(name))
                m_writers[name] += row;
}

bool OneTurnBits::has(const QString &name, int depth) const {
    constexpr int deepest = 4;
    if (const auto writers = m_writers.constFind(name); writers != m_writers.cend())
        return depth < deepest
               && std::ranges::all_of(*writers, [&](int row) { return areMadeBy(row, depth + 1); });
    static const QRegularExpression edgeOrTick(u"^\\d,(?:FL[AD].[A-Z]_|CLOCK_)$"_s);
    return m_given.contains(name)
           || Aliastoreal(m_context.prepared.aliases, name).text.contains(edgeOrTick);
}

bool OneTurnBits::areMadeBy(int row, int depth) const {
    static const QStringList makers = u"FL FC RT PL"_s.split(u' ');
    const QString operation = operationOf(m_context.programa, row);
    const auto takesOne = [&](int index) {
        return kindInCode(m_context.programa, row, index) == u"B"
               && has(m_context.programa.Main(Programa61::OperandValue + index, row), depth);
    };
    return makers.contains(operation) || (operation == u"MB" && takesOne(0))
           || (operation == u"AN" && (takesOne(0) || takesOne(1)))
           || (operation == u"OR" && takesOne(0) && takesOne(1));
}
