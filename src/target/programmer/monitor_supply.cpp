#include "target/programmer/monitor_supply.h"

#include "target/programmer/board_language.h"
#include "target/programmer/burn_run.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"

using namespace std::chrono_literals;

namespace {

constexpr auto supplyRises = 100ms;

std::chrono::milliseconds offTime(const Grabacion61 &link) {
    return std::chrono::milliseconds(wholeNumber(link.context.sistema[cell::powerOffTime]));
}

void demand(Grabacion61 &link, const QByteArray &command) {
    if (!link.accepts(command))
        throw BurnFailure{burnText::programmerSilent};
}

} // namespace

MonitorSupply::MonitorSupply(Grabacion61 &link)
    : m_link(link),
      m_kind(link.Programador()     ? Kind::Board
             : offTime(link) <= 0ms ? Kind::Hand
                                    : Kind::Adapter),
      m_boardEchoes(link.peer.echoes) {}

void MonitorSupply::off() {
    if (m_kind == Kind::Hand)
        return ask(false);
    if (m_kind == Kind::Board) {
        leaveBridge();
        demand(m_link, boardCommand::supplyOff);
    } else {
        m_link.context.port.setRts(true); // no test voltage on a chip without supply
        m_link.context.port.setDtr(false);
    }
    constexpr auto shortest = 100ms;
    m_link.Retardo(std::max(offTime(m_link), shortest));
}

void MonitorSupply::onForMonitor(bool testVoltage) {
    if (m_kind == Kind::Board) {
        demand(m_link, boardCommand::monitorBridge);
        m_bridged = true;
    } else {
        on(testVoltage);
    }
    m_link.Retardo(supplyRises);
}

void MonitorSupply::removeTestVoltage() {
    if (m_kind != Kind::Board)
        m_link.context.port.setRts(true);
}

void MonitorSupply::restart() {
    off();
    if (m_kind == Kind::Board)
        demand(m_link, boardCommand::supplyOn);
    else
        on(false);
    m_link.Retardo(supplyRises);
}

void MonitorSupply::on(bool testVoltage) {
    m_link.context.port.setRts(!testVoltage);
    if (m_kind == Kind::Hand)
        ask(true);
    else
        m_link.context.port.setDtr(true);
}

void MonitorSupply::ask(bool on) {
    const QString text =
        on ? u"Encienda la Tarjeta y Pulse Aceptar"_s : u"Apague la Tarjeta y Pulse Aceptar"_s;
    if (m_link.context.prompts.message({.text = text,
                                        .buttons = Prompts::Buttons::OkCancel,
                                        .icon = Prompts::Icon::Information,
                                        .caption = Aplicacion::Aplicacion})
        != Prompts::Answer::Ok)
        throw BurnFailure{burnText::cancelled};
}

/// The board ends the bridge when this computer has been silent for two seconds, and says so.
void MonitorSupply::leaveBridge() {
    if (!std::exchange(m_bridged, false))
        return;
    m_link.Purgapuerto();
    m_link.ComReceiver(1, 2500ms);
    m_link.peer.echoes = m_boardEchoes;
}
