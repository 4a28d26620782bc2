#include "target/programmer/bootloader_burner.h"

#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"

using namespace std::chrono_literals;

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

/// Program and bootloader may differ in their speed, and another programmer may have taken the
/// place of the last one. False: nobody answers at any speed, and all is as before.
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

/// Ends a burn whose user has connected another chip while he was asked something.
struct OtherChip {};

class BootloaderBurner {
public:
    BootloaderBurner(Grabacion61 &link, const Image &image, BurnPages pages)
        : m_link(link),
          m_sistema(link.context.sistema),
          m_image(image),
          m_pages(pages),
          m_run(link, isDirect(link) ? Pipe::Straight : Pipe::Board) {}

    BurnResult burn() {
        m_run.confirmStop = [this](const QString &question) { return confirm(question, true); };
        const BurnResult result = m_run.perform([this] { return bringImage(); });
        if (result.succeeded) {
            m_link.Progr = m_image;
            m_link.missedBootloader = m_missedBootloader;
        }
        const bool runs = result.erased
                              ? result.succeeded && m_sistema[cell::restartButton] != u"0"
                              : m_chip.statePage > 0 && m_chip.fingerprint != Image::noFingerprint;
        if (runs && m_run.loader.start() && result.succeeded && isDirect(m_link))
            m_link.peer.baud = wholeNumber(m_sistema[cell::bootloaderLinkRate]);
        return result;
    }

private:
    QString bringImage() {
        enterBootloader();
        m_run.heedStop();
        checkLayout();
        if (isForeign())
            demandConsent(u"La Tarjeta Tiene el Programa de Otro Proyecto. ¿Desea Reemplazarlo?"_s);
        tellOtherBootloader();
        findRemains();
        giveUpLostArrays();

        const QList<int> stored = storedPages();
        const bool knowsPages = dataAreToStay() && knowsChip(stored);
        const bool known = knowsPages && m_pages == BurnPages::Changed;
        if (m_programOnly)
            leaveDataOut(stored, knowsPages);
        QList<int> wanted = m_image.pages(m_chip.firstPage, m_chip.statePage - 1);
        wanted.removeIf([&](int page) { // the program may have stored something since
            return stored.contains(page) && (m_programOnly || (known && !isChanged(page)));
        });
        QList<int> changed = wanted;
        if (known)
            changed.removeIf([this](int page) { return page >= dataEnd() && !isChanged(page); });
        if (!keepsBackup()) {
            changed = m_backup + changed;
            wanted = m_backup + wanted;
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

    void enterBootloader() {
        m_link.log(u"ENTRANDO AL BOOTLOADER"_s);
        for (int attempt = 0; attempt < 2; ++attempt) {
            isDirect(m_link) ? stopProgram() : resetThroughBoard();
            if (meetsBootloader(1s)
                || (isDirect(m_link) && findsAnew(m_link) && meetsBootloader(1s)))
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
            m_run.heedStop();
            if (meetsBootloader(200ms))
                return;
        }
        m_run.failSilent();
    }

    void stopProgram() {
        callProgram(m_link);
        m_link.accepts(boardCommand::supplyOff);
    }

    void resetThroughBoard() {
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

    bool meetsBootloader(Timer1::Time patience) {
        const Timer1::Time end = m_link.timer->now() + patience;
        m_link.Purgapuerto();
        while (m_link.timer->now() < end) {
            if (!m_link.context.port.isOpen())
                m_run.failSilent();
            if (const auto chip = m_run.loader.knock() ? m_run.loader.identify() : std::nullopt) {
                m_chip = *chip;
                return true;
            }
        }
        return false;
    }

    void checkLayout() const {
        const int state = m_chip.statePage;
        for (const auto &[first, last] :
             {PageRun{0, m_chip.firstPage - 1}, PageRun{state, state + Image::pageLength - 1}})
            if (const std::optional<int> address = m_image.firstFilled(first, last))
                throw BurnFailure{burnText::outsideChip(*address)};
        if (!m_image.fillsPage(jumpTable()))
            throw BurnFailure{burnText::noJumpTable};
    }

    bool wasCutOff() const { return m_chip.fingerprint == Image::noFingerprint; }
    bool isForeign() const { return !wasCutOff() && m_chip.key != m_key; }

    void demandConsent(const QString &question) {
        if (!confirm(question, false))
            throw BurnFailure{burnText::cancelled};
    }

    /// An answer holds only for the chip whose state was read before the question. One may end the
    /// burn, whatever chip is there by then.
    bool confirm(const QString &question, std::optional<bool> ending = {}) {
        const auto stateOfChip = [this] {
            return std::pair(steadySum(jumpTable()), steadySum(m_chip.statePage));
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

    /// What the chip has of this very project. Of another's nothing may stay: its recipe would be
    /// taken for the own one, and its backup would start motors.
    void findRemains() {
        const DataPlace nothing{
            .start = DataPlace::First, .end = m_chip.firstPage, .backup = DataPlace::NoBackup};
        const bool hasData = dataEnd() > m_chip.firstPage || !m_backup.isEmpty();
        m_stored = isForeign() || (wasCutOff() && !hasData) ? nothing
                   : isComplete()                           ? m_data
                                                            : notedPlace();
        if (wasCutOff() && hasRemains())
            findOwner();
        // Earlier versions didn't note the place of the backup, so theirs stays.
        const bool looksThere =
            m_stored.backup == DataPlace::UnknownBackup || m_stored.backup == m_data.backup;
        m_stored.backup = looksThere ? m_data.backup : DataPlace::NoBackup;
    }

    /// Without this project's mark the data that a burn has left are another's, or nobody knows
    /// whose. Then the arrays may stay, if the user says so.
    void findOwner() {
        if (const std::optional<int> backup = markedBackup()) {
            if (*backup != DataPlace::UnknownBackup) // earlier versions have it in the state page
                m_stored.backup = *backup;
            m_stored.hasOwner = true;
            return;
        }
        const auto isFilled = [this](int page) { return !isBlank(page); };
        if (keepsBackup() && std::ranges::any_of(m_backup, isFilled))
            m_remarks += burnText::backupErased;
        m_stored.backup = DataPlace::NoBackup;
        if (!m_stored.hasOwner)
            return;
        if (hasRemains())
            demandConsent(u"La Tarjeta Tiene Datos de Otro Proyecto. ¿Desea Reemplazarlos?"_s);
        m_stored.end = m_chip.firstPage;
    }

    bool hasRemains() const { return m_stored.end > m_chip.firstPage || keepsBackup(); }
    bool keepsBackup() const { return m_stored.backup != DataPlace::NoBackup; }
    bool isBlank(int page) { return m_run.holds(page, Image().page(page)); }

    /// Stands in the place of the jump table until all else is burned, and tells whose data stay,
    /// and which backup. In the state page that would hide where the arrays lie: of either only a
    /// sum can be read.
    QByteArray markWith(int backup) const {
        return statePageOf(Image::noFingerprint, m_key, {.backup = backup});
    }

    std::optional<int> markedBackup() {
        return readSum(jumpTable(), [this](int sum) -> std::optional<int> {
            for (int backup = DataPlace::UnknownBackup; backup < DataPlace::MostBackups; ++backup)
                if (sum == crc16(markWith(backup)))
                    return backup;
            return {};
        });
    }

    int jumpTable() const { return m_chip.statePage - Image::pageLength; }

    /// It does not wait for as long as a person may think.
    void returnToBootloader() {
        if (!m_run.loader.knock() || !m_run.loader.identify())
            enterBootloader();
    }

    bool dataAreToStay() const { return m_pages == BurnPages::Changed || m_programOnly; }

    /// Whether `Progr` is what the chip was given last. Another run may have burned it, or the data
    /// that a burn of the program only has left. Then it can still be this very image; else the
    /// user says whether the data in the flash may go. So he does wherever no room is reserved for
    /// them.
    bool knowsChip(const QList<int> &stored) {
        Image &given = m_link.Progr;
        const bool knowsProgram = isGiven();
        QList<int> unknown = stored;
        if (knowsProgram && dataEndOf(m_sistema) > m_chip.firstPage)
            unknown.removeIf([&given](int page) { return given.fillsPage(page); });
        if (knowsProgram && (unknown.isEmpty() || m_programOnly))
            return true;
        if (isComplete()) {
            given = m_image;
            return true;
        }
        const auto mayGo = [this](int page) { return losesNothing(page, page); };
        if ((m_programOnly && !mayBeOthers()) || std::ranges::all_of(unknown, mayGo))
            return knowsProgram;
        if (replacesData()) {
            m_programOnly = false;
            return false;
        }
        Image kept = partOf(m_image, stored);
        if (knowsProgram)
            kept.add(given, m_stored.end, Image::lastAddress);
        given = kept;
        return true;
    }

    bool isGiven() const {
        const Image &given = m_link.Progr;
        return !given.isEmpty() && given.fingerprint(m_chip.statePage) == m_chip.fingerprint;
    }

    static Image partOf(const Image &image, const QList<int> &pages) {
        Image part;
        for (const int page : pages)
            part.add(image, page, page + Image::pageLength - 1);
        return part;
    }

    /// The arrays in which the chip's program may have stored something. The others get their data.
    /// A blank one counts, for the program may have erased it, unless an earlier version has left
    /// open whether it ever got its data.
    QList<int> storedPages() {
        QList<int> pages = m_image.pages(m_chip.firstPage, m_stored.end - 1);
        if (m_stored.start == DataPlace::Unknown)
            pages.removeIf([this](int page) { return isBlank(page); });
        if (pages.isEmpty() && m_data.end > m_chip.firstPage)
            m_stored.end = m_chip.firstPage;
        if (m_stored.end == m_chip.firstPage)
            m_stored.start = DataPlace::First;
        return pages;
    }

    /// A chip doesn't show its state page, but the sum of it. Behind the arrays may lie anything,
    /// such as the code of an earlier program. Unknown: all that is reserved may be data. So it is
    /// where earlier versions noted no arrays: they did that whenever nothing was reserved.
    DataPlace notedPlace() {
        const auto placeOf = [this](int sum) { return placeWithSum(sum); };
        const DataPlace unknown{.end = m_chip.firstPage};
        DataPlace place = readSum(m_chip.statePage, placeOf).value_or(unknown);
        if (place.start == DataPlace::Unknown && place.end == m_chip.firstPage)
            place.end = wasCutOff() ? dataEnd() : dataEndOf(m_sistema);
        return place;
    }

    /// What the sum of a page means. It has no sum of its own, so one that means nothing may have
    /// been changed on its way.
    template<typename Meaning>
    auto readSum(int page, const Meaning &meaningOf) -> decltype(meaningOf(0)) {
        std::optional<int> sum;
        for (int attempt = 0; attempt < mostAttempts; ++attempt) {
            sum = m_run.loader.sumOfPage(page);
            if (const auto meaning = sum ? meaningOf(*sum) : std::nullopt)
                return meaning;
        }
        if (!sum)
            m_run.failSilent();
        return {};
    }

    /// One that came twice.
    std::optional<int> steadySum(int page) {
        std::optional<int> last;
        return readSum(page, [&last](int sum) {
            return std::exchange(last, sum) == sum ? std::optional(sum) : std::nullopt;
        });
    }

    std::optional<DataPlace> placeWithSum(int sumOfStatePage) const {
        const int backups = wasCutOff() ? DataPlace::FirstBackup : DataPlace::MostBackups;
        for (int end = m_chip.firstPage; end <= m_chip.statePage; end += Image::pageLength)
            for (const auto start : {DataPlace::Unknown, DataPlace::First, DataPlace::Later})
                for (int backup = 0; backup < backups; ++backup)
                    for (const bool hasOwner : {false, true})
                        if (const DataPlace place{start, end, backup, hasOwner};
                            sumOfStatePage
                            == crc16(statePageOf(m_chip.fingerprint, m_chip.key, place)))
                            return place;
        return {};
    }

    /// Earlier versions didn't note where the arrays begin.
    bool haveMoved() const {
        if (m_stored.end == m_chip.firstPage || m_data.end == m_chip.firstPage)
            return false;
        return m_stored.start == DataPlace::Unknown
                   ? !m_image.firstFilled(m_chip.firstPage, m_stored.end - 1)
                   : m_stored.start != m_data.start;
    }

    /// Nobody can read them out of the chip, to carry them to their new place.
    void giveUpLostArrays() {
        const bool moved = haveMoved();
        const int end = moved ? m_chip.firstPage : std::min(m_stored.end, dataEnd());
        if (end == m_stored.end)
            return;
        const int start = startOfArrays(m_stored.start);
        const int way = moved ? startOfArrays(m_data.start) - start : 0;
        if (dataAreToStay() && losesArrays(std::max(start, end), way))
            demandConsent(moved ? u"Al Mostrar un Arreglo de la Flash en el Display, o Dejar de "
                                  "Hacerlo, Todos Cambian de Lugar y Pierden lo que se Guardó "
                                  "en Ellos. ¿Desea Continuar?"_s
                                : u"El Programa Ocupa Ahora el Lugar de Arreglos de la Flash, y se "
                                  "Pierde lo que se Guardó en Ellos. ¿Desea Continuar?"_s);
        m_stored.end = end;
        if (moved)
            m_link.Progr = {};
    }

    /// A display that shows the arrays makes them begin behind the addresses of the RAM.
    int startOfArrays(DataPlace::Start start) const {
        const int ramEnd = hexadecimalNumber(m_sistema[cell::ramEnd]);
        return m_chip.firstPage
               + (start == DataPlace::Later ? Image::pageOf(ramEnd + Image::pageLength) : 0);
    }

    bool losesArrays(int first, int way) {
        while (first < m_stored.end && losesNothing(first, first + way))
            first += Image::pageLength;
        return first < m_stored.end;
    }

    /// Whether a page of the arrays still is as this run has burned it, or is what it will get in
    /// its new place, or has never got data. A burn that was cut off has taken the program away,
    /// but not its data.
    bool losesNothing(int page, int newPlace) {
        const Image &given = m_link.Progr;
        return m_run.holds(page, m_image.page(newPlace))
               || (isGiven() && given.fillsPage(page) && m_run.holds(page, given.page(page)))
               || (m_stored.start == DataPlace::Unknown && isBlank(page));
    }

    bool mayBeOthers() const { return wasCutOff() && !m_stored.hasOwner; }

    bool replacesData() {
        const QString whose = mayBeOthers() ? u", y Pueden Ser de Otro Proyecto"_s : QString();
        return confirm(
            u"Los Datos de la Flash no son los Iniciales del Programa%1. ¿Desea Reemplazarlos? "
            "Consérvelos Solo si Cada Arreglo Sigue en su Lugar"_s.arg(whose));
    }

    /// The chip's own sets up the clock and the registers that can be written only once, as the
    /// program of its day wanted them. That may do, so the user hears of it once.
    void tellOtherBootloader() {
        const int first = m_chip.statePage + Image::pageLength;
        if (!m_image.fillsPage(first))
            return;
        const PageRun code = runsOf(m_image.pages(first, Image::lastAddress)).first();
        const QByteArray wanted = m_image.bytes(code.first, code.last);
        if (m_run.holds(code.first, wanted))
            return;
        m_missedBootloader = QByteArray::number(m_key) + wanted;
        if (m_missedBootloader != m_link.missedBootloader)
            m_remarks += burnText::otherBootloader;
    }

    bool isChanged(int page) const {
        return !m_link.Progr.fillsPage(page) || m_link.Progr.page(page) != m_image.page(page);
    }

    /// Where nothing is reserved, the arrays follow each other all the same.
    int dataEnd() const { return std::max(dataEndOf(m_sistema), m_data.end); }

    /// What is remembered of the chip keeps the data that it was given last, so that a later update
    /// still knows what it owes.
    void leaveDataOut(const QList<int> &stored, bool knowsChip) {
        const bool isUpdate = knowsChip && m_pages == BurnPages::Changed;
        if (std::ranges::any_of(stored, [&](int page) { return !isUpdate || isChanged(page); }))
            m_remarks += burnText::dataKept;
        QList<int> others = m_image.pages(0, Image::lastAddress);
        others.removeIf([&](int page) { return stored.contains(page); });
        m_image = partOf(m_image, others);
        if (knowsChip)
            m_image.add(partOf(m_link.Progr, stored), 0, Image::lastAddress);
    }

    QString withRemarks(const QString &text) const {
        return burnText::followedBy(text, m_remarks.join(u". "_s));
    }

    bool isComplete() const {
        return m_chip.fingerprint == m_image.fingerprint(m_chip.statePage) && m_chip.key == m_key;
    }

    std::optional<PageRun> replacePages(QList<int> sent, QList<int> wanted) {
        m_link.log(u"GRABANDO %1 DE %2 PAGINAS"_s.arg(sent.size()).arg(wanted.size()));
        m_run.expect((sent.size() + wanted.size() + 2) * Image::pageLength);
        m_run.beginErasing();
        noteRemains(false);
        if (hasRemains()) {
            m_run.write(jumpTable(), markWith(m_stored.backup));
            noteRemains(true);
            sent.removeOne(jumpTable());
            wanted.removeOne(jumpTable());
        }
        for (const int page : sent) {
            m_run.heedStop();
            m_run.write(page, m_image.page(page));
        }
        return firstDifference(wanted);
    }

    /// For the next burn, if this one is cut off. While the mark does not stand in its place, the
    /// data may be anybody's. There are few such notes, so that hardly ever one has the sum of a
    /// page that lost its supply while it was erased.
    void noteRemains(bool marked) {
        DataPlace noted = m_stored;
        noted.hasOwner = marked;
        if (keepsBackup())
            noted.backup = DataPlace::UnknownBackup;
        m_run.write(m_chip.statePage, statePageOf(Image::noFingerprint, noKey, noted));
    }

    std::optional<PageRun> firstDifference(const QList<int> &pages) {
        m_link.log(u"VERIFICANDO"_s);
        for (const PageRun &run : runsOf(pages)) {
            m_run.heedStop();
            if (!m_run.holds(run.first, m_image.bytes(run.first, run.last)))
                return run;
        }
        return {};
    }

    void completeProgram() {
        const int state = m_chip.statePage;
        if (hasRemains())
            bringJumpTable();
        m_run.write(state, statePageOf(m_image.fingerprint(state), m_key, m_data));
        const std::optional<Identity> chip = m_run.loader.identify();
        if (!chip)
            m_run.failSilent();
        m_chip = *chip;
        if (!isComplete())
            throw BurnFailure{burnText::memoryDiffers(state, state + Image::pageLength - 1)};
    }

    void bringJumpTable() {
        noteRemains(false);
        const QByteArray table = m_image.page(jumpTable());
        m_run.write(jumpTable(), table);
        if (!m_run.holds(jumpTable(), table))
            throw BurnFailure{burnText::memoryDiffers(jumpTable(), m_chip.statePage - 1)};
    }

    Grabacion61 &m_link;
    const Sistema61 m_sistema; ///< as it was at the start: the user may go on working
    Image m_image;
    const BurnPages m_pages;
    bool m_programOnly = m_sistema[cell::burnProgramOnly] == u"1";
    const int m_key = projectKey(m_sistema);
    const DataPlace m_data = dataPlaceOf(m_image, m_link.context);
    const QList<int> m_backup = backupPagesOf(m_link.context);
    DataPlace m_stored;            ///< what stays of the program that the chip had
    QByteArray m_missedBootloader; ///< behind the key; empty: the chip has the one that it should
    BurnRun m_run;
    QStringList m_remarks;
    Identity m_chip; ///< all zero until the bootloader has answered
};

/// A chip whose program does not listen is met only when it is switched on. That is worth waiting
/// for on a port that the user has chosen for it.
bool findsProgrammer(Grabacion61 &link) {
    if (!link.Programador())
        return isDirect(link);
    callProgram(link);
    return Consultafrecuencia(link) || findsAnew(link) || link.context.port.isOpen();
}

/// Nothing that was found out about one chip goes for the next.
BurnResult burnWhatAnswers(const BootloaderBurner &burner) {
    while (true) {
        try {
            return BootloaderBurner(burner).burn();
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
                                  ? burnWhatAnswers(BootloaderBurner(link, image, pages))
                                  : BurnResult{.text = burnText::noProgrammer};
    if (!link.context.port.isOpen())
        forgetPort(link);
    link.Controlpuerto(false);
    return result;
}
