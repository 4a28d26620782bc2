#include "target/programmer/bootloader_burner.h"

#include "target/programmer/burn_texts.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/stored_data.h"

namespace {

/// Pages that follow each other.
struct PageRun {
    int first, last;
};

QList<PageRun> runsOf(const QList<int> &pages) {
    QList<PageRun> runs;
    for (const int page : pages) {
        if (runs.isEmpty() || runs.last().last + 1 != page
            || page - runs.last().first >= BurnRun::longestComparison)
            runs.append({page, page});
        runs.last().last = page + Image::pageLength - 1;
    }
    return runs;
}

/// Burns one chip. Nothing that is found out here goes for the next.
class BootloaderBurner {
public:
    BootloaderBurner(Grabacion61 &link, const BurnJob &job) : m_link(link), m_job(job) {}

    BurnResult burn() {
        BurnResult result = m_run.perform([this] { return bringImage(); });
        if (result.succeeded) {
            m_link.Progr = m_stored.image;
            m_link.arraysOfProgr = m_job.arrays;
            m_link.missedBootloader = m_missedBootloader;
        } else if (result.erased && m_remarks.contains(burnText::backupErased)) {
            // The next burn won't know that there was one.
            result.text = burnText::followedBy(result.text, burnText::backupErased);
        }
        const bool runs = result.erased
                              ? result.succeeded && m_job.sistema[cell::restartButton] != u"0"
                              : m_chip.statePage > 0 && m_session.hasProgram();
        if (runs && m_run.loader.start() && result.succeeded && isDirect(m_link))
            m_link.peer.baud = wholeNumber(m_job.sistema[cell::bootloaderLinkRate]);
        return result;
    }

private:
    QString bringImage() {
        m_session.enter();
        m_run.heedStop();
        checkLayout();
        if (m_session.hasProgramOfAnother(m_job.key))
            m_session.demandConsent(
                u"La Tarjeta Tiene el Programa de Otro Proyecto. ¿Desea Reemplazarlo?"_s);
        tellOtherBootloader();
        m_stored = findStoredData(m_link, m_session, m_job);
        m_remarks += m_stored.remarks;

        QList<int> wanted = m_stored.image.pages(m_chip.firstPage, m_chip.statePage - 1);
        wanted.removeIf([this](int page) { return m_stored.pages.contains(page); });
        QList<int> changed = wanted;
        if (m_stored.knowsLastBurn)
            changed.removeIf([this](int page) { // the program may have changed its data since
                return page >= m_job.dataEnd && m_link.Progr.fillsAlike(m_stored.image, page);
            });
        if (!m_stored.hasBackup()) {
            changed = m_job.backup + changed;
            wanted = m_job.backup + wanted;
        }

        if (changed.isEmpty() && isComplete() && !firstDifference(wanted))
            return withRemarks(burnText::alreadyThere);
        if (!isDirect(m_link))
            m_run.loader.tryBoardsPace();
        std::optional<PageRun> difference = replacePages(changed, wanted);
        if (difference && changed != wanted)
            difference = replacePages(wanted, wanted);
        if (difference)
            throw BurnFailure{burnText::memoryDiffers(difference->first, difference->last)};
        completeProgram();
        return withRemarks(burnText::burned);
    }

    void checkLayout() const {
        const int state = m_chip.statePage;
        for (const auto &[first, last] :
             {PageRun{0, m_chip.firstPage - 1}, PageRun{state, state + Image::pageLength - 1}})
            if (const std::optional<int> address = m_job.image.firstFilled(first, last))
                throw BurnFailure{burnText::outsideChip(*address)};
        if (!m_job.image.fillsPage(m_session.jumpTable()))
            throw BurnFailure{burnText::noJumpTable};
    }

    /// The chip's own sets up the clock and the registers that can be written only once, as the
    /// program of its day wanted them. That may do, so the user hears of it once.
    void tellOtherBootloader() {
        const int first = m_chip.statePage + Image::pageLength;
        if (!m_job.image.fillsPage(first))
            return;
        const PageRun code = runsOf(m_job.image.pages(first, Image::lastAddress)).first();
        const QByteArray wanted = m_job.image.bytes(code.first, code.last);
        if (m_run.holds(code.first, wanted))
            return;
        m_missedBootloader = QByteArray::number(m_job.key) + wanted;
        if (m_missedBootloader != m_link.missedBootloader)
            m_remarks += burnText::otherBootloader;
    }

