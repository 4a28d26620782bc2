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

void demand(Grabacion61 &link, const QByteArray &command, int attempts = mostAttempts) {
    while (!link.accepts(command))
        if (--attempts == 0)
            throw BurnFailure{burnText::programmerSilent, true};
}

} // namespace

MonitorSupply::MonitorSupply(Grabacion61 &link)
    : m_link(link),
      m_kind(link.Programador()     ? Kind::Board
             : offTime(link) <= 0ms ? Kind::Hand
                                    : Kind::Adapter),
      m_boardEchoes(link.peer.echoes) {}

void MonitorSupply::off(const std::function<bool()> &isEnough) {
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
    m_link.Retardo(shortest);
    for (auto left = offTime(m_link) - shortest; left > 0ms && !isEnough(); left -= shortest)
        m_link.Retardo(std::min(left, shortest));
}

void MonitorSupply::onForMonitor(bool testVoltage, int baud) {
    if (m_kind == Kind::Board) {
        m_bridged = true; // perhaps only the reply is lost
        demand(m_link, boardCommand::monitorBridge, 1);
        m_link.peer.bridgedBaud = baud;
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
    off([this] { return m_link.stopRequested; });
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

/// The board says when the bridge has ended.
void MonitorSupply::leaveBridge() {
    using boardCommand::bridgeSilence, boardCommand::bridgeTolerance;
    if (!std::exchange(m_bridged, false))
        return;
    m_link.Purgapuerto();
    while (m_link.context.port.isOpen() && m_link.silentFor() < bridgeSilence + bridgeTolerance) {
        const bool done = m_link.ComReceiver(1) == bytesOf({boardReply::done});
        if (done && m_link.silentFor() > bridgeSilence - bridgeTolerance)
            break;
    }
    m_link.peer.echoes = m_boardEchoes;
    m_link.peer.bridgedBaud = 0;
}
