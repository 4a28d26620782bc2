#include "hardware.h"

#include "build/assembler/assembler_run.h"
#include "build/resources/trace_map.h"
#include "workbench/link_session.h"

namespace {

constexpr int passesBetweenEvents = 40;
constexpr int passesOfARun = 20;

} // namespace

Hardware::Hardware(Workbench &workbench, QRandomGenerator &random)
    : m_workbench(workbench), m_random(random), m_target(workbench, Road::Direct) {

    m_target.chip.reportFaultsTo([](gp32::Fault, const QString &) {}); // a monkey's programs
    m_target.meanwhile = [this, passes = 0]() mutable {
        if (m_workbench.busy.held() && m_target.link.timer->servesWindows
            && ++passes % passesBetweenEvents == 0)
            whileLinkWaits();
    };
}

bool Hardware::connect() {
    constexpr Road roads[]{Road::Direct, Road::Direct, Road::OldBoard, Road::NewBoard,
                           Road::Monitor};
    constexpr int usualCrystal = 32768;
    const Road road = roads[m_random.bounded(int(std::size(roads)))];
    m_target.connect(road);
    if (road == Road::Direct)
        m_target.set(cell::bootloaderMode, u"1 BootLoader Directo"_s);

    Image image;
    if (road == Road::Monitor) {
        m_target.wireForMonitor(usualCrystal);
    } else {
        m_target.set(cell::portNumber, u"AUTO"_s);
        chooseTracedVariables(road);
    }
    m_workbench.build.options.bootloader = true;
    const bool builds = !Generarcodhex(m_workbench);
    if (builds && road != Road::Monitor)
        image = readRecords(*Recuperacadena(imageFile(m_workbench.folders))).image;

    TestChip &chip = m_target.chip;
    chip.powerOff();
    chip.flash().setContents(image.bytes(TestTarget::firstFlash, Image::lastAddress));
    chip.run(10ms);
    chip.powerOn();
    chip.run(300ms);
    startLink(m_workbench);
    return builds;
}

void Hardware::chooseTracedVariables(Road road) {
    constexpr int mostTraced = 20;
    if (m_workbench.prepared.trace.text.isEmpty())
        Compilar(m_workbench);
    const QList<TracedVariable> variables = tracedVariables(m_workbench.prepared.trace);
    if (variables.isEmpty())
        return;
    m_target.set({group::tracing, row::fastGroup}, u"1"_s);
    m_target.set(cell::tracePin, road == Road::Direct ? QString() : u"D3"_s);
    m_target.set(cell::firstTraced, variables.first().name);
    m_target.set(cell::lastTraced, variables.value(mostTraced, variables.last()).name);
}

void Hardware::meddle() {

    const int byte = m_random.bounded(1, 40);
    switch (m_random.bounded(6)) {
    case 0:
        return m_target.faults->lose(byte);
    case 1:
        return m_target.faults->flip(byte);
    case 2:
        return m_target.faults->silenceAfter(byte);
    case 3:
        return m_target.faults->cutRepliesShort();
    default:
        return m_target.cable->pullOut();
    }
}

void Hardware::run() {
    if (m_workbench.busy.held() || m_workbench.servicios.portOwner() == PortOwner::Nobody)
        return;
    for (int pass = 0; pass < passesOfARun; ++pass)
        m_target.link.timer->pass();
}
