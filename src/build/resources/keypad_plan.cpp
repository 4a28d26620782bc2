#include "build/resources/keypad_plan.h"

#include "build/resources/bit_lists.h"
#include "build/resources/display_drivers.h"
#include "build/resources/display_plan.h"
#include "build/resources/keypad.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "platform/codepage.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr QStringView keyRowBits = u"DE BARRIDO DEL TECLADO",
                      keyColumnBits = u"DE RETORNO DEL TECLADO";

enum class KeypadKind { Matrix, Shift, Decoded, Coded };

/// So are rows without any pin, though the routine may still have to be chosen.
bool isReadByRoutine(const Sistema61 &sistema) {
    const auto isEmpty = [&sistema](Cell place) { return sistema[place].isEmpty(); };
    return !isEmpty(cell::keyRoutine)
           || (!isEmpty(cell::keyScanBits) && isEmpty(cell::keyScanPort)
               && isEmpty(cell::keyReturnPort) && isEmpty(cell::keySerialPins));
}

KeypadKind kindOfKeypad(const Sistema61 &sistema) {
    if (sistema[cell::keyScanPort] == u"X")
        return KeypadKind::Coded;
    if (isReadByRoutine(sistema))
        return KeypadKind::Decoded;
    return sistema[cell::keySerialPins].isEmpty() ? KeypadKind::Matrix : KeypadKind::Shift;
}

bool scansLow(const Sistema61 &sistema) {
    return sistema[cell::keyScanLogic] == u"0";
}

/// With different logics something between rows and keys inverts, and wants to be driven.
bool releasesRows(const Sistema61 &sistema) {
    return scansLow(sistema) == (sistema[cell::keyReturnLogic] == u"0");
}

class KeypadPlanner {
public:
    KeypadPlanner(ServicePlan &plan, double frequency)
        : m_plan(plan), m_lines(plan), m_sistema(plan.sistema), m_frequency(frequency) {}

    void run() {
        static const QString kinds[] = {u"matrix"_s, u"shift"_s, u"decoded"_s, u"coded"_s};
        const KeypadKind kind = kindOfKeypad(m_sistema);
        m_plan.tell(u"keypadKind"_s, kinds[int(kind)]);
        if (kind == KeypadKind::Matrix)
            matrix();
        else if (kind == KeypadKind::Shift)
            shiftRegisters();
        else
            m_lines.needName(cell::keyRoutine, u"LA RUTINA DEL TECLADO");
        planRows();
        planTimes(kind == KeypadKind::Matrix  ? m_rows
                  : kind == KeypadKind::Shift ? m_rows * keysInRow
                                              : 0);
        planCodes();
        planLetters();
    }

private:
    void matrix() {
        const PortBits rows = m_lines.bits(cell::keyScanPort, cell::keyScanBits,
                                           u"EL PUERTO DE BARRIDO DEL TECLADO", keyRowBits);
        const QStringList ofLcd = lcdDataPins(m_sistema);
        for (const QString &pin : rows.pins()) {
            if (!ofLcd.contains(pin))
                m_lines.claim(pin, PinUse::Line);
            if (!releasesRows(m_sistema))
                m_lines.drive(pin, scansLow(m_sistema));
        }
        m_plan.tell(u"keyReleases"_s, releasesRows(m_sistema));

        PortBits columns = m_lines.bits(cell::keyReturnPort, cell::keyReturnBits,
                                        u"EL PUERTO DE RETORNO DEL TECLADO", keyColumnBits);
        if (columns.bits.size() > keysInRow)
            m_lines.refuseBits(keyColumnBits);
        std::ranges::sort(columns.bits);
        for (const QString &pin : columns.pins())
            takeReturn(pin);
        for (int column = 0; column < keysInRow; ++column)
            m_plan.tell(u"keyColumn"_s + decimal(column), columns.bits.value(column, -1));
    }

    void shiftRegisters() {
        const QStringList pins = m_sistema[cell::keySerialPins].remove(u' ').split(u',');
        m_lines.output(u"keyData"_s, pins.value(0), u"EL PIN DE DATOS DEL TECLADO",
                       scansLow(m_sistema));
        m_lines.output(u"keyClock"_s, pins.value(1), u"EL PIN DE RELOJ DEL TECLADO");
        m_lines.output(u"keyLatch"_s, m_sistema[cell::keySerialSelect],
                       u"EL PIN DE ACTIVACION DEL TECLADO");
        const QString pin = m_sistema[cell::keySerialReturn];
        if (pin.isEmpty())
            return m_lines.refuseMissing(u"EL PIN DE RETORNO DEL TECLADO");
        takeReturn(pin);
        m_plan.tell(u"keyReturn"_s, u"%1,PORT%2_"_s.arg(right(pin, 1), left(pin, 1)));
    }

    void takeReturn(const QString &pin) {
        m_lines.claim(pin, PinUse::Output); // it may have a name, but no button
        if (m_sistema[cell::keyReturnPullUps] != u"1" || !m_plan.hasPin(pin))
            return;
        if (m_sistema[inRows(cell::pullUpAddress, pin[0].unicode() - u'A')].isEmpty())
            m_plan.refuse(u"EL PUERTO DE RETORNO DEL TECLADO NO TIENE PULL-UPS");
        m_plan.markPin(u"servicePullUps"_s, pin);
    }

