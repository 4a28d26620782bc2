#include "build/assembler/listing.h"

#include "build/resources/state_machines.h"
#include "model/program/segments.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

/// Addresses stand in cells and listings as hexadecimal digits.
int address(QStringView digits) {
    return hexadecimalNumber(digits) & 0xFFFF;
}

/// Bytes of the program between two addresses.
int bytesBetween(const Listing &listing, int first, int last) {
    int bytes = 0;
    for (const Listing::Area &area : listing.areas)
        bytes += std::max(std::min(area.last, last) - std::max(area.first, first) + 1, 0);
    return bytes;
}

/// An area that begins in a memory ends in it too.
bool endsWithin(const Listing &listing, int first, int last) {
    return std::all_of(listing.areas.begin(), listing.areas.end(), [&](const Listing::Area &area) {
        return area.first < first || area.first > last || area.last <= last;
    });
}

QString range(int first, int last) {
    return hexadecimal(first, 4) + u" - "_s + hexadecimal(last, 4);
}

QString share(int bytes, int size) {
    const int percent = size > 0 ? bytes * 100 / size : 0;
    return u"%1 DE %2 BYTES (%3 %)"_s.arg(bytes).arg(size).arg(percent);
}

QString stateKey(QChar letter, int sequence, int offset) {
    const QString digits = hexadecimal(offset, 4);
    return left(digits, 2) + u',' + right(digits, 2) + u',' + letter + decimal(sequence);
}

} // namespace

Listing readListing(const QString &text) {
    enum { Source, Names, Areas } part = Source;
    Listing listing;
    const qsizetype start = text.lastIndexOf(u"NOMBRES Y DIRECCIONES");
    for (const QStringView line :
         QStringView(text).sliced(std::max<qsizetype>(start, 0)).split(u"\r\n")) {
        const QList<QStringView> fields = line.split(u' ', Qt::SkipEmptyParts);
        if (line == u"NOMBRES Y DIRECCIONES")
            part = Names;
        else if (line == u"ZONAS DE MEMORIA")
            part = Areas;
        else if (part == Names && fields.size() == 2)
            listing.addresses.insert(fields[0].toString(), address(fields[1]));
        else if (part == Areas && fields.size() == 2)
            listing.areas.append({address(fields[0]), address(fields[1])});
    }
    return listing;
}

bool hasResetVector(const Listing &listing) {
    constexpr int first = 0xFFFE, last = 0xFFFF;
    return bytesBetween(listing, first, last) == last - first + 1;
}

QString MemoryUse::text() const {
    return u"FLASH: "_s + share(flash, flashSize) + u"   RAM: "_s + share(ram, ramSize);
}

MemoryUse reportMemory(Sistema61 &sistema, const Listing &listing) {
    const int ramFirst = address(sistema[cell::ramStart]), ramLast = address(sistema[cell::ramEnd]);
    const int romFirst = address(sistema[cell::romStart]), romLast = address(sistema[cell::romEnd]);
    const MemoryUse use{
        .flash = bytesBetween(listing, romFirst, romLast),
        .flashSize = romLast - romFirst + 1,
        .ram = bytesBetween(listing, ramFirst, ramLast),
        .ramSize = ramLast - ramFirst + 1,
        .fits = endsWithin(listing, romFirst, romLast) && endsWithin(listing, ramFirst, ramLast),
    };
    sistema.set(cell::flashInterval, range(romFirst, romLast));
    sistema.set(cell::ramInterval, range(ramFirst, ramLast));
    constexpr int directPageEnd = 0xFF;
    sistema.set(cell::shortRamInterval, range(ramFirst, std::min(ramLast, directPageEnd)));
    sistema.set(cell::extendedRamInterval,
                ramLast > directPageEnd ? range(directPageEnd + 1, ramLast) : QString());
    sistema.set(cell::programInterval, share(use.flash, use.flashSize));
    sistema.set(cell::dataRamInterval, share(use.ram, use.ramSize));
    return use;
}

QString Estados(const Sistema61 &sistema, const Listing &listing) {
    constexpr int longestName = 18;
    const QString separator = u"||"_s;
    QString text = QString(14, u' ') + separator;
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        const QChar form = stateFormOf(sistema, sequence);
        // The register counts the entries of a table, or holds the place of the state's code.
        const bool indexed = form == u'I';
        const QChar letter = form == u'C' ? u'K' : form;
        const int counting = countingSequence(sistema, sequence);
        const int table =
            listing.addresses.value((indexed ? u"ROMET%1_"_s : u"ROMES%1_"_s).arg(counting), -1);
        if (table < 0)
            continue;
        for (int state = 0; state < segment::statesPerSequence; ++state) {
            const QString name = left(sistema.Interface(state, sequence), longestName);
            const QString label = (indexed ? u"STD"_s : u"EST"_s)
                                  + zeroPadded(segment::firstState(sequence) + state, 3) + u'_';
            const auto place = listing.addresses.constFind(label);
            if (name.isEmpty() || place == listing.addresses.constEnd())
                continue;
            text += stateKey(letter, counting, (*place - table) / (indexed ? 2 : 1))
                    + zeroPadded(int(name.size()), 2) + name + separator;
        }
    }
    return text;
}

QString stateAt(const QString &states, QChar letter, int sequence, int offset) {
    const QString key = u"||"_s + stateKey(letter, sequence, offset);
    const qsizetype found = find(states, key);
    const qsizetype length = found + key.size();
    return found > 0 ? mid(states, length + 2, wholeNumber(mid(states, length, 2))) : QString();
}
