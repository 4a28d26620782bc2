#include "build/resources/routine_titles.h"

#include "build/resources/caption_places.h"
#include "platform/numbers.h"

#include <QStringList>

namespace {

constexpr int firstSlot = 8, lastSlot = 31;
const QString titleEnd = u">>"_s;

/// Slots without a title of their own get one that names nothing.
void setTitles(Sistema61 &sistema, const QStringList &titles) {
    for (int slot = firstSlot; slot <= lastSlot; ++slot) {
        const int index = slot - firstSlot;
        const QString number = decimal(slot);
        sistema.Variables(caption::placeOf(slot), caption::routineSlots,
                          index < titles.size()
                              ? titles[index]
                              : u'<' + number + u"61> / <"_s + number + u"62>= ."_s);
    }
}

} // namespace

void readRoutineTitles(Sistema61 &sistema, const QString &lines) {
    const QStringList all = lines.split(u"\r\n"_s);
    // The first line is the section's title, and only CR LF closes a line.
    setTitles(sistema, all.size() > 2 ? all.sliced(1, all.size() - 2) : QStringList());
}

void unpackRoutineTitles(Sistema61 &sistema, const QString &titles) {
    QStringList entries = titles.split(titleEnd);
    entries.removeLast(); // not closed
    QStringList found;
    for (const QString &entry : entries)
        if (const qsizetype start = entry.indexOf(u'<'); start >= 0)
            found += entry.sliced(start);
    setTitles(sistema, found);
}

QString packedRoutineTitles(const Sistema61 &sistema) {
    QString titles;
    for (int slot = firstSlot; slot <= lastSlot; ++slot)
        titles += sistema.Variables(caption::placeOf(slot), caption::routineSlots) + titleEnd;
    return titles;
}

void Armarutinas(Sistema61 &sistema, const Programa61 &programa) {
    constexpr int count = 16, perRow = 8;
    constexpr Cell firstName{group::sequences, row::normalGroup};
    constexpr qsizetype longestName = 10;
    constexpr QStringView header = u" ***\r\n"; // its next line begins with the name and ":"

    QStringList names;
    if (!sistema[cell::softwareI2cData].isEmpty() && !sistema[cell::softwareI2cClock].isEmpty())
        names += u"I2CDEVICE"_s;
    if (!sistema[cell::frameInputPin].isEmpty() || !sistema[cell::frameOutputPin].isEmpty())
        names += u"NRZDEVICE"_s;

    const QString &routines = programa.Rutinas;
    qsizetype start = routines.indexOf(header);
    while (start >= 0 && names.size() < count) {
        start += header.size();
        const qsizetype length =
            QStringView(routines).sliced(start).left(longestName + 1).indexOf(u':');
        if (length < 0)
            break;
        names += routines.sliced(start, length);
        start = routines.indexOf(header, start);
    }
    for (int routine = 0; routine < count; ++routine)
        sistema.set(inRows(firstName, routine, perRow), names.value(routine));
}
