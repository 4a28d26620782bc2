#include "project/project_information.h"

#include "platform/dates.h"
#include "platform/text.h"

#include <QRegularExpression>

namespace {

QString written(const QDate &date) {
    return upper(longDate(date));
}

/// Cells of the page that repeat a setting of this computer or of the chip.
constexpr struct {
    Cell shown, source;
} repeated[]{
    {cell::projectSerialPort, cell::portNumber},
    {cell::userCrystal, cell::oscillator},
    {cell::monitorCrystal, cell::monitorFrequency},
    {cell::projectPortList, cell::portList},
    {cell::projectDedicatedPort, cell::dedicatedPort},
    {cell::projectIrqVoltage, cell::irqVoltageOff},
    {cell::projectBootloaderOnly, cell::burnBootloaderOnly},
    {cell::projectLinkTime, cell::linkTime},
    {cell::projectPowerOffTime, cell::powerOffTime},
};

} // namespace

void refreshProjectInformation(Sistema61 &sistema, const Board &board, const QString &programName) {
    for (const auto &[shown, source] : repeated)
        sistema.set(shown, sistema[source]);
    sistema.set(cell::projectProgrammer, trim(board.model + u' ' + sistema[cell::firmwareType]));

    const QString tag = sistema[cell::versionTag];
    if (tag.isEmpty() || versionTagOf(tag) != tag) {
        const QString named = versionTagOf(programName);
        sistema.set(cell::versionTag, named.isEmpty() ? u"_V_01_01"_s : named);
        if (named.isEmpty() || sistema[cell::versionTagDate].isEmpty())
            sistema.set(cell::versionTagDate, sistema[cell::projectStart]);
    }
    sistema.set(cell::projectVersion, mid(sistema[cell::versionTag], 2));
    sistema.set(cell::versionDate, sistema[cell::versionTagDate]);
}

void stampProjectStart(Sistema61 &sistema, const QDate &today) {
    sistema.set(cell::projectStart, written(today));
}

void stampLastChange(Sistema61 &sistema, const QDate &today) {
    sistema.set(cell::lastChange, written(today));
}

void stampVersion(Sistema61 &sistema, const QString &tag, const QDate &today) {
    sistema.set(cell::versionTag, tag);
    sistema.set(cell::versionTagDate, written(today));
}

QString versionTagOf(const QString &name) {
    static const QRegularExpression tag(u"_V_\\d\\d_\\d\\d\\z"_s);
    return tag.match(name).captured();
}
