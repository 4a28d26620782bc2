#include "build/resources/data_sheets.h"

#include "build/resources/display.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int sheetRows = 8, entriesPerRow = 32;
constexpr int entryCount = sheetRows * entriesPerRow;
constexpr int mostItems = 8;
constexpr int typeLength = 2;

/// "02", the number of items behind a format; "DF", "DW", "HF" or "HW", decimal or hexadecimal, a
/// byte or a word.
bool isItemType(const QString &type) {
    return !type.isEmpty() && u"DH,"_s.contains(type.front());
}

/// "02PLANT00_" or "DFTOTAL"
struct Entry {
    QString type, name;

    static Entry parse(const QString &text) {
        return {text.left(typeLength), text.mid(typeLength)};
    }
    static Entry at(const Sistema61 &sistema, int index) {
        return parse(
            sistema.Interfaz(index % entriesPerRow, row::dataSheets + index / entriesPerRow));
    }

    bool isEmpty() const { return type.isEmpty(); }
    int items() const { return std::clamp(wholeNumber(type), 0, mostItems); }
    /// That a heading names, "PLANT01_" or "[FORMATO_1]"; -1: none.
    int format() const {
        static const QRegularExpression table(uR"(^(?:PLANT|\[FORMATO_)(\d+))"_s);
        const auto match = table.match(name);
        return isItemType(type) || !match.hasMatch() ? -1 : wholeNumber(match.captured(1));
    }
};

// --- Assembler text ---

/// Two bits of the code that stands for an item.
int typeCode(const QString &type) {
    static const struct {
        QString type;
        int code;
    } codes[] = {{u"DW"_s, 0x80}, {u"HF"_s, 0x40}, {u"HW"_s, 0xC0}};
    for (const auto &known : codes)
        if (known.type == type)
            return known.code;
    return 0;
}

QString itemLine(const QString &name, const QString &type, bool isWord) {
    const QString code = hexadecimal(typeCode(type), 2);
    return u"\t\t"_s + (isWord ? u"DC.W"_s : u"DC.B"_s) + u"\t{("_s + name + u" - DATOS_) & "_s
           + (isWord ? u"$3FFF | $"_s + code + u"00}"_s : u"$3F | $"_s + code + u'}') + lineEnd;
}

/// Where each sheet begins, counted from the first one; the last value is where they end.
class PointerTable {
public:
    void add(int offset) {
        constexpr int perLine = 8;
        m_text += (++m_count % perLine == 0 ? lineEnd + u"\t\tDC.W\t$"_s : u",$"_s)
                  + hexadecimal(offset, 4);
    }
    QString text() const { return m_text + lineEnd; }

private:
    QString m_text = u"PSHEETS_:\tDC.W\t$0000"_s;
    int m_count = 0;
};

// --- Page "F7" ---

constexpr int firstSheetRow = 1;

constexpr int typeColumn(int sheetRow) {
    return 2 * sheetRow + 1;
}
constexpr bool isTypeColumn(int column) {
    return column % 2 != 0;
}

QString storedType(const QString &type) {
    if (type.isEmpty())
        return {};
    if (!isItemType(type))
        return zeroPadded(wholeNumber(type), typeLength);
    const QChar width = type.size() < typeLength ? QChar() : type[1];
    return type.front() + (u"FW,"_s.contains(width) ? QString(width) : u"F"_s);
}

QString nextType(const QString &type) {
    if (!isItemType(type)) {
        const int items = wholeNumber(type);
        return decimal(items < mostItems ? items + 1 : 0);
    }
    return type == u"DF" ? u"DW"_s : type == u"DW" ? u"HW"_s : type == u"HW" ? u"HF"_s : u"DF"_s;
}

/// The entries are filled one behind the other.
bool canBeFilled(const GridPage &page) {
    const int row = page.Fila, column = page.Columna;
    if (row < firstSheetRow || column < typeColumn(0))
        return false;
    if (row > firstSheetRow)
        return !page.text(row - 1, column).isEmpty();
    return column < typeColumn(1) || !page.text(entriesPerRow, column - 2).isEmpty();
}

/// Whether a format in front of this entry counts it among its items.
bool isItem(const Sistema61 &sistema, int index) {
    for (int header = index - 1; header >= std::max(0, index - mostItems); --header) {
        const Entry entry = Entry::at(sistema, header);
        if (!entry.isEmpty() && !isItemType(entry.type) && header + entry.items() >= index)
            return true;
    }
    return false;
}

} // namespace

QString DataSheetItem::type() const {
    return (isHexadecimal ? u"H"_s : u"D"_s) + (isWord ? u'W' : u'F');
}

QList<DataSheet> shownDataSheets(const Sistema61 &sistema) {
    QList<DataSheet> sheets;
    if (!showsDataSheets(sistema))
        return sheets;
    for (int index = 0; index < entryCount && !Entry::at(sistema, index).isEmpty(); ++index) {
        const Entry entry = Entry::at(sistema, index);
        if (!isItemType(entry.type))
            sheets += DataSheet{entry.format(), {}};
        else if (!sheets.isEmpty())
            sheets.last().items +=
                DataSheetItem{entry.name, entry.type.endsWith(u'W'), entry.type.startsWith(u'H')};
    }
    return sheets;
}

QList<DataSheetItem> shownItems(const Sistema61 &sistema) {
    QList<DataSheetItem> items;
    for (const DataSheet &sheet : shownDataSheets(sistema))
        items += sheet.items;
    return items;
}

