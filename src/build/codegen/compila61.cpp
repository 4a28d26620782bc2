#include "build/codegen/compila61.h"

#include "build/codegen/awaited_outputs.h"
#include "build/codegen/bus_calls.h"
#include "build/codegen/call_checks.h"
#include "build/codegen/clock_readers.h"
#include "build/codegen/code_writer.h"
#include "build/codegen/communication_checks.h"
#include "build/codegen/configuration_checks.h"
#include "build/codegen/extended_addresses.h"
#include "build/codegen/full_pulses.h"
#include "build/codegen/interrupt_checks.h"
#include "build/codegen/kept_pins.h"
#include "build/codegen/linked_conditions.h"
#include "build/codegen/name_checks.h"
#include "build/codegen/optional_pieces.h"
#include "build/codegen/placing.h"
#include "build/codegen/presentations.h"
#include "build/codegen/program_flow.h"
#include "build/codegen/service_checks.h"
#include "build/codegen/state_checks.h"
#include "build/codegen/unwritten_blocks.h"
#include "build/resources/flash_plan.h"
#include "build/resources/scan_groups.h"
#include "build/resources/trace_map.h"
#include "build/templates/alias_builder.h"
#include "build/templates/conditioning.h"
#include "build/templates/service_plans.h"
#include "model/configuration/defaults.h"
#include "model/program/rows.h"
#include "platform/numbers.h"

namespace {

constexpr QStringView noOscillator = u"FALTA LA FRECUENCIA DEL OSCILADOR";

CompileResult failed(const CompileFailure &failure) {
    return {u"ERROR: "_s + failure.text, failure.row};
}

/// The chip runs at the frequency that the programmer board measured, or that the user gave.
void setFrequencyTrim(Sistema61 &sistema, Board &board) {
    if (sistema[cell::frequencyTrim] == u"XTAL")
        return;
    if (sistema[cell::oscillatorTrim] != u"AUTO")
        board.trim = wholeNumber(sistema[cell::oscillatorTrim]);
    sistema.set(cell::frequencyTrim, decimal(board.trim));
}

/// A block that is switched off saves nothing, and neither does one that nobody runs, although it
/// gets its code.
void markBackup(BuildContext &context) {
    const Programa61 &programa = context.programa;
    const Segments running = runningSegments(context.sistema, programa, context.prepared.aliases);
    int marks = wholeNumber(context.sistema[cell::routinesUsed]);
    for (const CodedSheet &sheet : codedSheets(context.sistema, programa, context.prepared.aliases))
        for (const int row : sheet.rows)
            if (programa.Main(Programa61::OperandValue + 1, row) == u"[RUTINA_BACKUP]"
                || programa.Main(Programa61::OperandValue + 2, row) == u"[[SAVE_BACKUP]]") {
                marks |= usesBackup;
                if (running[std::size_t(segmentOfRow(programa, row))])
                    marks |= savesBackup;
            }
    context.sistema.set(cell::routinesUsed, decimal(marks));
}

/// Makes the configuration ready; answers what is wrong with it.
QString prepare(BuildContext &context, RoutineIndex &routines) {
    Sistema61 &sistema = context.sistema;
    if (const QString failure = checkPorts(sistema); !failure.isEmpty())
        return failure;
    sistema.set(cell::pasteBootloader, context.options.bootloader ? u"1"_s : QString());
    setFrequencyTrim(sistema, context.board);
    routines.read(
        context.libraries.Recuperalibreria(Library::Routines, u"[COMPILADORES PRESENTES]"_s));
    restoreChipFacts(sistema, context.libraries); // the clocks are worked out from them
    if (!conditionConfiguration(context))
        return noOscillator.toString();
    Armanombres(context);
    context.prepared.things = thingsOf(sistema, flashArraysOf(sistema));
    sistema.set(cell::displayTextsUsed, u"0"_s);
    sistema.set(cell::selectionsUsed, {});
    Marcausos(sistema, context.programa);
    markBackup(context);
    return checkTracing(sistema);
}

/// Variables may lie beyond the direct page.
bool unifiesMemory(const Sistema61 &sistema) {
    return sistema[cell::unifiedMemory] == u"1";
}

Interrupts interruptsOf(const Sistema61 &sistema) {
    return servesInterrupts(sistema) ? Interrupts::Served : Interrupts::None;
}

/// Writes the chip's template with the program in it.
void writeProgram(BuildContext &context, TemplateServer &server, GeneratorState &state,
                  CodeWriter &writer) {
    for (bool first = true; !writer.failure(); first = false) {
        const QString chunk = server.Rsistema();
        const QString problem =
            first ? Revisaconfiguracion(context.sistema, context.programa) : QString();
        if (!problem.isEmpty()) {
            writer.fail(problem);
        } else if (chunk == TemplateServer::endMarker) {
            return;
        } else if (chunk.startsWith(TemplateServer::message)) {
            writer.fail(chunk.sliced(TemplateServer::message.size()));
        } else if (!placeCode(chunk, context, state, writer)) {
            writer.text(chunk);
            if (unifiesMemory(context.sistema) && chunk.startsWith(u"VECTRS_:"))
                Marcaextendidas(context, chunk);
        }
    }
}

} // namespace

