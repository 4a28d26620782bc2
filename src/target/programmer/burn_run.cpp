#include "target/programmer/burn_run.h"

#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"

BurnRun::BurnRun(Grabacion61 &link, Pipe pipe)
    : loader(link, pipe),
      confirmStop([&link](const QString &question) { return confirmBurning(link, question); }),
      m_link(link),
      m_pipe(pipe) {}

BurnResult BurnRun::perform(const std::function<QString()> &work) {
    m_link.stopRequested = false;
    try {
        const QString text = work();
        return {.succeeded = true, .erased = m_erased, .text = text};
    } catch (const BurnFailure &failure) {
        const QString chip = m_mayBeComplete                       ? burnText::mayBeComplete
                             : m_erased                            ? burnText::leftEmpty
                             : failure.text == burnText::cancelled ? burnText::untouched
                                                                   : QString();
        return {.erased = m_erased, .text = burnText::followedBy(failure.text, chip)};
    }
}

void BurnRun::beginErasing() {
    heedStop();
    m_link.Progr = {};
    m_erased = true;
    m_mayBeComplete = false;
}

void BurnRun::heedStop() {
    if (!std::exchange(m_link.stopRequested, false) || m_completes)
        return;
    const QString question =
        u"El Microcontrolador Quedará Sin Programa. ¿Desea Detener la Grabación?"_s;
    if (!m_erased || m_mayBeComplete || confirmStop(question))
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

namespace {

/// Of the data in the flash, as the build has planned them. It has not planned a text in assembler.
int plannedFigure(const LinkContext &context, const QString &name) {
    return context.servicios.assemblyMode ? 0 : wholeNumber(context.prepared.figures.value(name));
}

int backupMarkOf(const LinkContext &context) {
    const QList<int> pages = backupPagesOf(context);
    constexpr int marks = DataPlace::MostBackups - DataPlace::FirstBackup;
    return pages.isEmpty() ? DataPlace::NoBackup
                           : DataPlace::FirstBackup + pages.first() / Image::pageLength % marks;
}

} // namespace

QList<int> backupPagesOf(const LinkContext &context) {
    const int first = plannedFigure(context, u"dataEnd"_s);
    const int end = first + 2 * plannedFigure(context, u"backupArea"_s);
    QList<int> pages;
    for (int page = first; page < end; page += Image::pageLength)
        pages += page;
    return pages;
}

DataPlace dataPlaceOf(const Image &image, const LinkContext &context) {
    const int first = twosComplement(hexadecimalNumber(context.sistema[cell::romStart]), 16);
    const int end = std::max(dataEndOf(context.sistema), plannedFigure(context, u"dataEnd"_s));
    const QList<int> pages = image.pages(first, end - 1);
    const bool begins = pages.isEmpty() || pages.first() == first;
    return {.start = begins ? DataPlace::First : DataPlace::Later,
            .end = pages.isEmpty() ? first : pages.last() + Image::pageLength,
            .backup = backupMarkOf(context)};
}

bool confirmBurning(Grabacion61 &link, const QString &question) {
    return link.context.prompts.message({.text = question,
                                         .buttons = Prompts::Buttons::YesNo,
                                         .icon = Prompts::Icon::Exclamation,
                                         .caption = Aplicacion::Aplicacion,
                                         .cautious = true})
           == Prompts::Answer::Yes;
}
