#pragma once

#include "chip/parts/probe.h"
#include "chip/parts/serial_line.h"
#include "libraries/services/service_program.h"

#include <QProcess>

#include <deque>
#include <map>

/// "11 03 'AB": bytes in hexadecimal, and characters behind an apostrophe.
QByteArray wire(const char *text);

inline bool isSet(const TestChip &chip, int bit, const QString &byte) {
    return chip.byte(byte) >> bit & 1;
}
inline void setBit(TestChip &chip, int bit, const QString &byte, bool on = true) {
    chip.write(byte, {(chip.byte(byte) & ~(1 << bit)) | on << bit});
}

/// Variables BANDERAS (DAT00_), UNO (DAT01_) and the word DOS (DAT02_); vectors DATOS (BUF00_) and
/// OTROS (BUF01_) of 20 bytes; and flags, which are these bits of the first variable.
struct TalkingProgram : ServiceProgram {
    enum Flag { Pide, Lee, Escribe, Leido, Escrito };
    explicit TalkingProgram(const Settings &settings = {});
};

Settings serialPortAs(int mark, int groupRow = row::fastGroup);
/// The items of a frame table, "00,05,06,07", for both directions.
Settings frameTables(const QString &items);

/// A chip with a peer on its serial port. The test does what blocks would.
struct SerialBoard {
    explicit SerialBoard(TestChip built, double baud = 9600);
    explicit SerialBoard(const Settings &settings, double baud = 9600)
        : SerialBoard(TalkingProgram(settings).chip(), baud) {}

    /// The peer sends, and then keeps silent for longer than any frame may.
    void hear(const QByteArray &bytes);
    bool hasFrame() const { return isSet(chip, 0, u"SCIFLG_"_s); }
    QByteArray takeFrame(); ///< "none" when there is none
    void startSending(const QByteArray &data);
    bool isSending() const { return isSet(chip, 1, u"SCIFLG_"_s); }
    QByteArray say(const QByteArray &data); ///< answers what the peer gets
    bool takeLoss();                        ///< [COMFLAG]

    TestChip chip;
    gp32::SerialLine line;
};

/// Records pins for sigrok-cli, whose decoders were written by others.
class LogicAnalyzer {
public:
    LogicAnalyzer(TestChip &chip, const QStringList &pins);
    /// The annotations, joined by "|".
    QString decode(const QString &decoder, const QString &annotations) const;

private:
    TestChip &m_chip;
    QStringList m_pins;
    QList<bool> m_firstLevels;
    std::deque<gp32::Probe> m_probes;
    gp32::ChipTime m_start;
};
