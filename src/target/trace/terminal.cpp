#include "target/trace/terminal.h"

#include "target/programmer/grabacion61.h"
#include "target/trace/terminal_frames.h"

Terminal::Terminal(Grabacion61 &link) : m_link(link) {
    m_steps.setInterval(std::chrono::milliseconds(30));
    connect(&m_steps, &QTimer::timeout, this, &Terminal::step);
}

Terminal::~Terminal() {
    m_link.Controlpuerto(false);
}

void Terminal::Terminalserial() {
    // The dialog of the terminal may bring another port or speed, or none.
    connect(&m_link.context.servicios, &Servicios61::configurationChanged, this, &Terminal::listen);
    if (!listen())
        fail();
}

void Terminal::step() {
    const LinkContext &context = m_link.context;
    if (const QByteArray bytes = context.port.takeAll(); !bytes.isEmpty())
        emit received(receivedText(bytes, receiveViewOf(context.sistema[cell::terminalFormat])));
    if (!context.port.isOpen())
        fail();
}

void Terminal::send(const QByteArray &bytes) {
    if (!bytes.isEmpty() && !m_link.context.port.send(bytes).isEmpty())
        fail();
}

bool Terminal::listen() {
    const LinkContext &context = m_link.context;
    const QString settings = context.sistema[cell::terminalSettings];
    m_steps.stop();
    if (!context.port.isOpen() || !context.port.setSettings(settings).isEmpty())
        return false;
    context.servicios.Mensaje(u"PULSE CLICK DERECHO PARA INVOCAR LAS TRAMAS SERIALES ... "_s
                              + settings);
    m_steps.start();
    return true;
}

void Terminal::fail() {
    m_steps.stop();
    m_link.context.prompts.message({.text = u"Hay Errores en la Configuración del Puerto"_s,
                                    .icon = Prompts::Icon::Information,
                                    .caption = Aplicacion::Aplicacion});
}
