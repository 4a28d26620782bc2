#include "libraries/random/interpreter.h"

#include "libraries/random/operations.h"
#include "model/program/segments.h"

#include <algorithm>

namespace meaning {

namespace {

constexpr int statesOfSequence = 3;

class Interpreter {
public:
    Interpreter(const Program &program, const Drawing &blocks, Machine &machine)
        : m_program(program), m_blocks(blocks), m_machine(machine) {}

    /// A module finds its input in A.
    void run(std::optional<int> input = {}) {
        m_machine.forgetRegisters();
        m_machine.a = input;
        if (input)
            m_machine.data = input;
        while (m_at < m_blocks.size()) {
            step();
            ++m_at;
        }
    }

private:
    QString operation(qsizetype at) const { return m_blocks[at].code.first(2); }
    bool goesOn(qsizetype at) const {
        return at + 1 < m_blocks.size() && m_blocks[at + 1].level > level::first;
    }
    bool opens(qsizetype at) const {
        return u"JP JZ LA LO SC"_s.contains(operation(at)) && !goesOn(at);
    }

    void step() {
        const DrawnBlock &block = m_blocks[m_at];
        const QString name = operation(m_at);
        Operands operands(m_machine, block);
        if (block.level == level::first)
            restartDelaysWithin();
        const bool enabled = operands.isEnabled();
        if (!enabled && name != u"RT") { // that counter answers all the same
            const bool isQueue = name == u"DS" || (name == u"DC" && operands.count() == 3);
            if (isQueue && block.operands.first() != drawn::bit)
                m_machine.bit = false;
            passLineOver();
        } else if (name == u"WH")
            loop(operands);
        else if (name == u"LE")
            leaveStructure();
        else if (name == u"SC")
            select(operands);
        else if (name == u"LL") // its last boolean is the caller's, too
            Interpreter(m_program, m_program.routine, m_machine).run();
        else if (name == u"SE")
            runSequence(operands);
        else if (name == u"PE")
            run(m_program.states[stateNamed(operands.name(1))]);
        else if (block.code.endsWith(u"MM"))
            changeState(operands, name == u"CC");
        else if (operands.name(0).startsWith(statePrefix))
            compareState(operands);
        else if (name == u"LT" && operands.name(1).startsWith(u'E'))
            endStateRange(operands);
        else if (isDelay(m_at) && leavesState(m_at))
            delayEndOfState(operands);
        else if (name == u"FD" && !operands.isNegated(4) && leavesState(m_at))
            holdEndOfState(operands);
        else if (operations().contains(name))
            operations()[name](operands);
        else if (name != u"LP" && !holds(operands))
            leaveStructure();

        if (u"LL SC SE PE"_s.contains(name))
            m_machine.forgetRegisters();
        if (name == u"QT" && enabled) // uses its enabler up
            Operands(m_machine, {u"MB"_s + block.code[2], block.operands})
                .store(0, block.code[2] == u'C');
    }

    /// Of the sequence whose state this is.
    std::optional<int> ownSequence() const {
        for (int state = 0; state < m_program.states.size(); ++state)
            if (&m_program.states[state] == &m_blocks)
                return m_program.isLinked ? 0 : state / statesOfSequence;
        return {};
    }
    bool isOwn(const QString &sequence) const {
        return &m_machine.sequence(sequence)
               == &m_machine.sequences[std::size_t(ownSequence().value_or(0))];
    }
    bool hasFlags() const { return u"IR"_s.contains(m_program.forms[ownSequence().value_or(0)]); }
    bool isDelay(qsizetype at) const { return operation(at) == u"ND" || operation(at) == u"NL"; }
    bool isStateTimer(qsizetype at) const {
        return operation(at) == u"SD" && m_blocks[at].operands.first().startsWith(startsPrefix)
               && isOwn(m_blocks[at].operands.first());
    }
    /// The state ends by the output of this block.
    bool leavesState(qsizetype at) const {
        if (!ownSequence())
            return false;
        const QString &bit = m_blocks[at].operands.last();
        bool isWired = true; ///< the last result comes from it
        for (qsizetype next = at + 1; next < m_blocks.size(); ++next) {
            const DrawnBlock &block = m_blocks[next];
            const QString asked = block.operands.value(0);
            const bool goesOn = (asked == bit || (isWired && asked == drawn::bit))
                                && (hasFlags() || hasEnabler(block.code));
            isWired = goesOn;
            if (!goesOn && bit == drawn::bit)
                return false;
            if (goesOn && (block.code == u"CEBMM" || block.code == u"CCBMM")
                && isOwn(block.operands[1]))
                return true;
            if (!goesOn && !hasFlags())
                next = endOfBlock(next);
        }
        return false;
    }
    /// The same place when no block opens there, nor its alternative.
    qsizetype endOfBlock(qsizetype at) const {
        if (!opens(at) && operation(at) != u"LE")
            return at;
        for (int depth = 1; depth > 0;)
            depth += opens(++at) ? 1 : operation(at) == u"LP" ? -1 : 0;
        return at;
    }
    bool isWithinBlock() const {
        for (qsizetype start = 0; start < m_at; ++start)
            if (endOfBlock(start) > m_at)
                return true;
        return false;
    }