    QString withRemarks(const QString &text) const {
        return burnText::followedBy(text, m_remarks.join(u". "_s));
    }

    bool isComplete() const { return m_session.hasThisProgram(m_stored.image, m_job.key); }
    bool leavesData() const {
        return m_stored.place.end > m_chip.firstPage || m_stored.hasBackup();
    }

    std::optional<PageRun> replacePages(QList<int> sent, QList<int> wanted) {
        m_link.log(u"GRABANDO %1 DE %2 PAGINAS"_s.arg(sent.size()).arg(wanted.size()));
        m_run.expect((sent.size() + wanted.size() + 2) * Image::pageLength);
        m_run.beginErasing();
        noteData(false);
        if (leavesData()) {
            m_run.write(m_session.jumpTable(), ownersMark(m_job.key, m_stored.place.backup));
            noteData(true);
            sent.removeOne(m_session.jumpTable());
            wanted.removeOne(m_session.jumpTable());
        }
        for (const int page : sent) {
            m_run.heedStop();
            m_run.write(page, m_stored.image.page(page));
        }
        return firstDifference(wanted);
    }

    /// For the next burn, if this one is cut off. While the owner's mark does not stand in its
    /// place, the data may be anybody's. There are few such notes, so that hardly ever one has the
    /// sum of a page that lost its supply while it was erased.
    void noteData(bool marked) {
        DataPlace noted = m_stored.place;
        noted.hasOwner = marked;
        if (m_stored.hasBackup())
            noted.backup = DataPlace::UnknownBackup;
        m_run.write(m_chip.statePage, statePageOf(Image::noFingerprint, noKey, noted));
    }

    std::optional<PageRun> firstDifference(const QList<int> &pages) {
        m_link.log(u"VERIFICANDO"_s);
        for (const PageRun &run : runsOf(pages)) {
            m_run.heedStop();
            if (!m_run.holds(run.first, m_stored.image.bytes(run.first, run.last)))
                return run;
        }
        return {};
    }

    void completeProgram() {
        const int state = m_chip.statePage;
        if (leavesData())
            bringJumpTable();
        m_run.beginCompleting();
        m_run.write(state, statePageOf(m_stored.image.fingerprint(state), m_job.key, m_job.data));
        const std::optional<Identity> chip = m_run.loader.identify();
        if (!chip)
            m_run.failSilent();
        m_chip = *chip;
        if (!isComplete())
            throw BurnFailure{burnText::memoryDiffers(state, state + Image::pageLength - 1)};
    }

    void bringJumpTable() {
        noteData(false);
        const int first = m_session.jumpTable();
        const QByteArray table = m_stored.image.page(first);
        m_run.write(first, table);
        if (!m_run.holds(first, table))
            throw BurnFailure{burnText::memoryDiffers(first, m_chip.statePage - 1)};
    }

    Grabacion61 &m_link;
    const BurnJob &m_job;
    BootloaderSession m_session{m_link};
    BurnRun &m_run = m_session.run;
    Identity &m_chip = m_session.chip;
    StoredData m_stored;
    QByteArray m_missedBootloader; ///< behind the key; empty: the chip has the one that it should
    QStringList m_remarks;
};

/// A chip whose program does not listen is met only when it is switched on. That is worth waiting
/// for on a port that the user has chosen for it.
bool findsProgrammer(Grabacion61 &link) {
    if (!link.Programador())
        return isDirect(link);
    callProgram(link);
    return Consultafrecuencia(link) || findsAnew(link) || link.context.port.isOpen();
}

BurnResult burnWhatAnswers(Grabacion61 &link, const BurnJob &job) {
    while (true) {
        try {
            return BootloaderBurner(link, job).burn();
        } catch (const OtherChip &) {
        }
    }
}

} // namespace

BurnResult Quemarflash(Grabacion61 &link, const Image &image, BurnPages pages) {
    if (!link.Programador())
        searchProgrammer(link);
    if (!link.Portstate)
        return {.text = burnText::noProgrammer};
    if (!link.Controlpuerto(true)) {
        forgetPort(link);
        return {.text = burnText::portUnavailable};
    }
    const BurnResult result = findsProgrammer(link)
                                  ? burnWhatAnswers(link, BurnJob(link.context, image, pages))
                                  : BurnResult{.text = burnText::noProgrammer};
    if (!link.context.port.isOpen())
        forgetPort(link);
    link.Controlpuerto(false);
    return result;
}
