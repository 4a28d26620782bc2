#include "target/trace/serial_grapher.h"

#include "platform/numbers.h"
#include "target/programmer/grabacion61.h"
#include "target/trace/grapher_link.h"

namespace {

/// Channels of this name take the bytes of the frame one after the other.
constexpr QStringView nextBytes = u"Trazar";

} // namespace

SerialGrapher::SerialGrapher(Grabacion61 &link)
    : Plot(link, std::chrono::milliseconds(2)),
      m_variables(readGrapherVariables(link.context.sistema)),
      m_variableValues(GrapherVariable::most) {}

QStringList SerialGrapher::variableNames() const {
    QStringList names{nextBytes.toString()};
    if (settings.showsVariables)
        for (const GrapherVariable &variable : listedVariables(m_variables))
            names += variable.title;
    return names;
}

void SerialGrapher::askBaud() {
    QString &baud = settings.Baudiosgraficador;
    if (number(baud) < slowestBaud)
        baud = decimal(slowestBaud);
    const std::optional<QString> answer =
        m_link.context.prompts.input({u"Digite la Tasa de Baudios de la Comunicación"_s, baud});
    if (!answer || number(*answer) < slowestBaud)
        return;
    baud = trim(*answer);
    storePlotSettings(m_link.context.settings, settings);
    if (Adquiriendo())
        resume();
}

void SerialGrapher::Enviacomponentes(const QByteArray &command) {
    if (command.isEmpty())
        return;
    if (Adquiriendo())
        static_cast<GrapherLink *>(source())->queue(command);
    else if (openPort() && !m_link.context.port.send(command).isEmpty())
        tell(linkTexts().portGone);
}

void SerialGrapher::showVariables(bool shown) {
    settings.showsVariables = shown;
    emit changed();
}

void SerialGrapher::setVariable(int row, const GrapherVariable &variable) {
    m_variables[row] = variable;
    storeGrapherVariables(m_link.context.sistema, m_variables);
    emit changed();
}

std::unique_ptr<FrameSource> SerialGrapher::acquire() {
    if (frameLength() == 0) {
        tell(linkTexts().noLength);
        return {};
    }
    if (!openPort())
        return {};
    tell(u"Graficando la Señal del Microcontrolador"_s);
    return std::make_unique<GrapherLink>(
        m_link, [this] { return frameLength(); },
        isAsynchronous ? GrapherLink::Pace::Free : GrapherLink::Pace::Asked, linkTexts());
}

int SerialGrapher::offsetOf(int channel) const {
    const QString &name = channelAt(channel).variable;
    if (name == nextBytes) {
        int offset = 0;
        for (int before = 0; before < channel; ++before)
            offset += channelAt(before).variable == nextBytes ? formatOf(before).length : 0;
        return offset;
    }
    const QList<GrapherVariable> listed = listedVariables(m_variables);
    const auto row = std::ranges::find(listed, name, &GrapherVariable::title);
    return row == listed.end() ? -1 : bytesOfVariables(listed.first(row - listed.begin()));
}

QString SerialGrapher::takeFrame(const QByteArray &frame) {
    for (int row = 0, offset = 0; settings.showsVariables && row < m_variables.size(); ++row) {
        const ValueFormat format = m_variables[row].format();
        if (const QString value = valueText(frame, offset, format); !value.isEmpty())
            m_variableValues[row] = value;
        offset += format.length;
    }
    return frameText(frame).chopped(1);
}

bool SerialGrapher::openPort() {
    const bool opened = m_link.Controlpuerto(true, wholeNumber(settings.Baudiosgraficador));
    if (!opened)
        tell(linkTexts().portGone);
    return opened;
}

/// The lengths of all channels together, and enough to reach the end of each. 0: none has a place.
int SerialGrapher::frameLength() const {
    int sum = 0, end = 0;
    for (int channel = 0; channel < channelCount; ++channel)
        if (const int offset = offsetOf(channel); offset >= 0) {
            sum += formatOf(channel).length;
            end = std::max(end, offset + formatOf(channel).length);
        }
    if (sum > 0 && settings.showsVariables)
        end = std::max(end, bytesOfVariables(listedVariables(m_variables)));
    return std::max(sum, end);
}
