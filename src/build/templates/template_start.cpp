#include "build/resources/converter.h"
#include "build/resources/display.h"
#include "build/resources/pins.h"
#include "build/resources/prepared.h"
#include "build/resources/routine_titles.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/state_machines.h"
#include "build/resources/timers.h"
#include "build/templates/conditioning.h"
#include "build/templates/template_server.h"

namespace {

void chooseTimerModes(Sistema61 &sistema) {
    for (const int row : {row::timers, row::timers + 1}) {
        Modotimer(sistema, {timer::captureEdge0, row}, timer::mode0);
        Modotimer(sistema, {timer::captureEdge1, row}, timer::mode1);
    }
}

} // namespace

void TemplateServer::start() {
    Sistema61 &sistema = m_context.sistema;
    Prepared &prepared = m_context.prepared;
    countTasks(sistema);
    layOutSlots(sistema);
    spreadTasks(sistema, m_context.programa, prepared.tasks);
    prepareForTemplate(m_context);
    chooseTimerModes(sistema);
    prepared.trace = {};
    Conformapuertos(sistema);
    Armarutinas(sistema, m_context.programa);
    tidyStates(sistema);
    const auto section = [this](const QString &title) {
        return m_context.libraries.Recuperalibreria(Library::Chip, title, TitleLine::Dropped);
    };
    const QString lines = section(u"[SISTEMA OPERATIVO]"_s);
    start(lines, section(u"[PROCEDIMIENTOS REUBICABLES]"_s));
    Armaplantillas(sistema);
    Armaparametrosadc(m_context);
}
