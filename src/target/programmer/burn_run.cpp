#include "target/programmer/burn_run.h"

#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"

BurnRun::BurnRun(Grabacion61 &link, Pipe pipe) : loader(link, pipe), m_link(link), m_pipe(pipe) {}

BurnResult BurnRun::perform(const std::function<QString()> &work) {
    m_link.stopRequested = false;
    try {
        const QString text = work();
        return {.succeeded = true, .erased = m_erased, .text = text};
    } catch (const BurnFailure &failure) {
        const QString chip = m_erased                              ? burnText::leftEmpty
                             : failure.text == burnText::cancelled ? burnText::untouched
                                                                   : QString();
        return {.erased = m_erased, .text = burnText::followedBy(failure.text, chip)};
    }
}

void BurnRun::beginErasing() {
    heedStop();
    m_link.Progr = {};
    m_erased = true;
}

void BurnRun::heedStop() {
    if (!std::exchange(m_link.stopRequested, false))
        return;
    const QString question =
        u"El Microcontrolador Quedará Sin Programa. ¿Desea Detener la Grabación?"_s;
    if (!m_erased || confirmBurning(m_link, question))
        throw BurnFailure{burnText::cancelled};
}

void BurnRun::write(int address, const QByteArray &bytes) {
    const Loader::Outcome outcome = loader.write(address, bytes);
    if (outcome == Loader::Outcome::Silent)
        failSilent();
    if (outcome == Loader::Outcome::Differs)
        throw BurnFailure{burnText::pageRefused(address)};
    advance(bytes.size());
}

bool BurnRun::holds(int address, const QByteArray &bytes) {
    const Loader::Outcome outcome = loader.compare(address, bytes);
    if (outcome == Loader::Outcome::Silent)
        failSilent();
    advance(bytes.size());
    return outcome == Loader::Outcome::Done;
}

void BurnRun::failSilent() {
    const bool linkLives = m_pipe == Pipe::Board ? m_link.accepts(boardCommand::traceOff)
                                                 : m_link.context.port.isOpen();
    throw BurnFailure{linkLives ? burnText::chipSilent : burnText::programmerSilent, true};
}

void BurnRun::advance(qsizetype bytes) {
    m_done = std::min(m_done + int(bytes), m_total);
    if (m_total > 0)
        m_link.context.busy.progress(m_done, m_total);
}

int projectKey(const Sistema61 &sistema) {
    return twosComplement(hexadecimalNumber(mid(sistema[cell::encryptedCode], 2)), 16);
}

int dataEndOf(const Sistema61 &sistema) {
    const int length = wholeNumber(sistema[cell::initialDataLength]);
    return twosComplement(hexadecimalNumber(sistema[cell::romStart]), 16) + length
           - length % Image::pageLength;
}

ArrayPlace arrayPlaceOf(const Image &image, const LinkContext &context) {
    const int first = twosComplement(hexadecimalNumber(context.sistema[cell::romStart]), 16);
    const int reservedEnd = dataEndOf(context.sistema);
    const bool isPlanned = !context.servicios.assemblyMode;
    const int plannedEnd =
        isPlanned ? wholeNumber(context.prepared.figures.value(u"dataEnd"_s)) : first;
    const QList<int> pages = image.pages(first, std::max(reservedEnd, plannedEnd) - 1);
    if (pages.isEmpty())
        return {.start = isPlanned || reservedEnd > first ? ArrayPlace::First : ArrayPlace::Unknown,
                .end = first};
    return {.start = pages.first() == first ? ArrayPlace::First : ArrayPlace::Later,
            .end = pages.last() + Image::pageLength};
}

bool confirmBurning(Grabacion61 &link, const QString &question) {
    return link.context.prompts.message({.text = question,
                                         .buttons = Prompts::Buttons::YesNo,
                                         .icon = Prompts::Icon::Exclamation,
                                         .caption = Aplicacion::Aplicacion,
                                         .cautious = true})
           == Prompts::Answer::Yes;
}
