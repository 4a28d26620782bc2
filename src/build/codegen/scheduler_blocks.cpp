#include "build/codegen/scheduler_blocks.h"

#include "build/templates/expression.h"
#include "platform/numbers.h"

#include <algorithm>
#include <optional>

namespace {

/// "NORMAL=<#3242> + 1,A,SLOT" and the line behind it.
struct SchedulerDirective {
    QString type, count, kind, label, nextLine;

    static std::optional<SchedulerDirective> parse(const QString &text) {
        const qsizetype lineEnd = find(text, u"\r\n");
        const QString line = lineEnd > 0 ? left(text, lineEnd - 1) : text;
        const qsizetype equals = find(line, u"="), comma = find(line, u",", equals + 1),
                        secondComma = comma > 0 ? find(line, u",", comma + 1) : 0;
        if (equals == 0 || comma == 0 || secondComma == 0)
            return {};
        return SchedulerDirective{.type = left(line, equals - 1),
                                  .count = trim(mid(line, equals + 1, comma - equals - 1)),
                                  .kind = trim(mid(line, comma + 1, secondComma - comma - 1)),
                                  .label = trim(mid(line, secondComma + 1)),
                                  .nextLine = lineEnd > 0 ? mid(text, lineEnd + 2) : QString()};
    }
};

/// A scan group, as its blocks see it.
struct Group {
    int row;
    int firstTaskList;
    int firstSegment;
};

constexpr Group normal{row::normalGroup, 0, segment::normalTasks};
constexpr Group slow{row::slowGroup, 32, segment::slowTasks};

class SchedulerBlocks {
public:
    SchedulerBlocks(const SchedulerDirective &directive, BuildContext &context,
                    GeneratorState &state, CodeWriter &writer)
        : m_directive(directive),
          m_group(directive.type == u"NORMAL" ? normal : slow),
          m_context(context),
          m_state(state),
          m_writer(writer) {}

    void write(int count) {
        const QString &kind = m_directive.kind;
        if (kind == u"A") {
            for (int slot = 0; slot < std::min(count, segment::scanTasksPerGroup); ++slot)
                writeBlock(m_context.prepared.tasks[std::size_t(m_group.firstTaskList + slot)]);
        } else if (kind == u"T" || kind == u"E" || kind == u"V" || kind == u"Q") {
            m_state.Bloqueemitido =
                m_context.sistema.Interfaz(group::procedures, m_group.row).contains(kind);
            if (m_state.Bloqueemitido)
                writeBlock();
        } else {
            m_state.Contadorbloques = 0;
            m_state.Bloqueemitido = true;
            if (kind != u"I")
                writeBlock();
        }
    }

private:
    /// `tasks`: two digits for each task that runs in the block.
    void writeBlock(const QString &tasks = {}) {
        m_writer.label(m_directive.label + decimal(m_state.Contadorbloques));
        for (qsizetype at = 1; at < tasks.size(); at += 2)
            m_writer.segment(m_group.firstSegment + wholeNumber(mid(tasks, at, 2)));
        m_writer.line(m_directive.nextLine);
        ++m_state.Contadorbloques;
        m_state.Bloqueemitido = true;
    }

    const SchedulerDirective &m_directive;
    const Group &m_group;
    BuildContext &m_context;
    GeneratorState &m_state;
    CodeWriter &m_writer;
};

} // namespace

void writeSchedulerBlock(const QString &text, BuildContext &context, GeneratorState &state,
                         CodeWriter &writer) {
    const std::optional<SchedulerDirective> parsed = SchedulerDirective::parse(text);
    if (!parsed) {
        context.prepared.fail(u"DIRECTIVA INCORRECTA: BLOCK_"_s + text);
        return;
    }
    const SchedulerDirective &directive = *parsed;
    if (directive.type == u"JUMP") { // leads on from the block before it
        if (state.Bloqueemitido) {
            writer.line(u"\t\t"_s + directive.label);
            writer.line({});
        }
        return;
    }
    const int count = wholeNumber(Evaluacion(context, directive.count).text());
    SchedulerBlocks(directive, context, state, writer).write(count);
}
