#include "target/programmer/programmer_search.h"

#include "model/configuration/environment_options.h"
#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/firmware_type.h"
#include "target/programmer/grabacion61.h"

#include <QSerialPortInfo>

using namespace std::chrono_literals;

namespace {

constexpr auto probeTimeout = 100ms;
constexpr int directBaud = 38400;

struct Model {
    int code;
    QStringView label;
    FirmwareType type;
};
constexpr Model models[] = {{0x11, u"ZvdUlt_1", FirmwareType::Integrated},
                            {0x22, u"Serial", FirmwareType::Serial},
                            {0x23, u"Directo", FirmwareType::Direct}};
constexpr Model oldGeneration{0, u"Externo", FirmwareType::External};

const Model &modelOf(int code) {
    const auto model = std::ranges::find(models, code, &Model::code);
    return model == std::end(models) ? oldGeneration : *model;
}

void recordModel(Grabacion61 &link, int code) {
    const Model &model = modelOf(code);
    link.peer.Newprog = model.code;
    Board &board = link.context.board;
    board.found = true;
    board.label = model.label.toString();
    board.model = model.code ? u"  (%1)"_s.arg(model.label) : QString();
}

bool recordStatus(Grabacion61 &link, const std::optional<QByteArray> &reply) {
    if (!reply || byteAt(*reply, 0) != boardReply::status)
        return false;
    recordModel(link, byteAt(*reply, 1));
    link.peer.Velocidad = byteAt(*reply, 2);
    return true;
}

bool isUsb(const LinkContext &context) {
    return QSerialPortInfo(context.ports.device(context.port.number())).hasVendorIdentifier();
}

void synchronize(Grabacion61 &link) {
    link.Comando(boardCommand::synchronize);
    link.Retardo(20ms);
}

/// Asks a device of which nobody knows yet whether it echoes. No reply begins like its command.
std::optional<QByteArray> askStranger(Grabacion61 &link, const QByteArray &command,
                                      qsizetype replyLength) {
    link.peer.echoes = false;
    const std::optional<QByteArray> first = link.Comando(command, 1, probeTimeout);
    if (!first)
        return {};
    const bool echoes = byteAt(*first, 0) == byteAt(command, 0) + command.size();
    const qsizetype skipped = echoes ? command.size() : 0;
    const qsizetype missing = skipped + replyLength - 1;
    const auto rest = missing > 0 ? link.ComReceiver(missing, probeTimeout) : QByteArray();
    if (!rest)
        return {};
    link.peer.echoes = echoes;
    return (*first + *rest).sliced(skipped);
}

bool probeAt(Grabacion61 &link, int baud) {
    if (!link.openPort(baud).isEmpty())
        return false;
    link.peer = {.baud = baud, .usb = isUsb(link.context), .newlyFound = true};
    callProgram(link, 80ms); // long enough for one that listens at 300 baud
    synchronize(link);
    if (recordStatus(link, askStranger(link, boardCommand::status, boardReply::statusLength)))
        return true;
    if (askStranger(link, boardCommand::traceOff, 1) != bytesOf({boardReply::done}))
        return false;
    recordModel(link, oldGeneration.code);
    return true;
}

QList<int> baudsToTry(const Sistema61 &sistema) {
    if (!searchesChipItself(sistema))
        return {Peer::usualBaud};
    QList<int> bauds;
    for (const int baud : {wholeNumber(sistema[cell::bootloaderRate]), Peer::usualBaud, directBaud})
        if (baud > 0 && !bauds.contains(baud))
            bauds += baud;
    return bauds;
}

QList<int> listedPorts(const Sistema61 &sistema) {
    QList<int> numbers;
    for (const QString &entry : sistema[cell::portList].split(u','))
        if (wholeNumber(entry) > 0)
            numbers += wholeNumber(entry);
    return numbers.isEmpty() ? QList{1, 2, 3, 4, 5, 6, 7, 8} : numbers;
}

bool opens(Grabacion61 &link, int number) {
    link.context.port.close();
    return link.context.port.setNumber(number).isEmpty() && link.openPort().isEmpty();
}

void searchList(Grabacion61 &link) {
    QStringList searched;
    for (const int number : listedPorts(link.context.sistema)) {
        const bool exists = opens(link, number);
        link.Portstate = exists && probe(link);
        if (link.Portstate)
            return;
        searched += exists ? portName(link.context.ports, number) : decimal(number);
    }
    link.context.port.close();
    link.context.servicios.Mensaje(burnText::searchedInVain + searched.join(u','));
}

} // namespace

