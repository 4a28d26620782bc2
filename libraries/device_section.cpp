#include "device_section.h"

#include <QRegularExpression>
#include <QStringBuilder>

#include <algorithm>
#include <array>

namespace {

constexpr int firstDevice = 32; ///< the places before it belong to the favorites list
constexpr int devicesPerGroup = 16;
constexpr int operands = 6;

struct Operand {
    QChar kind;
    QChar role;
    QString value;

    bool isTime() const { return role == u'T'; }
    bool isRead() const { return QStringView(u"EIH").contains(role); }
};

struct Device {
    int number = 0;
    QString propertyClass, instruction, drawing, name;
    QList<Operand> operands;
};

/// What an operand holds until the user chooses: the result of the block before it, or, where that
/// cannot be, one of the temporary variables.
QString usualValue(QChar kind, QChar role, qsizetype index) {
    if (role == u'H')
        return u"[VERDADERO]"_s;
    const bool second = index == 1;
    switch (role == u'T' ? u'T' : kind.unicode()) {
    case u'T':
        return u"1,CLOCK_"_s;
    case u'B':
        return second ? u"[[ TMPB ]]"_s : u"[[ BIT ]]"_s;
    case u'F':
    case u'W':
        return second && role != u'S' ? u"[[ TMPF ]]"_s : u"[[ DATO ]]"_s;
    case u'K':
    case u'D':
        return u"[VALOR_CERO]"_s;
    case u'M':
        return u"[VACIO]"_s;
    case u'X':
        return u"[NO_DEV]"_s;
    default:
        return {};
    }
}

// --- Drawing ---

struct Body {
    QChar shape;
    qsizetype pinRows;
    int signLine; ///< y offset of most signs
};
constexpr Body bodies[] = {{u'c', 1, 1}, {u'D', 1, 1}, {u'E', 2, 3}, {u'C', 3, 5}};

/// Most signs stand at x = 2 on their body's line, or at the x that the source names.
QString sign(const QString &text, const Body &body) {
    struct Place {
        QStringView signs;
        QStringView offset;
    };
    constexpr Place fixed[] = {{u"agpqv", u"12"}, {u"u", u"36"}, {u"t", u"53"}};
    const QString glyph = text.first(2); // symbol and colour
    for (const Place &place : fixed)
        if (place.signs.contains(text[0]))
            return glyph % place.offset;
    const bool oneLower = QStringView(u"NPXY").contains(text[0]);
    return glyph + (text.size() > 2 ? text[2] : u'2') + QString::number(body.signLine + oneLower);
}

struct Drawing {
    QString size, glyphs;
    QStringList placements;
};

/// Inputs stand on the left, outputs on the right, four units apart. A time has no pin.
Drawing draw(const Device &device, const QString &place, Faults &faults) {
    constexpr std::array<QStringView, 3> heights{u"43", u"83", u"B3"};
    constexpr std::array lines{u'2', u'6', u'A'};

    Drawing drawing;
    std::size_t read = 0, written = 0;
    for (const Operand &operand : device.operands) {
        std::size_t &pins = operand.isRead() ? read : written;
        if (operand.isTime())
            drawing.placements.append(QString());
        else if (pins == lines.size())
            faults.add(place, u"more pins than a block has room for"_s);
        else
            drawing.placements.append((operand.isRead() ? u"0"_s : u"A"_s) + lines[pins++]);
    }
    const std::size_t pinRows = std::max<std::size_t>({read, written, 1});
    drawing.size = heights[pinRows - 1].toString();

    QStringList signs = device.drawing.split(u' ', Qt::SkipEmptyParts);
    const QString body = signs.takeFirst(); // shape and colour
    const auto shape = std::find_if(std::begin(bodies), std::end(bodies),
                                    [&](const Body &each) { return each.shape == body[0]; });
    if (shape == std::end(bodies) || shape->pinRows != qsizetype(pinRows)) {
        faults.add(place, u"a block with %1 rows of pins needs another body"_s.arg(pinRows));
        return drawing;
    }
    drawing.glyphs = body + u"00"_s;
    for (const QString &text : signs)
        drawing.glyphs += sign(text, *shape);
    return drawing;
}

// --- Reading ---

/// "096 _I___ GTFFBNNN EES  E4 MF  : name : 1=value; 6=value"
std::optional<Device> read(const PlacedLine &line, Faults &faults) {
    static const QRegularExpression form(
        u"^(\\d{3}) +(\\S{5}) +(\\S{8}) +([EISQTHesqm]+|-) +(\\S\\S(?: +\\S{2,3})*) *: +([^:]+?)"
        "(?: +: +(.+))?$"_s);
    const auto match = form.match(line.text);
    if (!match.hasMatch()) {
        faults.add(line.place, u"no device: "_s + line.text);
        return {};
    }
    Device device{.number = match.captured(1).toInt(),
                  .propertyClass = match.captured(2),
                  .instruction = match.captured(3),
                  .drawing = match.captured(5),
                  .name = match.captured(6),
                  .operands = {}};
    if (const QString roles = match.captured(4); roles != u"-")
        for (qsizetype i = 0; i < roles.size(); ++i) {
            const bool isItem = roles[i] == u'm';
            const QChar kind = roles[i] == u'T' ? u'K' : isItem ? u'M' : device.instruction[i + 2];
            const QChar role = isItem ? u'Q' : roles[i].toUpper();
            const bool mustBeChosen = roles[i].isLower();
            device.operands.append(
                {kind, role, mustBeChosen ? u"[VACIO]"_s : usualValue(kind, role, i)});
        }
    for (const QString &value : match.captured(7).split(u"; "_s, Qt::SkipEmptyParts)) {
        const qsizetype operand = value.left(1).toInt() - 1;
        if (operand < 0 || operand >= operands || value.indexOf(u'=') != 1) {
            faults.add(line.place, u"no operand's value: "_s + value);
            continue;
        }
        while (device.operands.size() <= operand)
            device.operands.append(Operand());
        device.operands[operand].value = value.sliced(2);
    }
    return device;
}

/// An entry has 23 fields: class and group, code, size, glyphs, six operand types, six placements,
/// six values and the name.
QString entry(const Device &device, const QString &group, const QString &place, Faults &faults) {
    Device shown = device; // an operand that only carries a mark for the build has no pin
    shown.operands.removeIf([](const Operand &operand) { return operand.role.isNull(); });
    const Drawing drawing = draw(shown, place, faults);

    QStringList types, values;
    for (qsizetype i = 0; i < operands; ++i) {
        const Operand operand = device.operands.value(i);
        types.append(operand.role.isNull() ? QString()
                                           : QString::number(i) + operand.kind + operand.role);
        values.append(operand.value);
    }
    QStringList placements = drawing.placements;
    placements.resize(operands);
    const QStringList fields = QStringList{device.propertyClass + group, device.instruction + u'_',
                                           drawing.size, drawing.glyphs}
                               + types + placements + values + QStringList{device.name};
    for (const QString &field : fields)
        if (field.contains(u';'))
            faults.add(place, u"a field cannot hold a semicolon"_s);
    if (device.name.contains(u'('))
        faults.add(place, u"a name cannot hold a parenthesis"_s);
    return u"DV%1=("_s.arg(device.number, 3, 10, QChar(u'0')) + fields.join(u';') + u';';
}

bool isGroup(const QString &text) {
    return !text.isEmpty() && text[0].isLetter();
}

} // namespace

QStringList writeOutDevices(const PlacedLines &lines, Faults &faults) {
    QStringList entries;
    const QString filler = u"DV%1=(_____FAVORITOS;EMPTY;00;"_s + QString(20, u';');
    while (entries.size() < firstDevice)
        entries.append(filler.arg(entries.size(), 3, 10, QChar(u'0')));

    QString group;
    qsizetype groupStart = 0;
    for (const PlacedLine &line : lines) {
        if (line.text.trimmed().isEmpty() || line.text.startsWith(u'\''))
            continue;
        if (isGroup(line.text)) {
            group = line.text.trimmed();
            groupStart = entries.size();
            continue;
        }
        if (groupStart != entries.size() - entries.size() % devicesPerGroup)
            faults.add(line.place, u"a group has %1 devices"_s.arg(devicesPerGroup));
        const std::optional<Device> device = read(line, faults);
        if (!device)
            continue;
        if (device->number != entries.size())
            faults.add(line.place, u"device %1 comes here"_s.arg(entries.size()));
        entries.append(entry(*device, group, line.place, faults));
    }
    return entries;
}
