#include "target/programmer/stored_data.h"

#include "build/templates/service_plans.h"
#include "target/programmer/burn_texts.h"

BurnJob::BurnJob(const LinkContext &context, const Image &program, BurnPages wanted)
    : sistema(context.sistema),
      image(program),
      pages(wanted),
      key(projectKey(sistema)),
      arrays(flashArraysOf(sistema)),
      data(dataPlaceOf(image, context)),
      backup(backupPagesOf(context)),
      dataEnd(std::max(dataEndOf(sistema), data.end)) {}

namespace {

Image partOf(const Image &image, const QList<int> &pages) {
    Image part;
    for (const int page : pages)
        part.add(image, page, page + Image::pageLength - 1);
    return part;
}

struct ArrayPlace {
    int start, end;
};

/// By their names, counted from where the first one begins.
QHash<QString, ArrayPlace> placesOf(const QList<FlashArray> &arrays) {
    QHash<QString, ArrayPlace> places;
    int start = 0;
    for (const FlashArray &array : arrays) {
        const int end = Image::pageOf(start + array.length + Image::pageLength - 1);
        places[array.name] = {start, end};
        start = end;
    }
    return places;
}

/// How far the arrays have the place that they had before. Behind one that has become longer or
/// shorter, or has gone, they don't. One with a name that is new may be the old one.
int lengthInPlace(const QList<FlashArray> &before, const QList<FlashArray> &after) {
    const QHash<QString, ArrayPlace> old = placesOf(before), now = placesOf(after);
    int length = Image::lastAddress;
    for (const auto &[name, place] : old.asKeyValueRange()) {
        if (const int start = now.value(name, place).start; start != place.start)
            length = std::min({length, place.start, start});
        for (const ArrayPlace &other : now)
            if (other.start != place.start && other.start < place.end && place.start < other.end)
                length = std::min(length, std::max(place.start, other.start));
    }
    return length;
}

/// Takes its steps from the top down. Each may find that less of the data can stay, which
/// `m_place` then tells.
class DataFinder {
public:
    DataFinder(Grabacion61 &link, BootloaderSession &session, const BurnJob &job)
        : m_given(link.Progr),
          m_givenArrays(link.arraysOfProgr),
          m_session(session),
          m_job(job),
          m_firstPage(session.chip.firstPage),
          m_programOnly(job.sistema[cell::burnProgramOnly] == u"1") {}

    StoredData find() {
        findPlace();
        giveUpLostArrays();
        const QList<int> stored = storedPages();
        const bool known = (isUpdate() || m_programOnly) && knowsLastBurn(stored);
        m_found.knowsLastBurn = known && isUpdate();
        m_found.image = m_programOnly ? withoutData(stored, known) : m_job.image;
        for (const int page : stored)
            if (m_programOnly || (m_found.knowsLastBurn && !isNew(page)))
                m_found.pages += page;
        return m_found;
    }

private:
    enum class Owner { ThisProject, Another, Unknown };

    // Whose data lie where

    /// Of another project's nothing may stay: its recipe would be taken for the own one, and its
    /// backup would start motors.
    void findPlace() {
        const DataPlace nothing{
            .start = DataPlace::First, .end = m_firstPage, .backup = DataPlace::NoBackup};
        m_place = m_session.hasProgramOfAnother(m_job.key) ? nothing
                  : hasThisProgram()                       ? m_job.data
                                                           : placeInChip();
        const bool mayKeepBackup = m_found.hasBackup() && !m_job.backup.isEmpty();
        if (!m_session.hasProgram() && (hasArrays() || mayKeepBackup))
            heedOwner();
        // Earlier versions didn't note the place of the backup, so theirs stays.
        const bool looksThere =
            m_place.backup == DataPlace::UnknownBackup || m_place.backup == m_job.data.backup;
        m_place.backup = looksThere ? m_job.data.backup : DataPlace::NoBackup;
    }

    /// Behind the arrays may lie anything, such as the code of an earlier program. Unknown: all
    /// that is reserved may be data. So it is where earlier versions noted no arrays: they did that
    /// whenever nothing was reserved.
    DataPlace placeInChip() {
        const Identity &chip = m_session.chip;
        const auto placeWith = [&chip](int sum) { return notedPlace(sum, chip); };
        DataPlace place =
            m_session.readSum(chip.statePage, placeWith).value_or(DataPlace{.end = m_firstPage});
        if (place.start == DataPlace::Unknown && place.end == m_firstPage)
            place.end = m_session.hasProgram() ? dataEndOf(m_job.sistema) : m_job.dataEnd;
        return place;
    }