    bool knowsStart() const {
        const std::optional<int> own = ownSequence();
        return own && hasFlags() && m_machine.sequences[std::size_t(*own)].starts;
    }
    /// It waits each time. Only two forms know when a state begins; in the others it starts again
    /// when its time is over.
    void delayEndOfState(Operands &delay) {
        if (knowsStart())
            restart(delay, 0);
        else
            operations()[operation(m_at)](delay);
        if (!hasFlags() && !delay.isNegated(4) && delay.value(4))
            restart(delay, 1);
    }
    /// Nothing is left of the last time.
    void holdEndOfState(Operands &hold) {
        const bool input = hold.in(0);
        if (knowsStart() && !input)
            restart(hold, 0);
        else
            operations()[u"FD"_s](hold);
        if (!hasFlags() && input)
            hold.store(3, 0);
    }
    /// Those under a condition may not work in the first turn.
    void restartDelaysWithin() {
        qsizetype at = m_at;
        while (goesOn(at))
            ++at;
        if (!knowsStart() || !opens(at) || isWithinBlock())
            return;
        for (const qsizetype end = endOfBlock(at); at < end; ++at)
            if (((isDelay(at) || operation(at) == u"FD") && leavesState(at)) || isStateTimer(at)) {
                Operands delay(m_machine, m_blocks[at]);
                delay.store(3, 0);
                if (leavesState(at) && !delay.name(4).startsWith(u"[[")
                    && delay.name(4) != lampName)
                    delay.store(4, delay.isNegated(4));
            }
    }
    static void restart(Operands &delay, int output) {
        delay.store(3, 0);
        delay.out(output);
    }

    void passLineOver() {
        while (goesOn(m_at))
            ++m_at;
        if (opens(m_at))
            leaveStructure();
    }

    /// Goes to its alternative, or to its end.
    void leaveStructure() {
        for (int depth = 0; depth >= 0;) {
            ++m_at;
            if (opens(m_at))
                ++depth;
            else if (operation(m_at) == u"LP" || (operation(m_at) == u"LE" && depth == 0))
                --depth;
        }
    }

    bool holds(Operands &operands) {
        if (!operands.isBit(0))
            return countsToZero(operands);
        bool result = operands.in(0);
        if (operands.kind(1) == u'J' && result)
            operands.store(0, operands.isNegated(0));
        for (bool linked = operation(m_at) != u"JP";; linked = true, ++m_at) {
            Operands further(m_machine, m_blocks[m_at]);
            if (linked)
                result =
                    operation(m_at) == u"LA" ? result && further.in(1) : result || further.in(1);
            if (!goesOn(m_at))
                return result;
        }
    }

    bool countsToZero(Operands &operands) {
        const bool staysAtZero = operation(m_at) == u"JZ";
        const int count = staysAtZero ? std::max(operands.value(0) - 1, 0) : operands.value(0) - 1;
        const bool isInRegister = operands.kind(0) == u'F' && operands.name(0).startsWith(u"[[");
        if (staysAtZero || isInRegister)
            operands.leave(0, count);
        else
            operands.store(0, count);
        if (isInRegister)
            m_machine.forgetRegisters();
        return count == 0;
    }

    void select(Operands &operands) {
        const qsizetype first = m_at + 1;
        leaveStructure();
        const qsizetype selector = operands.value(0);
        if (selector >= m_at - first && operands.kind(1) == u'A')
            return;
        DrawnBlock item = m_blocks[first + (selector < m_at - first ? selector : 0)];
        if (const qsizetype shared = item.operands.indexOf(drawn::item); shared >= 0)
            item.operands[shared] = m_blocks[first].operands[shared];
        Operands chosen(m_machine, item);
        if (item.code == u"LLBM") {
            if (chosen.isEnabled() && chosen.name(0) == u"RUTINA")
                run(m_program.routine);
        } else if (item.code.endsWith(u"MM")) {
            changeState(chosen, item.code.startsWith(u"CC"));
        } else {
            chosen.store(1, chosen.value(0));
        }
    }

