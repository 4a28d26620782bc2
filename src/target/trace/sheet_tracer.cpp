#include "target/trace/sheet_tracer.h"

#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"
#include "target/trace/frame_values.h"
#include "target/trace/trace_link.h"
#include "target/trace/traced_operands.h"

namespace {

TraceLink::Texts sheetTexts() {
    return {
        .noLength = u"NO  SE CONFIGURA LA FRECUENCIA, REINTENTE LA OPERACION"_s,
        .noResponse = u"PROGRAMADOR  NO  RESPONDE, REINTENTE LA OPERACION"_s,
        .noSpeed = u"PROGRAMADOR  NO  AJUSTA  FRECUENCIA, REINTENTE LA OPERACION"_s,
        .noPeriod = burnText::noBitTime,
        .overruns = u"HAY POSIBLE DESBORDAMIENTO EN EL TIEMPO DE EJECUCION DE LA TAREA"_s,
        .silence = u"NO HAY CONTACTO, REPROGRAME EL MICROCONTROLADOR"_s,
        .portGone = burnText::portUnavailable,
    };
}

} // namespace

struct SheetTracer::Run {
    Run(Grabacion61 &link, const Prepared &prepared)
        : trace(link, sheetTexts()), operands(link.context.sistema, prepared) {}

    TraceLink trace;
    TracedOperands operands;
    int recording = 0; ///< of the sheet, which the operands were matched with
};

SheetTracer::SheetTracer(Grabacion61 &link, SheetTrace &sheet) : m_link(link), m_sheet(sheet) {
    m_steps.setInterval(std::chrono::milliseconds(10));
    connect(&m_steps, &QTimer::timeout, this, &SheetTracer::step);
    connect(&link.context.servicios, &Servicios61::aboutToLeave, this, &SheetTracer::stop);
}

SheetTracer::~SheetTracer() = default;

void SheetTracer::Trazado(const Prepared &prepared) {
    m_run = std::make_unique<Run>(m_link, prepared);
    matchSheet();
    if (m_run->operands.isEmpty())
        return end(u"NO HAY VARIABLES DISPONIBLES PARA TRAZAR EN ESTA PAGINA"_s);
    if (const QString refusal = m_run->trace.start(); !refusal.isEmpty())
        return end(refusal);
    m_link.context.servicios.Mensaje(u"TRAZANDO LA MEMORIA DEL MICROCONTROLADOR"_s);
    m_steps.start();
}

void SheetTracer::step() {
    const std::optional<FrameCycle> cycle = m_run ? m_run->trace.step() : std::nullopt;
    if (!cycle)
        return;
    if (!cycle->complaint.isEmpty())
        return end(cycle->complaint);
    if (cycle->frame.isEmpty())
        return;
    if (m_run->recording != m_sheet.recordings())
        matchSheet();
    const SheetTrace::Sides values = m_run->operands.values(cycle->frame);
    if (std::exchange(m_sheet.values, values) != values)
        emit m_link.context.servicios.traced();
    emit framed(frameText(cycle->frame));
}

void SheetTracer::stop() {
    if (m_run)
        end(u"TRAZADO DETENIDO"_s);
}

void SheetTracer::matchSheet() {
    m_run->recording = m_sheet.recordings();
    m_run->operands.match(m_sheet.operands());
}

void SheetTracer::end(const QString &why) {
    Servicios61 &servicios = m_link.context.servicios;
    m_steps.stop();
    m_run.reset();
    m_sheet.Borratrzvalores();
    emit servicios.traced();
    servicios.releasePort(PortOwner::Trace);
    servicios.Mensaje(why);
}