    /// A burn that was cut off has left these data. Unless they are this project's, the backup
    /// goes, and so do another's arrays. Those of nobody knows whom may stay, if the user says so.
    void heedOwner() {
        m_owner = findOwner();
        if (m_owner == Owner::ThisProject)
            return;
        giveUpBackup();
        // A state page that lost its supply can look like a note: who stores nothing isn't asked.
        const bool storesData = m_job.dataEnd > m_firstPage || !m_job.backup.isEmpty();
        if (storesData && m_owner == Owner::Unknown)
            return;
        if (storesData && hasArrays())
            m_session.demandConsent(
                u"La Tarjeta Tiene Datos de Otro Proyecto. ¿Desea Reemplazarlos?"_s);
        m_place.end = m_firstPage;
    }

    Owner findOwner() {
        const auto backupWith = [this](int sum) { return markedBackup(sum, m_job.key); };
        const std::optional<int> backup = m_session.readSum(m_session.jumpTable(), backupWith);
        if (!backup)
            return m_place.hasOwner ? Owner::Another : Owner::Unknown;
        if (*backup != DataPlace::UnknownBackup) // earlier versions have it in the state page
            m_place.backup = *backup;
        return Owner::ThisProject;
    }

    void giveUpBackup() {
        const auto isFilled = [this](int page) { return !m_session.isBlank(page); };
        if (m_found.hasBackup() && std::ranges::any_of(m_job.backup, isFilled))
            m_found.remarks += burnText::backupErased;
        m_place.backup = DataPlace::NoBackup;
    }

    bool hasArrays() const { return m_place.end > m_firstPage; }
    bool hasThisProgram() const { return m_session.hasThisProgram(m_job.image, m_job.key); }

    // Arrays that lose their place

    /// Nobody can read them out of the chip, to carry them to their new place.
    void giveUpLostArrays() {
        const bool moved = haveMoved();
        const int start = startOfArrays(m_place.start);
        const int end =
            moved ? m_firstPage : std::min({m_place.end, m_job.dataEnd, start + keptLength()});
        if (end == m_place.end)
            return;
        const int way = moved ? startOfArrays(m_job.data.start) - start : 0;
        if ((isUpdate() || m_programOnly) && losesArrays(std::max(start, end), way))
            m_session.demandConsent(
                moved ? u"Al Mostrar un Arreglo de la Flash en el Display, o Dejar de "
                        "Hacerlo, Todos Cambian de Lugar y Pierden lo que se Guardó "
                        "en Ellos. ¿Desea Continuar?"_s
                      : u"El Programa Ocupa Ahora el Lugar de Arreglos de la Flash, y se "
                        "Pierde lo que se Guardó en Ellos. ¿Desea Continuar?"_s);
        m_place.end = end;
        if (moved)
            m_given = {};
    }

    /// Of a chip that another run has burned nobody knows which arrays lie there.
    int keptLength() const {
        return isGiven() ? lengthInPlace(m_givenArrays, m_job.arrays) : Image::lastAddress;
    }

    /// Earlier versions didn't note where the arrays begin.
    bool haveMoved() const {
        if (!hasArrays() || m_job.data.end == m_firstPage)
            return false;
        return m_place.start == DataPlace::Unknown
                   ? !m_job.image.firstFilled(m_firstPage, m_place.end - 1)
                   : m_place.start != m_job.data.start;
    }

    /// A display that shows the arrays makes them begin behind the addresses of the RAM.
    int startOfArrays(DataPlace::Start start) const {
        const int ramEnd = hexadecimalNumber(m_job.sistema[cell::ramEnd]);
        return m_firstPage
               + (start == DataPlace::Later ? Image::pageOf(ramEnd + Image::pageLength) : 0);
    }

    bool losesArrays(int first, int way) {
        while (first < m_place.end && losesNothing(first, first + way))
            first += Image::pageLength;
        return first < m_place.end;
    }

    /// Whether a page of the arrays still is as this run has burned it, or is what the same array
    /// will get in its new place, or has never got data. A burn that was cut off has taken the
    /// program away, but not its data.
    bool losesNothing(int page, int newPlace) {
        const bool isSameArray = page < startOfArrays(m_place.start) + keptLength();
        return (isSameArray && m_session.run.holds(page, m_job.image.page(newPlace)))
               || (isGiven() && m_given.fillsPage(page)
                   && m_session.run.holds(page, m_given.page(page)))
               || (m_place.start == DataPlace::Unknown && m_session.isBlank(page));
    }

    // Arrays that stay in their place