Sistema61 withoutDataSheets(Sistema61 sistema) {
    for (int index = 0; index < entryCount; ++index)
        sistema.Interfaz(index % entriesPerRow, row::dataSheets + index / entriesPerRow, {});
    return sistema;
}

QStringList dataSheetTexts(const Sistema61 &sistema) {
    QStringList texts;
    for (int index = 0; index < entryCount && !Entry::at(sistema, index).isEmpty(); ++index) {
        const Entry entry = Entry::at(sistema, index);
        const int format = entry.format();
        texts +=
            entry.type
            + (hasFormat(sistema, format) ? sistema[formatCell(format)].simplified() : entry.name);
    }
    return texts;
}

bool showsDataSheets(const Sistema61 &sistema) {
    constexpr QChar withDataSheets = u'2'; // "2 Visualizacion con Planillas"
    return std::ranges::any_of(scanGroups, [&sistema](int scanGroup) {
        return sistema[{group::display, scanGroup}].startsWith(withDataSheets);
    });
}

QString checkDataSheets(const Sistema61 &sistema) {
    int heading = 0;
    for (int sheet = 1; heading < entryCount && !Entry::at(sistema, heading).isEmpty(); ++sheet) {
        int next = heading + 1;
        while (next < entryCount && isItemType(Entry::at(sistema, next).type))
            ++next;
        const int items = next - heading - 1, told = Entry::at(sistema, heading).items();
        if (told != items)
            return u"LA PLANILLA %1 TIENE %2 VARIABLES, Y SU CASILLA T. DICE %3"_s.arg(
                decimal(sheet), decimal(items), decimal(told));
        if (const int format = Entry::at(sistema, heading).format();
            format >= 0 && !hasFormat(sistema, format))
            return u"LA PLANILLA %1 MUESTRA EL FORMATO %2, QUE NO EXISTE. ELIJALE OTRO"_s.arg(
                decimal(sheet), zeroPadded(format, 2));
        heading = next;
    }
    return {};
}

QString dataSheetCode(const Sistema61 &sistema, const AliasTable &aliases) {
    PointerTable pointers;
    QString sheets, checks;
    int offset = 0, sheetCount = 0, items = 0, left = 0;
    for (int i = 0; i < entryCount; ++i) {
        const Entry entry = Entry::at(sistema, i);
        if (entry.isEmpty())
            break;
        const QString name = Aliastoreal(aliases, entry.name).text;
        if (left == 0) {
            sheets += u"SHEET"_s + decimal(sheetCount++).rightJustified(2, u'0') + u"_:\tDC.W\t"_s
                      + name + lineEnd;
            offset += 2;
            left = items = entry.items();
        } else {
            const bool isWord = isExtendedVisualizer(sistema, items - left);
            sheets += itemLine(name, entry.type, isWord);
            if (!isWord)
                checks += reachCheck(name);
            offset += isWord ? 2 : 1;
            --left;
        }
        if (left == 0)
            pointers.add(offset);
    }
    return pointers.text() + (sheets.isEmpty() ? QString() : sheets + checks + lineEnd);
}

void showDataSheets(const Sistema61 &sistema, GridPage &page) {
    for (int i = 0; i < entryCount; ++i) {
        Entry entry = Entry::at(sistema, i);
        if (entry.name.isEmpty())
            entry = {};
        else if (!isItemType(entry.type))
            entry.type = decimal(wholeNumber(entry.type));
        const int row = firstSheetRow + i % entriesPerRow, column = typeColumn(i / entriesPerRow);
        page.set(row, column, entry.type);
        page.set(row, column + 1, entry.name);
    }
}

void storeDataSheets(Sistema61 &sistema, const GridPage &page) {
    for (int i = 0; i < entryCount; ++i) {
        const int item = i % entriesPerRow, sheetRow = i / entriesPerRow;
        const int row = firstSheetRow + item, column = typeColumn(sheetRow);
        const QString type = storedType(page.text(row, column));
        sistema.Interfaz(item, row::dataSheets + sheetRow,
                         type.isEmpty() ? QString() : type + page.text(row, column + 1));
    }
}

Referenciapendiente editDataSheet(Sistema61 &sistema, GridPage &page) {
    const int row = page.Fila, column = page.Columna;
    const QString typed = page.typed.value_or(page.text(row, column));
    page.typed.reset();
    if (!canBeFilled(page))
        return Referenciapendiente::None;
    if (isTypeColumn(column)) {
        const bool hasName = !page.text(row, column + 1).isEmpty();
        page.set(row, column, hasName ? nextType(typed) : QString());
        storeDataSheets(sistema, page);
        return Referenciapendiente::None;
    }
    const int index = (column / 2 - 1) * entriesPerRow + row - firstSheetRow;
    return isItem(sistema, index) ? Referenciapendiente::Variable : Referenciapendiente::Format;
}

void completeDataSheetEntry(Sistema61 &sistema, GridPage &page, int row, int column,
                            Referenciapendiente pasted) {
    if (isTypeColumn(column))
        return;
    const QString type = page.text(row, column - 1);
    if (pasted == Referenciapendiente::Format)
        page.set(row, column - 1, decimal(wholeNumber(type)));
    else if (!isItemType(type))
        page.set(row, column - 1, u"DF"_s);
    storeDataSheets(sistema, page);
}
