#include "build/codegen/routine_run.h"

#include "build/codegen/assembly_line.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/macro_language.h"
#include "build/codegen/module_operands.h"
#include "build/codegen/operand_tokens.h"
#include "build/codegen/row_conditions.h"
#include "build/templates/conditions.h"
#include "model/program/editable_devices.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"

#include <QRegularExpression>
#include <QStringBuilder>

#include <algorithm>

namespace {

constexpr QStringView endOfBlock = u"<_9_>:";

/// The lines of a routine still to be worked on. Lines can be put in front of them.
class RoutineLines {
public:
    explicit RoutineLines(QStringView routine) : m_routine(routine) {}

    std::optional<QString> next() {
        if (!m_front.isEmpty())
            return m_front.takeLast();
        if (m_routine.isEmpty())
            return {};
        const qsizetype end = m_routine.indexOf(lineEnd);
        const QString line = (end < 0 ? m_routine : m_routine.first(end)).toString();
        m_routine = end < 0 ? QStringView() : m_routine.sliced(end + lineEnd.size());
        return line;
    }
    void putInFront(const QString &line) {
        if (!line.isEmpty())
            m_front.append(line);
    }
    void skipNext(QStringView beginning) {
        if (const std::optional<QString> line = next(); line && !line->startsWith(beginning))
            m_front.append(*line);
    }
    void replaceAll(QStringView line) {
        m_front = {line.toString()};
        m_routine = {};
    }

private:
    QStringList m_front; ///< the next one last
    QStringView m_routine;
};

/// The last argument of an editable device is the key of its block, "[MEBFXGNN_]". Only a device
/// that asks for the kinds of its operands can know that one is negated.
bool hasNegatedOperand(const QString &arguments) {
    static const QRegularExpression negated(uR"(\[ME.[A-Z]*[CGV][A-Z]*_\])"_s);
    return arguments.contains(negated);
}

/// The number of the last argument that the lines of a device use. Comments may speak of others.
int argumentsOf(const QString &device) {
    int last = 0;
    for (const QStringView line : device.tokenize(lineEnd)) {
        const QStringView code = line.chopped(AssemblyLine::parse(line).comment.size());
        for (const QStringView part : code.split(u"<ARG").sliced(1))
            last = std::max(last, wholeNumber(left(part, 1)));
    }
    return last;
}

/// What a device does.
QString workOf(const QString &device) {
    return workingLines(device.section(lineEnd, 1)).join(u'\n'); // behind the title
}

/// Another device has the same name, and does something else.
bool isAmbiguousDevice(const QString &devices, const QString &name) {
    const QStringList found = devicesNamed(devices, name);
    return std::ranges::any_of(
        found, [&](const QString &device) { return workOf(device) != workOf(found.first()); });
}

/// Where the output of a call finds what the module answers.
Registers answerTakenBy(const QString &call) {
    Registers taken = 0;
    for (const QStringView text : QStringView(call).tokenize(lineEnd)) {
        const AssemblyLine line = AssemblyLine::parse(text);
        taken = line.mnemonic == u"JSR" ? 0 : taken | effectsOf(line).reads;
    }
    return taken;
}

class RoutineRun {
public:
    RoutineRun(BuildContext &context, GeneratorState &state, TemplateServer &server, Block &block,
               QStringView routine)
        : m_context(context),
          m_state(state),
          m_template(server),
          m_block(block),
          m_lines(routine) {}

    void run() {
        while (const std::optional<QString> line = m_lines.next()) {
            expandLine(*line);
            if (m_block.message)
                return;
        }
        finish();
    }

private:
    static constexpr QStringView placesKept = u"MMM";

