#include "build/resources/serial_frames.h"

#include "build/resources/serial.h"
#include "platform/numbers.h"

#include <algorithm>
#include <cctype>

namespace {

using StepKind = SerialFrame::Kind;

/// Higher numbers in a table are characters.
enum class TableItem { Identity, Address, Xon, Xoff, Count, Function, Data, Check };

class FrameTableReader {
public:
    FrameTableReader(const PortSettings &settings, int row, const FrameRules &rules)
        : m_settings(settings), m_row(row), m_rules(rules) {}

    std::optional<SerialFrame> read() {
        constexpr int mostSteps = 128;
        for (int cell = 0; cell < listLength; ++cell) {
            const QString text = m_settings.text({cell, m_row});
            const PortSettings::Storage variable = m_settings.variableNamed(text);
            if (text.isEmpty() && hasItemsFrom(cell))
                return {};
            if (variable.length == 0 && serial::endsTable(text))
                break;
            if (!(variable.length > 0 ? addVariable(variable) : addItem(text)))
                return {};
        }
        if (m_frame.steps.isEmpty() || m_frame.steps.size() > mostSteps)
            return {};
        return m_frame;
    }

private:
    /// Behind a gap they would be left out.
    bool hasItemsFrom(int cell) const {
        while (cell < listLength && !m_settings.isSet({cell, m_row}))
            ++cell;
        return cell < listLength;
    }

    bool addItem(const QString &text) {
        constexpr int lastCharacter = 127;
        if (!text.front().isDigit() || number(text) > lastCharacter)
            return false;
        switch (const int code = wholeNumber(text); TableItem(code)) {
        case TableItem::Identity:
            return m_rules.hasIdentity && add({StepKind::Identity});
        case TableItem::Address:
            return addNamedField(u"DRCOM"_s, m_frame.addressField);
        case TableItem::Count:
            return addNamedField(u"CNCOM"_s, m_frame.countField);
        case TableItem::Function:
            return addNamedField(u"FNCOM"_s, m_frame.functionField);
        case TableItem::Xon:
        case TableItem::Xoff:
            return addLiteral(TableItem(code) == TableItem::Xon ? m_rules.xon : m_rules.xoff);
        case TableItem::Data:
            return !m_frame.has(StepKind::Data) && add({StepKind::Data});
        case TableItem::Check:
            m_frame.steps.append({StepKind::Check});
            return std::ranges::count(m_frame.steps, StepKind::Check, &SerialFrame::Step::kind) == 1
                   && !m_frame.has(StepKind::Ending);
        default:
            return addLiteral(code);
        }
    }

    bool add(const SerialFrame::Step &step) {
        const bool couldBeData = m_frame.isOpen();
        m_frame.steps.append(step);
        return !couldBeData;
    }

    bool addLiteral(int code) {
        if (!m_frame.isOpen())
            return add({StepKind::Literal, code});
        const bool endsData = m_frame.has(StepKind::Ending) || !std::isxdigit(code);
        m_frame.steps.append({StepKind::Ending, code});
        return m_rules.isHexadecimal && endsData;
    }

    bool addField(const QString &place) { return add({StepKind::Field, m_frame.fields++, place}); }

    bool addNamedField(const QString &name, int &field) {
        if (!m_frame.has(StepKind::Data))
            field = m_frame.fields;
        return addField(name + (m_row == row::serialReceive ? u"RX_"_s : u"TX_"_s));
    }

    bool addVariable(const PortSettings::Storage &variable) {
        m_frame.hasWords |= variable.length == 2;
        for (int byte = 0; byte < variable.length; ++byte)
            if (!addField(u"{%1 + !%2}"_s.arg(variable.label).arg(byte)))
                return false;
        return true;
    }

    const PortSettings &m_settings;
    int m_row;
    FrameRules m_rules;
    SerialFrame m_frame;
};

} // namespace

bool SerialFrame::has(Kind kind) const {
    return std::ranges::count(steps, kind, &Step::kind) > 0;
}

std::optional<SerialFrame> tableFrame(const PortSettings &settings, int row,
                                      const FrameRules &rules) {
    return FrameTableReader(settings, row, rules).read();
}

SerialFrame freeFrame(bool hasIdentity, bool hasCheck) {
    SerialFrame frame;
    if (hasIdentity)
        frame.steps.append({StepKind::Identity});
    frame.steps.append({StepKind::Data});
    if (hasCheck)
        frame.steps.append({StepKind::Check});
    return frame;
}

void tellFrame(ServicePlan &plan, const QString &direction, const SerialFrame &frame,
               int checkBytes) {
    static const QString kinds[] = {u"literal"_s, u"ending"_s, u"identity"_s,
                                    u"field"_s,   u"data"_s,   u"check"_s};
    const auto tell = [&](QStringView name, const auto &figure) {
        plan.tell(direction + name.toString(), figure);
    };
    bool behindData = false, checksOpenData = false;
    for (int index = 0; const SerialFrame::Step &step : frame.steps) {
        const QString digits = zeroPadded(index++, 3);
        tell(QString(u"Kind"_s + digits), kinds[int(step.kind)]);
        tell(QString(u"Value"_s + digits), step.value);
        tell(QString(u"Place"_s + digits), step.place);
        behindData |= step.kind == StepKind::Data;
        checksOpenData |= step.kind == StepKind::Check && behindData && frame.isOpen();
    }
    tell(u"Steps", int(frame.steps.size()));
    tell(u"Fields", frame.fields);
    tell(u"AddressField", frame.addressField);
    tell(u"CountField", frame.countField);
    tell(u"FunctionField", frame.functionField);
    tell(u"Identity", frame.has(StepKind::Identity));
    tell(u"Data", frame.has(StepKind::Data));
    tell(u"Open", frame.isOpen());
    tell(u"Check", frame.has(StepKind::Check) ? checkBytes : 0);
    tell(u"OpenCheck", checksOpenData ? checkBytes : 0);
}