    // --- Other segments ---

    /// The caller's results are not lost, but the build lets nobody read them.
    void run(const Drawing &blocks) {
        const auto data = m_machine.data, bit = m_machine.bit;
        Interpreter(m_program, blocks, m_machine).run();
        m_machine.data = data;
        m_machine.bit = bit;
    }

    void runSequence(Operands &operands) {
        Sequence &sequence = m_machine.sequence(operands.name(0));
        sequence.starts = std::exchange(sequence.changed, false);
        run(m_program.states[sequence.state]);
    }
    static int stateNamed(const QString &name) { return name.last(1).toInt(); }
    void changeState(Operands &operands, bool calls) {
        Sequence &sequence = m_machine.sequence(operands.name(0));
        const Sequence before = sequence;
        const bool returns = operands.name(1).startsWith(returnPrefix);
        sequence.state = returns ? before.previous : stateNamed(operands.name(1));
        // The formats I and R know the first state from the start.
        sequence.changed = !returns || before.previousIsKnown
                           || u"IR"_s.contains(m_program.forms[before.state / statesOfSequence]);
        if (calls && (sequence.state != before.state || !sequence.changed)) {
            sequence.previous = before.state;
            sequence.previousIsKnown = true;
        }
    }
    void compareState(Operands &operands) {
        const int state = m_machine.sequence(operands.name(0)).state;
        const int other = stateNamed(operands.name(1));
        const QString name = operation(m_at);
        const bool isLong = u"RS"_s.contains(m_program.forms[state / statesOfSequence]);
        operands.leaveData(m_machine.stateValues[state], isLong);
        if (operands.kind(2) == u'P')
            m_machine.bit = state >= other;
        else
            operands.out(name == u"EQ"   ? state == other
                         : name == u"GT" ? state > other
                                         : state < other);
    }
    /// The state is the last result.
    void endStateRange(Operands &operands) {
        const int last = m_machine.stateValues[stateNamed(operands.name(1))];
        operands.out(*m_machine.bit && *m_machine.data <= last);
    }

    void loop(Operands &operands) {
        const QString code = m_blocks[m_at].code;
        if (code.endsWith(u'F')) {
            const int turns = operands.value(0);
            operands.store(1, turns);
            if (code == u"WHFF")
                operands.leaveData(turns, false);
            m_loops += m_at;
            if (turns == 0)
                leaveLoop();
        } else if (code != u"WHAA") {
            leaveLoop();
        } else {
            Operands start(m_machine, m_blocks[m_loops.last()]);
            start.store(1, start.value(1) - 1);
            if (start.value(1) == 0)
                m_loops.removeLast();
            else
                m_at = m_loops.last();
        }
    }

    void leaveLoop() {
        for (int depth = 0; depth >= 0;) {
            const QString code = m_blocks[++m_at].code;
            depth += code == u"WHAA" ? -1 : code == u"WHKF" || code == u"WHFF";
        }
        m_loops.removeLast();
    }

    const Program &m_program;
    const Drawing &m_blocks;
    Machine &m_machine;
    qsizetype m_at = 0;
    QList<qsizetype> m_loops; ///< where those begin that are running
};

} // namespace

QList<std::pair<int, Drawing *>> partsOf(Program &program) {
    constexpr int task = 1, moduleOfA = 1, interruptRoutine = segment::routines + 1;
    QList<std::pair<int, Drawing *>> parts{{task, &program.task}};
    for (int state = 0; state < program.states.size(); ++state)
        parts += {segment::firstState(state / statesOfSequence) + state % statesOfSequence,
                  &program.states[state]};
    parts += {segment::routines, &program.routine};
    parts += {interruptRoutine, &program.interrupt};
    parts += {segment::module(moduleOfA), &program.module};
    for (const auto &[segment, blocks] : program.others.asKeyValueRange())
        parts += {segment, &blocks};
    std::ranges::sort(parts, {}, &std::pair<int, Drawing *>::first);
    return parts;
}

void scan(const Program &program, Machine &machine) {
    machine.data = machine.bit = std::nullopt;
    machine.module = [&program, &machine](int a) {
        const auto data = machine.data, bit = machine.bit;
        Interpreter(program, program.module, machine).run(a);
        machine.data = data;
        machine.bit = bit;
        return machine.a.value();
    };
    Interpreter(program, program.task, machine).run();
}

} // namespace meaning