    void expandLine(const QString &source) {
        SourceLine line = SourceLine::split(source);
        const auto holds = [this](const QString &condition) { return conditionHolds(condition); };
        if (!m_conditions.obey(line.text, holds) && m_conditions.hold()) {
            replaceExpression(m_context, line.text);
            if (line.text.startsWith(endOfBlock))
                line.text = blockEnd(m_block, m_state);
            else
                expandText(line);
            if (m_block.message)
                return;
            obeyDirectives(line);
            write(line.text);
        }
        m_lines.putInFront(line.continuation);
    }

    bool conditionHolds(QString condition) {
        replaceExpression(m_context, condition);
        return Evaluacondicion(m_context, m_state.Argumento, m_block.row, condition);
    }

    void expandText(SourceLine &line) {
        const Form form = expandForm(m_context, m_state, m_block, line);
        if (form == Form::Refused) {
            m_lines.putInFront(line.alternative);
            line = {};
        } else if (form == Form::Done && line.text.startsWith(u':')) {
            m_lines.putInFront(line.continuation);
            m_lines.putInFront(line.text.sliced(1));
            line = {};
        }
        resolveLabel(line.text, m_block, m_state);
        replaceOperandTokens(line.text, m_state);
    }

    // --- Directives to the generator ---

    /// Cuts the line before a directive; answers what stands behind it.
    static std::optional<QString> take(QString &line, QStringView directive) {
        const qsizetype at = line.indexOf(directive);
        if (at < 0)
            return {};
        const QString behind = line.sliced(at + directive.size());
        line.truncate(at);
        return behind;
    }

    void obeyDirectives(SourceLine &line) {
        if (take(line.text, u";DEVICE_TRIM"))
            m_block.trimmable = true;
        if (take(line.text, u";DEVICE_NONE")) {
            line.text.clear();
            dropCode();
            endHere(line);
        }
        if (take(line.text, u";DEVICE_END"))
            endHere(line);
        if (take(line.text, u";DEVICE_ONLY")) {
            dropCode();
            endHere(line);
        }
        if (const auto behind = take(line.text, u";DEVICE_CLR")) {
            dropCode();
            line.text = *behind;
        }
        if (const auto call = take(line.text, u";DEVICE_FUNCTION=")) {
            line.continuation.clear();
            line.text = callDevice(*call);
        }
        if (const auto places = take(line.text, u";DEVICE_OUT="))
            m_places = left(*places, placesKept.size());
    }

    void dropCode() {
        m_block.code.clear();
        m_places = placesKept.toString();
        m_state.forgetIndex();
    }
    void endHere(SourceLine &line) {
        line.continuation.clear();
        m_lines.replaceAll(endOfBlock);
    }

    /// Calls a functional module or writes the code of an editable device: its name, a TAB, and its
    /// arguments with a TAB behind each.
    QString callDevice(const QString &call) {
        m_block.runsUsersCode = true;
        m_block.trimmable = false; // what the user's code needs is not known
        const qsizetype nameEnd = call.indexOf(u'\t', 1);
        if (nameEnd < 0)
            return refuse(u"ERROR EN EL FORMATO DEL DISPOSITIVO EDITABLE ... CORRIJALO"_s);
        if (call.startsWith(u"RUT") || call.startsWith(u"LOADVI"))
            return callModule(call);
        return editableDevice(call.first(nameEnd), call.sliced(nameEnd));
    }

    QString callModule(const QString &call) {
        constexpr qsizetype nameLength = 6; // "RUT161"
        constexpr QStringView error = u"ERROR: ";
        const Argumentos &arguments = m_state.Argumento;
        for (std::size_t input = 2;
             input < Programa61::operandCount && !call.startsWith(arguments[input]); ++input)
            checkCondition(arguments[input], m_block);
        const QString code = Cargaoperandos(m_context.sistema, arguments, left(call, nameLength));
        if (code.startsWith(error))
            return refuse(code.sliced(error.size()));
        QStringList transfers = code.split(lineEnd);
        transfers.removeIf([](const QString &line) { return line.contains(u"\tJSR\t"); });
        m_block.usedByCall = changedBy(transfers.join(lineEnd)) | answerTakenBy(code);
        m_lines.skipNext(u";DEVICE_OUT="); // the call knows better where the result is
        return code;
    }

