#include "model/program/componentes62.h"

#include "files/libraries.h"
#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

constexpr qsizetype favoriteLength = 4; ///< three digits and a comma
constexpr QStringView endOfFavorites = u"999";

/// A place on the sheet, its y in the last digit, moved down to make room for the enabler. Nothing
/// stands lower than F.
int lowered(int place) {
    constexpr int enablerHeight = 4, lowest = 0xF;
    return place + std::min(enablerHeight, lowest - place % (lowest + 1));
}

/// What an operand field reads with the enabler on: the enabler takes the first place, the other
/// operands move one place on.
QString movedOperand(const TextTable &devices, int device, int field) {
    using C = Componentes62;
    const QString &own = devices(field, device), &previous = devices(field - 1, device);
    if (field < C::OperandPlacement) {
        const int operand = field - C::OperandType;
        if (operand == 0)
            return u"0BH"_s;
        return previous.isEmpty() ? own : decimal(operand) + mid(previous, 2);
    }
    if (field < C::OperandValue) {
        if (field == C::OperandPlacement || previous.isEmpty())
            return own;
        return hexadecimal(lowered(hexadecimalNumber(previous)), 2);
    }
    if (field == C::OperandValue)
        return u"[TRUE]"_s;
    if (!previous.isEmpty())
        return previous;
    const QString &type = devices(field - C::OperandValue + C::OperandType, device);
    return mid(type, 2, 1) == u"X" ? QString() : own;
}

/// A field of a device whose enabler is on: one more bit comes in, and the block grows.
QString withEnabler(const TextTable &devices, int device, int field, const QString &text) {
    using C = Componentes62;
    switch (field) {
    case C::PropertyClass: { // its fourth character has a bit for each operand
        const QString mask = decimal(2 * hexadecimalNumber(mid(text, 4, 1)));
        return left(text, 3) + right(mask, 1) + mid(text, 5);
    }
    case C::Instruction:
        return left(text, 2) + u'B' + mid(text, 3, 5) + u'_';
    case C::Size: {
        constexpr int higherAndWider = 0x41;
        return hexadecimal(hexadecimalNumber(text) + higherAndWider, 2);
    }
    case C::Glyphs: {
        constexpr qsizetype glyphLength = 4; // symbol, color, x, y
        QString glyphs = u"H002"_s;
        for (qsizetype i = 0; i + glyphLength <= text.size(); i += glyphLength)
            glyphs +=
                text.sliced(i, glyphLength - 1)
                + hexadecimal(lowered(hexadecimalNumber(text.sliced(i + glyphLength - 1, 1))), 1);
        return glyphs;
    }
    case C::Name:
        return text;
    default:
        return movedOperand(devices, device, field);
    }
}

/// The list up to its end mark. Without one only the first device counts.
QString closedList(const QString &text) {
    const qsizetype end = text.indexOf(u',' + endOfFavorites.toString());
    return end < 0 ? left(text, endOfFavorites.size())
                   : text.first(end + 1 + endOfFavorites.size());
}

void setFavorites(Componentes62 &componentes, Sistema61 &sistema, const QString &list) {
    componentes.Favoritos(list);
    sistema.set(cell::favorites, list);
}

} // namespace

QString Componentes62::Device(int field, int device) const {
    const int source = catalogueNumber(device);
    QString text = m_devices(field, source);
    if (field == PropertyClass && source != device)
        text = left(text, classLength) + u"FAVORITOS"_s;
    if (m_devices(PropertyClass, source).startsWith(u'H'))
        text = withEnabler(m_devices, source, field, text);
    return text == u"[TRUE]" ? u"[VERDADERO]"_s : text;
}

int Componentes62::catalogueNumber(int device) const {
    if (device < 0 || device >= favorites)
        return device;
    const int named = wholeNumber(mid(m_favorites, favoriteLength * device + 1, 3));
    return named < devices ? named : device;
}

int Componentes62::Cantidad(int group) const {
    if (group == 0) {
        const qsizetype end = find(m_favorites, endOfFavorites) / favoriteLength;
        const double count = end > 0 ? double(end) : double(m_favorites.size()) / favoriteLength;
        return std::min(rounded(count), favorites);
    }
    if (group < firstGroup || group >= groups)
        return 0;
    int count = 0;
    while (count < devicesPerGroup
           && !m_devices(Instruction, group * devicesPerGroup + count).isEmpty())
        ++count;
    return count;
}

void Componentes62::Cargarreglo(QStringView section) {
    constexpr QStringView entryStart = u"=(";
    m_devices.clear();
    qsizetype position = 0;
    for (int device = 0; device < devices; ++device) {
        position = section.indexOf(entryStart, position);
        if (position < 0)
            return;
        position += entryStart.size();
        for (int field = 0; field < fields; ++field) {
            const qsizetype end = section.indexOf(u';', position);
            if (end < 0) {
                m_devices.clearRow(device);
                return;
            }
            m_devices.set(field, device, trim(section.sliced(position, end - position)));
            position = end + 1;
        }
    }
}

void Cargarreglo(Componentes62 &componentes, Libraries &libraries, Sistema61 &sistema) {
    componentes.Cargarreglo(
        libraries.Recuperalibreria(Library::Routines, u"[DISPOSITIVOS VIRTUALES]"_s));
    Cargafavoritos(componentes, libraries, sistema);
}

void Cargafavoritos(Componentes62 &componentes, Libraries &libraries, Sistema61 &sistema) {
    QString list = sistema[cell::favorites];
    if (!list.endsWith(u',' + endOfFavorites.toString()))
        list = libraries.Recuperalibreria(Library::Chip, u"[DISPOSITIVOS FAVORITOS]"_s,
                                          TitleLine::Dropped);
    setFavorites(componentes, sistema, closedList(list));
}

void addFavorite(Componentes62 &componentes, Sistema61 &sistema, int device) {
    QString list = componentes.Favoritos();
    const QString entry = zeroPadded(device, 3) + u',';
    if (const qsizetype place = list.indexOf(entry); place >= 0)
        list.remove(place, favoriteLength);
    setFavorites(componentes, sistema, entry + list);
}

void removeFavorite(Componentes62 &componentes, Sistema61 &sistema, int place) {
    constexpr int alwaysKept = 16;
    const int count = componentes.Cantidad(0);
    if (count <= alwaysKept || place < 0 || place >= count)
        return;
    setFavorites(componentes, sistema,
                 QString(componentes.Favoritos()).remove(favoriteLength * place, favoriteLength));
}