QString portName(const SerialPorts &ports, int number) {
    return u"%1 (%2)"_s.arg(decimal(number), ports.device(number));
}

void searchProgrammer(Grabacion61 &link) {
    Sistema61 &sistema = link.context.sistema;
    if (sistema[cell::portList].isEmpty()) {
        Opcionesentorno(sistema, link.context.settings, EnvironmentStep::Reset);
        Opcionesentorno(sistema, link.context.settings, EnvironmentStep::Store);
    }
    forgetPort(link);
    const QString choice = upper(trim(sistema[cell::portNumber]));
    if (choice == portChoice::none)
        return;
    if (wholeNumber(choice) <= 0)
        return searchList(link);
    link.Portstate = opens(link, wholeNumber(choice));
    if (link.Portstate)
        probe(link);
}

bool probe(Grabacion61 &link) {
    const QList<int> bauds = baudsToTry(link.context.sistema);
    for (const int baud : bauds)
        if (probeAt(link, baud))
            return true;
    forgetProgrammer(link);
    link.peer.baud = bauds.first();
    return false;
}

void forgetProgrammer(Grabacion61 &link) {
    link.peer = {.usb = link.peer.usb};
    link.context.board = {.trim = link.context.board.trim};
}

void forgetPort(Grabacion61 &link) {
    forgetProgrammer(link);
    link.Portstate = false;
    link.context.port.close();
}

bool searchesChipItself(const Sistema61 &sistema) {
    return wholeNumber(sistema[cell::bootloaderMode]) == 1;
}

bool isDirect(const Grabacion61 &link) {
    if (!link.Programador())
        return searchesChipItself(link.context.sistema);
    return modelOf(link.peer.Newprog).type >= FirmwareType::Serial;
}

void callProgram(Grabacion61 &link, Timer1::Time leastBreak) {
    if (!isDirect(link))
        return;
    const std::chrono::milliseconds time(wholeNumber(link.context.sistema[cell::breakTime]));
    link.Retardo({});
    link.context.port.setBreak(true);
    link.Retardo(std::max<Timer1::Time>(leastBreak, time));
    link.context.port.setBreak(false);
    link.Retardo(link.lineTime(1));
}

bool Consultafrecuencia(Grabacion61 &link) {
    link.peer.usb = isUsb(link.context);
    // A status has no check sum, so news count only when they come twice.
    QByteArray previous = bytesOf({boardReply::status, link.peer.Newprog, link.peer.Velocidad});
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        const auto reply = link.Comando(boardCommand::status, boardReply::statusLength);
        if (!reply)
            synchronize(link);
        else if (*reply == std::exchange(previous, *reply) && recordStatus(link, reply))
            return true;
    }
    link.peer.Velocidad = Peer::usualSpeedFactor;
    return false;
}

QString Newfirmware(Grabacion61 &link) {
    Sistema61 &sistema = link.context.sistema;
    if (link.Programador() && (std::exchange(link.peer.newlyFound, false) || link.peer.Newprog))
        sistema.set(cell::firmwareType, firmwareName(modelOf(link.peer.Newprog).type));
    sistema.set(cell::programFirmwareType, sistema[cell::firmwareType]);
    return link.context.board.model;
}

QString linkDescription(Grabacion61 &link) {
    const QString Usbprog = link.isOnUsb() ? u" - USB"_s : QString();
    return portName(link.context.ports, link.context.port.number()) + Usbprog + Newfirmware(link);
}