    QString editableDevice(const QString &name, const QString &arguments) {
        const std::optional<QString> lines = deviceLines(m_context.programa, name);
        if (!lines)
            return refuse(u"EL DISPOSITIVO EDITABLE NO EXISTE ... EDITELO"_s);
        if (isAmbiguousDevice(m_context.programa.Devices, name))
            return refuse(
                u"HAY DOS DISPOSITIVOS %1 DISTINTOS. CAMBIE EL NOMBRE DE UNO"_s.arg(name));
        const QString work = workOf(findDevice(m_context.programa.Devices, name));
        if (hasNegatedOperand(arguments) && work.contains(u"<ARG") && !work.contains(u"<TIP"))
            return refuse(u"ESTE DISPOSITIVO EDITABLE NO ATIENDE OPERANDOS NEGADOS. "
                          "QUITE LA NEGACION"_s);
        // Behind them stands the key. A device that asks for kinds may do with fewer.
        if (const int needed = argumentsOf(*lines);
            needed > arguments.count(u'\t') - 2 && !work.contains(u"<TIP"))
            return refuse(u"EL DISPOSITIVO %1 NECESITA %2 OPERANDOS"_s.arg(name, decimal(needed)));
        const QString code =
            m_template.Rsistema(u"[[_MACRO_FUNCTION_]]" % arguments % lineEnd % *lines);
        if (code.startsWith(TemplateServer::message))
            return refuse(code.sliced(TemplateServer::message.size()));
        return code.endsWith(lineEnd) ? code.chopped(lineEnd.size()) : code;
    }

    QString refuse(const QString &message) {
        m_block.message = message;
        return {};
    }

    // --- The block's code ---

    void write(const QString &line) {
        if (line.isEmpty() || line == u"\t")
            return;
        // An instruction stands on the line of the label before it.
        if (line.startsWith(u'\t') && m_block.code.endsWith(u"_:\r\n"))
            m_block.code.chop(lineEnd.size());
        m_block.code += line % lineEnd;
    }

    void finish() {
        if (m_block.code.endsWith(lineEnd))
            m_block.code.chop(lineEnd.size());
        const ResultPlaces left{placeOfResult(0), placeOfResult(1)};
        const bool isReached = !unreachableStructure(m_state);
        if (!isReached) { // the blocks behind it in there still find its result
            dropCode();
            m_block = {.row = m_block.row, .number = m_block.number};
        }
        // A call that is never reached or never enabled has no code, but for a jump.
        m_block.runsUsersCode |=
            m_state.Argumento[argument::key].startsWith(u"[LL") && m_block.code.contains(u"SR\t");
        m_block.left = isReached ? left : ResultPlaces();
        m_state.Estadoresultado.replaceBy(left);
        if (m_places.endsWith(u'X') && m_places.size() == placesKept.size())
            m_state.forgetIndex();
        if (OpenStructure *structure = structureOpenedBy(m_block, m_state))
            structure->results = m_state.Estadoresultado;
    }

    QChar placeOfResult(qsizetype result) const {
        return result < m_places.size() && m_places[result] != u'M' ? m_places[result] : QChar();
    }

    BuildContext &m_context;
    GeneratorState &m_state;
    TemplateServer &m_template;
    Block &m_block;
    RoutineLines m_lines;
    Conditions m_conditions;
    /// The letters behind ";DEVICE_OUT=": the places of the block's boolean and of its data, "M"
    /// for a result that it does not have, and an "X" if the X register holds something else now.
    QString m_places = placesKept.toString();
};

} // namespace

void runRoutine(BuildContext &context, GeneratorState &state, TemplateServer &server, Block &block,
                QStringView routine) {
    RoutineRun(context, state, server, block, routine).run();
}
