#include "build/resources/display_plan.h"

#include "build/resources/display.h"
#include "build/resources/display_drivers.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

struct NamedSetting {
    Cell place;
    QStringView what;
};
constexpr NamedSetting optionalDisplayNames[] = {
    {cell::displayRoutine, u"LA RUTINA DE SALIDA DEL DISPLAY"},
    {cell::displayRoutineChange, u"LA BANDERA DE CAMBIO DE RUTINA DEL DISPLAY"},
    {cell::displayOffFlag, u"LA BANDERA DE APAGADO DEL DISPLAY"},
    {cell::displayStartFlag, u"LA BANDERA DE INICIALIZACION DEL DISPLAY"},
    {cell::displayChangeBit, u"LA BANDERA DE JUSTIFICACION DEL DISPLAY"},
    {cell::displayMaskBit, u"LA BANDERA DE ENMASCARAMIENTO DEL DISPLAY"},
    {cell::displayWildcardLock, u"LA BANDERA DE BLOQUEO DEL COMODIN DEL DISPLAY"},
    {cell::displayCursor, u"LA VARIABLE DEL CURSOR DEL DISPLAY"},
    {cell::displayOffset, u"LA VARIABLE DE DESPLAZAMIENTO DEL DISPLAY"},
};

/// Characters that stand in the place of others.
constexpr NamedSetting displayCharacters[] = {
    {cell::displayBlank, u"EL CARACTER BLANCO DEL DISPLAY"},
    {cell::displayFillCharacter, u"EL CARACTER DE JUSTIFICACION DEL DISPLAY"},
    {cell::displayMaskCharacter, u"EL CARACTER DE ENMASCARAMIENTO DEL DISPLAY"},
    {cell::displayWildcardValue, u"EL REEMPLAZO DE COMODIN DEL DISPLAY"},
};

class DisplayPlanner {
public:
    DisplayPlanner(ServicePlan &plan, ServiceLines &lines, const ChosenDisplay &display)
        : m_plan(plan), m_lines(lines), m_sistema(plan.sistema), m_display(display) {}

    void run(double frequency) {
        checkNames();
        checkCharacters();
        planFormats();
        planVisualizers();
        planScrolling();
        const int turns = planDisplayDriver(m_plan, m_lines, m_display, frequency);
        constexpr double halfBlink = 0.4; // seconds
        m_plan.tell(u"displayBlink"_s, std::clamp(rounded(halfBlink * frequency / turns), 1, 0xFF));
    }

private:
    void checkNames() {
        for (const auto &[place, what] : optionalDisplayNames)
            m_lines.isNamed(place, what);
        if (m_display.type == DisplayType::Routine
            || !m_sistema[cell::displayRoutineChange].isEmpty())
            m_lines.needName(cell::displayRoutine, optionalDisplayNames[0].what);
    }

    void checkCharacters() {
        for (const auto &[place, what] : displayCharacters)
            if (const QString code = trim(m_sistema[place]);
                !code.isEmpty() && (!code.front().isDigit() || wholeNumber(code) > 0xFF))
                m_plan.refuse(u"%1 DEBE ESTAR ENTRE 0 Y 255"_s.arg(what));
    }

    void planFormats() {
        QString marks;
        for (int number = 0; number < formatCount; ++number) {
            const bool exists = hasFormat(m_sistema, number);
            const FormatBytes format =
                layOutFormat(m_sistema, exists ? m_sistema[formatCell(number)] : QString());
            const QString fault = faultOfFormat(m_sistema, number);
            // The display begins with the first one, so that is always there. The blocks that show
            // another one refuse it themselves.
            const bool placed = number == 0 || (exists && fault.isEmpty());
            m_plan.tell(u"format"_s + zeroPadded(number, 2),
                        placed ? byteList(format.bytes) : QString());
            if (!fault.isEmpty() && (number == 0 || hasDataSheets(m_sistema)))
                m_plan.refuse(fault);
            if (placed)
                marks += format.marks;
        }
        const auto has = [&marks](QChar one, QChar other) {
            return marks.contains(one) || marks.contains(other);
        };
        m_plan.tell(u"displayDigits"_s, has(u'0', u'#'));
        m_plan.tell(u"displayJustifies"_s, has(u'#', u'&'));
        m_plan.tell(u"displayTexts"_s, has(u'@', u'&'));
    }

    void planVisualizers() {
        const int count = wholeNumber(m_sistema[cell::numericFields]);
        QList<int> places;
        int offset = 0;
        for (int each = 0; each < visualizerCount; ++each) {
            const int bytes = each >= count ? 0 : isExtendedVisualizer(m_sistema, each) ? 2 : 1;
            m_plan.tell(u"visualizer"_s + decimal(each), bytes);
            if (bytes > 0)
                places += 2 * offset + bytes - 1;
            offset += bytes;
        }
        m_plan.tell(u"visualizerBytes"_s, offset);
        m_plan.tell(u"visualizerPlaces"_s, byteList(places));
        m_plan.tell(u"displayExtended"_s, offset > places.size());
        int arrayBytes = 0;
        for (const FlashArray &array : m_plan.arrays)
            arrayBytes += array.length;
        m_plan.tell(u"displayArrayBytes"_s, arrayBytes);
    }

    void planScrolling() {
        int limit = m_display.length;
        if (!m_sistema[cell::displayOffset].isEmpty())
            limit = m_lines.constant(cell::displayRotation, u"EL LIMITE DEL DESPLAZAMIENTO")
                        .value_or(limit);
        if (limit < 1 || limit > 0xFF)
            return m_plan.refuse(u"EL LIMITE DEL DESPLAZAMIENTO DEBE ESTAR ENTRE 1 Y 255");
        m_plan.tell(u"displayLimit"_s, limit);
        m_plan.tell(u"formatsEnd"_s,
                    byteList(QList<int>(std::max(0, limit - m_display.length),
                                        wholeNumber(m_sistema[cell::displayBlank]))));
    }

    ServicePlan &m_plan;
    ServiceLines &m_lines;
    const Sistema61 &m_sistema;
    ChosenDisplay m_display;
};

} // namespace

bool hasPanel(const Sistema61 &sistema) {
    const QString letter = sistema[cell::displayEnablePort];
    return letter.size() == 1 && u"RTU"_s.contains(letter);
}

bool hasDataSheets(const Sistema61 &sistema) {
    constexpr int withSheets = 2;
    return !sistema[cell::dataSheet].isEmpty() && std::ranges::any_of(scanGroups, [&](int row) {
        return number(sistema.Interfaz(group::display, row)) == withSheets;
    });
}

void planDisplay(ServicePlan &plan) {
    ServiceLines lines(plan);
    const ChosenDisplay display = ChosenDisplay::of(plan.sistema);
    const std::optional<int> groupRow = plan.groupOf(group::display, u"DISPLAY"_s);
    // Without a type or a format the build ends as soon as the template is read.
    const bool runs = groupRow && display.type != DisplayType::None;
    plan.tell(u"displayGroup"_s, runs ? *groupRow : 0);
    plan.tell(u"displayOnSci"_s, 0);
    plan.tell(u"displayHasSheets"_s, hasDataSheets(plan.sistema));
    if (!runs)
        return;
    if (hasPanel(plan.sistema))
        return plan.refuse(panelsNotServed);
    DisplayPlanner(plan, lines, display).run(turnsInSecond(plan.sistema, *groupRow));
}