Compila61::Compila61(BuildContext &context, Busy &busy)
    : m_context(context), m_busy(busy), m_template(context) {}

const CompileResult &Compila61::compile() {
    if (!m_context.programa.marks.Compilable)
        return m_result;
    const Busy::Scope scope = m_busy.begin();
    if (!scope) {
        m_result = failed({Busy::refusal});
        return m_result;
    }
    // What the first compile of a program leaves in the configuration counts in the second one.
    if (std::exchange(Primeracompilacion, false)) {
        m_result = Compilaprograma();
        if (m_result.text.endsWith(noOscillator)) // the user has just left the question
            return m_result;
    }
    const QString tracedBytes = m_context.sistema[cell::tracedBytes];
    m_result = Compilaprograma();
    // The length of the traced frame goes into the code, and is known only behind it.
    if (m_result.succeeded && m_context.sistema[cell::tracedBytes] != tracedBytes
        && !ofAllGroups(m_context.sistema, group::tracing).isEmpty())
        m_result = Compilaprograma();
    return m_result;
}

const QString &Compila61::code() {
    if (m_result.succeeded)
        m_context.programa.marks.Compilable = false;
    return Textoensamblador;
}

CompileResult Compila61::Compilaprograma() {
    Textoensamblador.clear();
    m_context.prepared.Errorconfigura.clear();
    discardOpenChain(m_context.programa);
    m_busy.announce(u"PREPARANDO LAS VARIABLES DE APLICACION ..."_s);
    if (const QString failure = prepare(m_context, m_routines); !failure.isEmpty())
        return failed({failure});
    if (const auto failure = checkNames(m_context))
        return failed(*failure);
    if (const auto failure = markClockReaders(m_context))
        return failed(*failure);

    m_template.start();
    if (const QString refusal = planServices(m_context); !refusal.isEmpty())
        return failed({refusal});
    markStartReaders(m_context);
    markAwaitedOutputs(m_context);
    markBusCalls(m_context);
    markFullPulses(m_context);
    markPresentations(m_context);
    markKeptPins(m_context);
    if (const QString refusal = checkServiceRoutines(m_context); !refusal.isEmpty())
        return failed({refusal});
    if (const auto failure = checkServicesOfBlocks(m_context))
        return failed(*failure);
    if (const auto failure = checkStatesOfBlocks(m_context))
        return failed(*failure);
    if (const auto failure = checkCallsOfBlocks(m_context))
        return failed(*failure);
    if (const auto failure = checkCommunicationOfBlocks(m_context))
        return failed(*failure);

    m_busy.announce(u"COMPONIENDO EL CODIGO ENSAMBLADOR ..."_s);
    GeneratorState state;
    if (const auto shared = m_routines.find(RoutineIndex::sharedKey))
        state.sharedRoutines = shared->body.toString() + lineEnd;
    RowExpander expander(m_context, state, m_routines, m_template);
    CodeWriter writer(m_context, state, expander, m_busy);
    writeProgram(m_context, m_template, state, writer);
    Textoensamblador = withoutUnusedPieces(writer.take());
    if (writer.failure())
        return failed(*writer.failure());
    if (const auto failure = checkAllBlocksWritten(m_context, writer))
        return failed(*failure);

    m_busy.announce(u"CODIGO ENSAMBLADOR PREPARADO"_s);
    if (unifiesMemory(m_context.sistema))
        Textoensamblador = Reemplazaextendidos(Textoensamblador, interruptsOf(m_context.sistema));
    if (const QString &error = m_context.prepared.Errorconfigura; !error.isEmpty()) {
        CompileResult result = failed({error, writer.faultyRow()});
        result.failedRoutine = m_context.prepared.faultyRoutine;
        return result;
    }
    completeTraceMap(m_context.sistema, m_context.prepared.trace);
    if (const QString failure = checkTracedFrame(m_context.sistema); !failure.isEmpty())
        return failed({failure});
    return {.text = u"Compilacion Exitosa"_s, .succeeded = true};
}