    void planRows() {
        const QList<int> bits = distinctBits(m_sistema[cell::keyScanBits]);
        if (bits.isEmpty())
            m_lines.refuseBits(keyRowBits);
        m_rows = int(bits.size());
        m_plan.tell(u"keyRows"_s, m_rows);
        m_plan.tell(u"keyBytes"_s, (m_rows + 1) / 2);
        for (int row = 0; row < m_rows; ++row)
            m_plan.tell(u"keyRow"_s + decimal(row), 1 << bits[row]);
        m_plan.tell(u"keyRowMask"_s, bitMask(bits));
        m_plan.tell(u"keyRowRest"_s, scansLow(m_sistema) ? bitMask(bits) : 0);
    }

    void planTimes(int delays) {
        constexpr double bounce = 10e-3, letterTime = 0.8; // seconds
        constexpr int mostCounted = 0xFF;
        const double delay = std::max(0.0, number(m_sistema[cell::keyDelay])) / 1e6;
        if (delays * delay * number(m_sistema[cell::scanFrequency]) > 0.5)
            m_plan.refuse(u"EL RETARDO DE FIJACION DEL TECLADO ES DEMASIADO LARGO");
        m_plan.tell(u"keyDelay"_s, delayPasses(delay * number(m_sistema[cell::busFrequency])));

        const int idle = std::clamp(wholeNumber(m_sistema[cell::keyFrequency]), 0, mostCounted - 1);
        m_plan.tell(u"keyIdleTurns"_s, idle);
        const double periods = std::ceil(m_frequency / (idle + 1) * bounce - 1e-9);
        m_plan.tell(u"keyScans"_s, int(std::clamp(periods + 1, 2.0, double(mostCounted))));
        m_plan.tell(u"keyLetterTurns"_s, std::clamp(rounded(letterTime * m_frequency), 1, 0xFFFF));
    }

    void planCodes() {
        for (int place = cell::keyStates.cell; place <= cell::keyCodeFalling.cell; ++place)
            m_lines.isNamed({place, row::keypad}, u"UN REGISTRO DEL TECLADO");
        checkRegisters();
        for (const QString &entry : keyCodeEntries(m_sistema))
            if (!entry.isEmpty() && !isNumber(entry))
                m_plan.refuse(u"EL ARREGLO DE CODIGOS DEL TECLADO NO ES VALIDO: %1"_s.arg(entry));
        m_lines.isNamed(cell::firstKeyFlag, u"LA BANDERA DE PRIMERA TECLA");
        const std::optional<int> clear =
            m_lines.constant(cell::keyClearCode, u"EL CODIGO DE BORRADO DEL TECLADO");
        m_plan.tell(u"keyClear"_s, clear && *clear >= 0 && *clear < noKeyCode ? *clear : -1);

        const QList<int> codes = codesOfKeys(m_sistema).mid(0, m_rows * keysInRow);
        bool plain = true;
        for (int key = 0; key < codes.size(); ++key)
            plain = plain && codes[key] == key;
        m_plan.tell(u"keyCodes"_s, plain ? QString() : byteList(codes));
    }

    /// Eight keys would hide those of another register.
    void checkRegisters() {
        QStringList names;
        for (const Cell first : {cell::keyStates, cell::keyPresses, cell::keyReleases}) {
            for (int byte = 0; byte < (m_rows + 1) / 2; ++byte) {
                const QString &name = m_sistema[inRows(first, byte)];
                if (!name.isEmpty() && names.contains(name))
                    m_plan.refuse(u"%1 ESTA EN DOS REGISTROS DEL TECLADO"_s.arg(name));
                names += name;
            }
        }
    }

    void planLetters() {
        constexpr int perCode = 5, mostCodes = 32;
        const QString table = m_sistema[cell::keyTexts];
        const int count = std::clamp(int(table.size() + perCode - 1) / perCode, 1, mostCodes);
        QList<int> bytes;
        for (int code = 0; code < count; ++code) {
            for (const char letter :
                 toCodePage(table.mid(code * perCode, perCode).section(u'#', 0, 0)))
                bytes += quint8(letter);
            bytes.resize((code + 1) * (perCode + 1));
        }
        m_plan.tell(u"keyLetters"_s, byteList(bytes));
        m_plan.tell(u"keyLetterCount"_s, count);
    }

    ServicePlan &m_plan;
    ServiceLines m_lines;
    const Sistema61 &m_sistema;
    double m_frequency;
    int m_rows = 0;
};

} // namespace

void planKeypad(ServicePlan &plan) {
    constexpr int entersTexts = 8; // among the marks of the blocks: the menus offer their place
    if (wholeNumber(plan.sistema[cell::functionsUsed]) & entersTexts)
        plan.sistema.set(cell::displayTextsUsed, u"1"_s);
    const std::optional<int> groupRow = plan.groupOf(group::keypad, u"TECLADO"_s);
    plan.tell(u"keypadGroup"_s, groupRow.value_or(0));
    if (!groupRow)
        return;
    if (hasPanel(plan.sistema))
        return plan.refuse(panelsNotServed);
    KeypadPlanner(plan, turnsInSecond(plan.sistema, *groupRow)).run();
}

QStringList releasedKeyRows(const Sistema61 &sistema) {
    if (!someGroupServes(sistema, group::keypad) || kindOfKeypad(sistema) != KeypadKind::Matrix
        || !releasesRows(sistema))
        return {};
    return PortBits{sistema[cell::keyScanPort], distinctBits(sistema[cell::keyScanBits])}.pins();
}
