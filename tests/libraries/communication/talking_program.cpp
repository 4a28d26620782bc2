#include "libraries/communication/talking_program.h"

#include "names/flags.h"
#include "platform/numbers.h"

QByteArray wire(const char *text) {
    QByteArray bytes;
    for (const QByteArray &word : QByteArray(text).split(' '))
        bytes += word.startsWith('\'') ? word.sliced(1) : QByteArray::fromHex(word);
    return bytes;
}

TalkingProgram::TalkingProgram(const Settings &settings) {
    variable(u"BANDERAS"_s);
    variable(u"UNO"_s);
    variable(u"DOS"_s, 2);
    EXPECT_TRUE(
        storeFlags(sistema, u"BANDERAS"_s, u"PIDE,LEE,ESCRIBE,LEIDO,ESCRITO"_s.split(u',')));
    for (int vector = 0; const QString &name : {u"DATOS"_s, u"OTROS"_s}) {
        set(vector, row::ramVectors, name);
        set(vector++, row::ramVectors + 1, u"20"_s);
    }
    set(settings);
}

Settings serialPortAs(int mark, int groupRow) {
    return {{{group::serialPort, groupRow}, decimal(mark)}};
}

Settings frameTables(const QString &items) {
    Settings settings;
    for (int cell = 0; const QString &item : items.split(u',')) {
        settings.append({{cell, row::serialReceive}, item});
        settings.append({{cell++, row::serialTransmit}, item});
    }
    return settings;
}

SerialBoard::SerialBoard(TestChip built, double baud)
    : chip(std::move(built)), line(chip.pin("E0"), chip.pin("E1"), baud) {
    chip.run(200ms);
}

void SerialBoard::hear(const QByteArray &bytes) {
    line.send(bytes);
    EXPECT_TRUE(chip.runUntil([this] { return !line.isSending(); }, 2s));
    chip.run(30ms + gp32::fromSeconds(50 / line.format.baud));
}

QByteArray SerialBoard::takeFrame() {
    if (!hasFrame())
        return "none";
    setBit(chip, 0, u"SCIFLG_"_s, false);
    return chip.bytes(u"RXBUF_"_s, chip.byte(u"RXCNT_"_s));
}

void SerialBoard::startSending(const QByteArray &data) {
    chip.write(u"TXBUF_"_s, data);
    chip.write(u"TXCNT_"_s, {int(data.size())});
    setBit(chip, 1, u"SCIFLG_"_s);
}

QByteArray SerialBoard::say(const QByteArray &data) {
    startSending(data);
    const int flags = chip.address(u"SCIFLG_"_s);
    EXPECT_TRUE(chip.runUntil([&] { return !(chip.byte(flags) & 2); }, 2s));
    return line.received();
}

bool SerialBoard::takeLoss() {
    const bool lost = isSet(chip, 6, u"FLAG1_"_s);
    setBit(chip, 6, u"FLAG1_"_s, false);
    return lost;
}

LogicAnalyzer::LogicAnalyzer(TestChip &chip, const QStringList &pins)
    : m_chip(chip), m_pins(pins), m_start(chip.now() - 10us) {
    for (const QString &pin : pins)
        m_firstLevels += m_probes.emplace_back(chip.pin(pin)).level();
}

QString LogicAnalyzer::decode(const QString &decoder, const QString &annotations) const {
    constexpr auto step = 200ns;
    QString text = u"$timescale 100 ns $end\n"_s;
    std::map<qint64, QString> changes{{(m_chip.now() - m_start) / step + 1, {}}};
    for (int pin = 0; pin < m_pins.size(); ++pin) {
        const QChar mark(u'a' + pin);
        text += u"$var wire 1 %1 %2 $end\n"_s.arg(mark, m_pins[pin]);
        changes[0] += u" %1%2"_s.arg(m_firstLevels[pin]).arg(mark);
        for (const auto &[time, level] : m_probes[size_t(pin)].edges())
            changes[(time - m_start) / step] += u" %1%2"_s.arg(level).arg(mark);
    }
    text += u"$enddefinitions $end\n"_s;
    for (const auto &[time, levels] : changes)
        text += u"#%1%2\n"_s.arg(2 * time).arg(levels);

    const QTemporaryDir folder;
    const QString file = folder.filePath(u"pins.vcd"_s);
    EXPECT_TRUE(writeFile(file, text.toLatin1()));
    QProcess sigrok;
    sigrok.start(u"sigrok-cli"_s, {u"-I"_s, u"vcd:downsample=2"_s, u"-i"_s, file, u"-P"_s, decoder,
                                   u"-A"_s, annotations});
    EXPECT_TRUE(sigrok.waitForFinished(120'000)) << sigrok.errorString();
    QStringList found;
    for (const QByteArray &line : sigrok.readAllStandardOutput().trimmed().split('\n'))
        found += QString::fromUtf8(line).section(u": "_s, 1);
    return found.join(u'|') + QString::fromUtf8(sigrok.readAllStandardError());
}
