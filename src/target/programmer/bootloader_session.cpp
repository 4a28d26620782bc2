#include "target/programmer/bootloader_session.h"

#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"

using namespace std::chrono_literals;

BootloaderSession::BootloaderSession(Grabacion61 &link)
    : run(link, isDirect(link) ? Pipe::Straight : Pipe::Board), m_link(link) {
    run.confirmStop = [this](const QString &question) { return confirm(question, true); };
}

void BootloaderSession::enter() {
    m_link.log(u"ENTRANDO AL BOOTLOADER"_s);
    for (int attempt = 0; attempt < 2; ++attempt) {
        isDirect(m_link) ? stopProgram() : resetThroughBoard();
        if (answers(1s) || (isDirect(m_link) && findsAnew(m_link) && answers(1s)))
            return;
    }
    if (!m_link.Programador()) { // it has never answered
        m_link.log(burnText::mayBeBlank);
        m_link.log(burnText::cableOfBootloader);
    }
    m_link.log(burnText::chipSilent);
    m_link.context.servicios.Mensaje(burnText::chipSilent);
    // By the clock: on the monitor's one wire each knock is its own answer, and takes longer.
    for (const Timer1::Time end = m_link.timer->now() + 10s; m_link.timer->now() < end;) {
        run.heedStop();
        if (answers(200ms))
            return;
    }
    run.failSilent();
}

bool BootloaderSession::confirm(const QString &question, std::optional<bool> ending) {
    const auto stateOfChip = [this] {
        return std::pair(steadySum(jumpTable()), steadySum(chip.statePage));
    };
    const auto asked = stateOfChip();
    const bool answer = confirmBurning(m_link, question);
    if (answer == ending)
        return answer;
    returnToBootloader();
    if (stateOfChip() != asked)
        throw OtherChip{};
    return answer;
}

void BootloaderSession::demandConsent(const QString &question) {
    if (!confirm(question, false))
        throw BurnFailure{burnText::cancelled};
}

void BootloaderSession::stopProgram() {
    callProgram(m_link);
    m_link.accepts(boardCommand::supplyOff);
}

void BootloaderSession::resetThroughBoard() {
    // A board that was left tracing would take bytes of a frame for a request of the tracer.
    const auto endTrace = [this] { return m_link.accepts(boardCommand::traceOff); };
    const auto setBitTime = [this] { return Ajustafrecuencia(m_link, bootloaderBitTime); };
    if (!endTrace() && !endTrace())
        throw BurnFailure{burnText::programmerSilent};
    if (!setBitTime() && !setBitTime())
        throw BurnFailure{burnText::noBitTime};
    if (!resetPulse(m_link))
        throw BurnFailure{burnText::programmerSilent};
}

bool BootloaderSession::answers(Timer1::Time patience) {
    const Timer1::Time end = m_link.timer->now() + patience;
    m_link.Purgapuerto();
    while (m_link.timer->now() < end) {
        if (!m_link.context.port.isOpen())
            run.failSilent();
        if (const auto identity = run.loader.knock() ? run.loader.identify() : std::nullopt) {
            chip = *identity;
            return true;
        }
    }
    return false;
}

/// It does not wait for as long as a person may think.
void BootloaderSession::returnToBootloader() {
    if (!run.loader.knock() || !run.loader.identify())
        enter();
}

/// One that came twice.
std::optional<int> BootloaderSession::steadySum(int page) {
    std::optional<int> last;
    return readSum(page, [&last](int sum) {
        return std::exchange(last, sum) == sum ? std::optional(sum) : std::nullopt;
    });
}

bool findsAnew(Grabacion61 &link) {
    const Peer peer = link.peer;
    const Board board = link.context.board;
    if (probe(link))
        return true;
    link.peer = peer;
    link.context.board = board;
    std::ignore = link.openPort();
    return false;
}
