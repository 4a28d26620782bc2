#include "model/configuration/defaults.h"

#include "model/configuration/environment_options.h"
#include "model/configuration/repeated_names.h"
#include "platform/numbers.h"

#include <QRegularExpression>
#include <QSet>

namespace {

const QString unusedVector = u"__NOT_USED__"_s;

/// The keyboard interrupt goes with the option "KBI": an unused vector takes the option away, and
/// without the option the vector stays unused on the boards that begin with "ZvdUlt".
void settleKeyboardInterrupt(Sistema61 &sistema) {
    constexpr QStringView keyboardMark = u"KBI";
    QString options = sistema[cell::particularOptions];
    qsizetype mark = options.indexOf(keyboardMark);
    if (mark >= 0 && sistema[cell::keyboardInterrupt] == unusedVector) {
        sistema.set(cell::particularOptions, options.remove(mark, keyboardMark.size()));
        mark = options.indexOf(keyboardMark);
    }
    if (mark < 0 && sistema[cell::programmerType].startsWith(u"ZvdUlt"))
        sistema.set(cell::keyboardInterrupt, unusedVector);
}

struct ChipDefault {
    Cell place;
    QString value;
    bool fixed;
};

QString defaultsSection(Libraries &libraries) {
    return libraries.Recuperalibreria(Library::Chip, u"[VALORES POR DEFECTO]"_s);
}

QList<ChipDefault> chipDefaults(const QString &section) {
    // "<", cell, row, ">=", value, ":", and "*" for a value that the chip fixes.
    static const QRegularExpression entry(uR"(<(\d\d)(\d\d)>=([^:\r\n]*):(\*?))"_s);
    QList<ChipDefault> defaults;
    QSet<std::pair<int, int>> decided; // the first entry for a cell counts
    for (const QRegularExpressionMatch &match : entry.globalMatch(section)) {
        const Cell place{wholeNumber(match.capturedView(1)), wholeNumber(match.capturedView(2))};
        if (decided.contains({place.cell, place.row}))
            continue;
        decided.insert({place.cell, place.row});
        defaults.append({place, match.captured(3), match.capturedLength(4) > 0});
    }
    return defaults;
}

} // namespace

void Pordefecto(Sistema61 &sistema, Libraries &libraries, std::optional<int> onlyRow) {
    const QString section = defaultsSection(libraries);
    if (section.isEmpty())
        return;
    for (const auto &[place, value, fixed] : chipDefaults(section))
        if (onlyRow.value_or(place.row) == place.row
            && (fixed || (sistema[place].isEmpty() && !isTakenFor(sistema, place, value))))
            sistema.set(place, value);
    settleKeyboardInterrupt(sistema);
}

void restoreChipFacts(Sistema61 &sistema, Libraries &libraries) {
    for (const auto &[place, value, fixed] : chipDefaults(defaultsSection(libraries)))
        if (fixed)
            sistema.set(place, value);
}

std::optional<QString> Celdafija(Libraries &libraries, Cell place) {
    for (const ChipDefault &entry : chipDefaults(defaultsSection(libraries)))
        if (entry.place == place && entry.fixed)
            return entry.value;
    return {};
}

void Deflparams(Sistema61 &sistema) {
    static const struct {
        Cell option;
        QString first;
    } firstValues[] = {
        {cell::userProfile, u"0 Principiante"_s},
        {cell::adjustmentsShown, u"OCULTOS"_s},
        {cell::displayLines, u"1"_s},
        {cell::serialPortsExchanged, u"0"_s},
        {cell::wirelessProgramming, u"0"_s},
    };
    const auto fill = [&sistema](Cell option, const QString &first) {
        if (sistema[option].isEmpty())
            sistema.set(option, first);
    };
    for (const auto &[option, first] : firstValues)
        fill(option, first);
    for (int sequence = 0; sequence < Sistema61::sequenceCount; ++sequence)
        fill(stateCallsOf(sequence), u"0"_s);

    // A pin that cannot be shared is not.
    for (const auto &[sharable, shared] :
         {std::pair{cell::serialPinSharable, cell::serialPinShared},
          {cell::serial2PinSharable, cell::serial2PinShared}})
        if (sistema[sharable].isEmpty())
            sistema.set(shared, {});
}

void Reestablece(Sistema61 &sistema, Libraries &libraries, QSettings &settings,
                 const QString &page) {
    if (page == u"X1") {
        Opcionesentorno(sistema, settings, EnvironmentStep::Reset);
        Opcionesentorno(sistema, settings, EnvironmentStep::Store);
    } else if (page == u"B2") {
        for (int vector = 0; vector <= cell::vectorsUsed.cell; ++vector)
            sistema.Interfaz(vector, row::interruptVectors, {});
        Pordefecto(sistema, libraries, row::interruptVectors);
    }
}