    /// The arrays in which the chip's program may have stored something. The others get their data.
    /// A blank one counts, for the program may have erased it, unless an earlier version has left
    /// open whether it ever got its data.
    QList<int> storedPages() {
        QList<int> pages = m_job.image.pages(m_firstPage, m_place.end - 1);
        if (m_place.start == DataPlace::Unknown)
            pages.removeIf([this](int page) { return m_session.isBlank(page); });
        if (pages.isEmpty() && m_job.data.end > m_firstPage)
            m_place.end = m_firstPage;
        if (!hasArrays())
            m_place.start = DataPlace::First;
        return pages;
    }

    /// Whether `Progr` is what the chip was given last. Another run may have burned it, or the data
    /// that a burn of the program only has left. Then it can still be this very image; else the
    /// user says whether the data in the flash may go. So he does wherever no room is reserved for
    /// them.
    bool knowsLastBurn(const QList<int> &stored) {
        const bool knowsProgram = isGiven();
        QList<int> unknown = stored;
        if (knowsProgram && dataEndOf(m_job.sistema) > m_firstPage)
            unknown.removeIf([this](int page) { return m_given.fillsPage(page); });
        if (knowsProgram && (unknown.isEmpty() || m_programOnly))
            return true;
        if (hasThisProgram()) {
            m_given = m_job.image;
            return true;
        }
        const auto mayGo = [this](int page) { return losesNothing(page, page); };
        const bool keepsOwn = m_programOnly && m_owner == Owner::ThisProject;
        if (keepsOwn || (std::ranges::all_of(unknown, mayGo) && !liesBehind(stored)))
            return knowsProgram;
        if (replacesData()) {
            m_programOnly = false;
            return false;
        }
        Image kept = partOf(m_job.image, stored);
        if (knowsProgram)
            kept.add(m_given, m_place.end, Image::lastAddress);
        m_given = kept;
        return true;
    }

    /// Data where this program has no array: one has gone or become shorter, and the others may
    /// have moved.
    bool liesBehind(const QList<int> &stored) const {
        int page = stored.isEmpty() || m_place.start == DataPlace::Unknown
                       ? m_place.end
                       : stored.last() + Image::pageLength;
        while (page < m_place.end && m_session.isBlank(page))
            page += Image::pageLength;
        return page < m_place.end;
    }

    bool replacesData() {
        const QString whose =
            m_owner == Owner::Unknown ? u", y Pueden Ser de Otro Proyecto"_s : QString();
        return m_session.confirm(
            u"Los Datos de la Flash no son los Iniciales del Programa%1. ¿Desea Reemplazarlos? "
            "Consérvelos Solo si Cada Arreglo Sigue en su Lugar"_s.arg(whose));
    }

    /// What is remembered of the chip keeps the data that it was given last, so that a later update
    /// still knows what it owes.
    Image withoutData(const QList<int> &stored, bool known) {
        const auto isOwed = [&](int page) { return !m_found.knowsLastBurn || isNew(page); };
        if (std::ranges::any_of(stored, isOwed))
            m_found.remarks += burnText::dataKept;
        QList<int> others = m_job.image.pages(0, Image::lastAddress);
        others.removeIf([&](int page) { return stored.contains(page); });
        Image image = partOf(m_job.image, others);
        if (known)
            image.add(partOf(m_given, stored), 0, Image::lastAddress);
        return image;
    }

    bool isUpdate() const { return m_job.pages == BurnPages::Changed; }
    bool isGiven() const {
        return !m_given.isEmpty()
               && m_given.fingerprint(m_session.chip.statePage) == m_session.chip.fingerprint;
    }
    /// An array whose data have changed gets all of them: half a recipe is none.
    bool isNew(int page) const {
        const int first = startOfArrays(m_job.data.start);
        ArrayPlace array{page, page + Image::pageLength};
        for (const auto &[start, end] : placesOf(m_job.arrays))
            if (page >= first + start && page < first + end)
                array = {first + start, first + end};
        const QList<int> pages =
            m_job.image.pages(array.start, std::min(array.end, m_place.end) - 1);
        return !std::ranges::all_of(
            pages, [this](int each) { return m_given.fillsAlike(m_job.image, each); });
    }

    Image &m_given; ///< by this run, to the chip that it has burned last
    const QList<FlashArray> &m_givenArrays;
    BootloaderSession &m_session;
    const BurnJob &m_job;
    const int m_firstPage;
    bool m_programOnly; ///< until the user has other data replaced
    Owner m_owner = Owner::ThisProject;
    StoredData m_found;
    DataPlace &m_place = m_found.place;
};

} // namespace

StoredData findStoredData(Grabacion61 &link, BootloaderSession &session, const BurnJob &job) {
    return DataFinder(link, session, job).find();
}
