#include "dialogs/comm/terminaldialogo.h"

#include "model/configuration/environment_options.h"
#include "platform/numbers.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "target/trace/terminal_frames.h"
#include "workbench/workbench.h"

bool Terminaldialogo::load() {
    const Sistema61 &cells = sistema();
    const SerialPort &port = workbench().port;
    m_port = port.isOpen() ? port.number() : 0;
    const QString settings = cells[cell::terminalSettings];
    m_baud = settings.indexOf(u',') > 0 ? settings.section(u',', 0, 0) : u"9600"_s;
    m_view = cells[cell::terminalFormat];
    m_rts = cells[cell::modemSignals].contains(u'R');
    m_dtr = cells[cell::modemSignals].contains(u'D');
    return true;
}

void Terminaldialogo::describe(Dialogo61 &dialogo) {
    QStringList ports{u"NINGUNO"_s};
    for (int number = 1; number <= SerialPorts::count; ++number)
        ports += u"COM"_s + decimal(number);
    const QStringList bauds =
        u"150,300,600,1200,2400,4800,9600,14400,19200,38400,57600,115200,128000"_s.split(u',');

    DialogPage &page = dialogo.page({}, u"Configuración del Terminal Serial"_s);
    page.combo(0, u"Puerto Serial para el Terminal"_s, ports, m_port)
        .note(0, workbench().ports.device(m_port));
    page.combo(1, u"Tasa de Baudios"_s, bauds, m_baud);
    page.combo(2, u"Formato de Recepción Serial"_s, receiveViewNames(), m_view);
    page.check(0, u"RTS Activado"_s, m_rts);
    page.check(1, u"DTR Activado"_s, m_dtr).beside();
    page.apply();
}

bool Terminaldialogo::store() {
    Sistema61 &cells = sistema();
    cells.set(cell::modemSignals, m_rts && m_dtr ? u"R,D"_s
                                  : m_rts        ? u"R"_s
                                  : m_dtr        ? u"D"_s
                                                 : QString());
    const bool isView = receiveViewNames().join(u',').contains(m_view);
    cells.set(cell::terminalFormat, isView ? m_view : u"COMBINADO"_s);
    reopenPort();
    storeEnvironmentOptions(cells, workbench().settings);
    return true;
}

void Terminaldialogo::reopenPort() {
    Workbench &bench = workbench();
    bench.port.close();
    if (m_port > 0 && m_port != bench.port.number())
        forgetPort(*bench.programmer); // the programmer has not moved with the terminal
    // The terminal stops listening before a message can say that the port does not open.
    emit bench.servicios.configurationChanged();
    const int baud = wholeNumber(m_baud);
    if (!bench.port.setNumber(m_port).isEmpty() || !bench.programmer->Controlpuerto(true, baud))
        return;
    sistema().set(cell::terminalSettings, decimal(baud) + u",N,8,1"_s);
    emit bench.servicios.configurationChanged();
}
