#include "build/resources/flash_plan.h"

#include "build/resources/scan_groups.h"
#include "build/resources/service_lines.h"
#include "model/configuration/symbol_areas.h"
#include "platform/codepage.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr QStringView arraysDoNotFit =
    u"LOS ARREGLOS NO CABEN. RESERVE MAS EN ALMACENAMIENTO FLASH: "
    "CADA UNO OCUPA PAGINAS ENTERAS DE 128 BYTES";
constexpr int unprotected = -1;

class FlashPlanner {
public:
    explicit FlashPlanner(ServicePlan &plan)
        : m_plan(plan),
          m_sistema(plan.sistema),
          m_start(twosComplement(hexadecimalNumber(m_sistema[cell::romStart]), 16)),
          m_page(std::max(1, wholeNumber(m_sistema[cell::flashPageLength]))) {}

    void run() {
        const std::optional<int> groupRow = m_plan.groupOf(group::flash, u"FLASH"_s);
        if (groupRow)
            checkCycles();
        const int dataEnd = m_start + planDataArea(groupRow.has_value());
        const int backupArea = planBackup();
        const int programStart = dataEnd + 2 * backupArea;
        m_plan.tell(u"flashGroup"_s, groupRow.value_or(0));
        m_plan.tell(u"arrayCount"_s, int(m_plan.arrays.size()));
        m_plan.tell(u"dataEnd"_s, dataEnd);
        m_plan.tell(u"programStart"_s, programStart);
        m_plan.tell(u"flashProtection"_s,
                    protection((programStart - m_start) / m_page, groupRow || backupArea > 0));
    }

private:
    int inWholePages(int bytes) const { return (bytes + m_page - 1) / m_page * m_page; }

    void checkCycles() {
        for (const Cell cycles : {cell::flashEraseCycles, cell::flashWriteCycles})
            if (const double count = number(m_sistema[cycles]);
                count != std::clamp(wholePart(count), 0, 0xFF))
                m_plan.refuse(u"LOS CICLOS DE BORRADO Y DE ESCRITURA VAN DE 0 A 255");
    }

    /// An extended visualizer takes a low offset for one of RAM. Where none shows an array they
    /// keep their place: an update of the program leaves there what a chip has saved.
    int unusedStart() const {
        const bool extended = number(ofAllGroups(m_sistema, group::display)) > 0
                              && !m_sistema[cell::displayVectors].isEmpty();
        const bool shown = wholeNumber(m_sistema[cell::routinesUsed]) & showsArrays
                           || !m_sistema[cell::dataSheet].isEmpty();
        return extended && shown ? inWholePages(hexadecimalNumber(m_sistema[cell::ramEnd]) + 1) : 0;
    }

    /// Answers its length.
    int planDataArea(bool isWritten) {
        const QString reserved = trim(m_sistema[cell::initialDataLength]);
        if (reserved.isEmpty() && !isWritten) {
            m_plan.tell(u"arraysStart"_s, m_start);
            return 0;
        }
        const int unused = m_plan.arrays.isEmpty() ? 0 : unusedStart();
        m_plan.tell(u"arraysStart"_s, m_start + unused);
        int needed = unused;
        QList<int> firstPages;
        for (const FlashArray &array : m_plan.arrays) {
            firstPages += (m_start + needed) / m_page & 0xFF;
            needed += inWholePages(array.length);
            if (!reserved.isEmpty() && needed > number(reserved))
                m_plan.refuse(arraysDoNotFit, array.name);
        }
        m_plan.tell(u"arrayPages"_s, byteList(firstPages));
        if (reserved.isEmpty())
            return needed;
        const int size = twosComplement(hexadecimalNumber(m_sistema[cell::romEnd]), 16) - m_start;
        const int length = std::clamp(wholeNumber(reserved), 0, std::max(0, size));
        if (inWholePages(length) != number(reserved))
            m_plan.refuse(u"LA LONGITUD DE DATOS INICIALES DEBE SER UN MULTIPLO DE 128 QUE QUEPA "
                          "EN LA FLASH",
                          reserved);
        return length;
    }

    /// Answers the length of one area.
    int planBackup() {
        constexpr int countAndSum = 3;
        int length = 0;
        for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Variables); ++entry)
            length += wholeNumber(symbolAt(m_sistema, SymbolArea::Variables, entry).name);
        const int routines = wholeNumber(m_sistema[cell::routinesUsed]);
        const bool wanted = routines & usesBackup;
        const int area = wanted ? inWholePages(length + countAndSum) : 0;
        m_plan.tell(u"backupLength"_s, length);
        m_plan.tell(u"backupArea"_s, area);
        m_plan.tell(u"backupLayout"_s, backupLayout(routines & savesBackup));
        return area;
    }

    /// A chip in use keeps the backup of the program that it had before. When a variable has come,
    /// gone or moved since, or a flag in its byte, the values would go to others. And when nobody
    /// saves any more, the machine would start for ever with those of long ago.
    int backupLayout(bool isSaved) const {
        constexpr int rows = 4, flagsInRow = 4 * 9; // with their bytes
        QString names = isSaved ? QString() : u"-"_s;
        for (const auto &[first, cells] : {std::pair(row::ramVariables, listLength),
                                           {row::flags, flagsInRow},
                                           {row::moreFlags, flagsInRow}})
            for (int place = 0; place < rows * cells; ++place)
                names += m_sistema[inRows({0, first}, place, cells)] + u'/';
        return qChecksum(toCodePage(names));
    }

    int protection(int firstProgramPage, bool isWritten) {
        static const QRegularExpression twoDigits(u"^[0-9A-Fa-f]{2}$"_s);
        const QString lock = trim(m_sistema[cell::flashLock]);
        if (lock.isEmpty() || lock == u"0")
            return unprotected;
        const int page = lock == u"1"                       ? firstProgramPage
                         : twoDigits.match(lock).hasMatch() ? hexadecimalNumber(lock)
                                                            : unprotected;
        if (page < (isWritten ? firstProgramPage : 0))
            m_plan.refuse(u"EL BLOQUEO DE LA FLASH DEBE SER 0, 1 O DOS DIGITOS HEXADECIMALES QUE "
                          "DEJEN LIBRES LOS DATOS");
        if (number(m_sistema[cell::onlineProgramming]) > 0)
            m_plan.refuse(u"EL BOOTLOADER NO PUEDE ACTUALIZAR UNA FLASH BLOQUEADA");
        return page;
    }

    ServicePlan &m_plan;
    const Sistema61 &m_sistema;
    int m_start, m_page;
};

} // namespace

void planFlash(ServicePlan &plan) {
    FlashPlanner(plan).run();
}
