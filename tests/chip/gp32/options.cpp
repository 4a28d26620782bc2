#include "chip/gp32/options.h"

#include "chip/parts/i2c_memory.h"
#include "chip/parts/keys.h"
#include "chip/parts/lcd.h"
#include "chip/parts/line_faults.h"
#include "chip/parts/programmer_board.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "platform/whole_file.h"

#include <QFileInfo>
#include <QTimer>

#include <utility>

namespace gp32 {

namespace {

QByteArray contentsOf(const QString &path) {
    const auto bytes = readFile(path);
    if (!bytes)
        throw Mistake(path + u" cannot be read."_s);
    return *bytes;
}

/// Keeps the flash in a file, soon after each change and at the end.
class FlashFile {
public:
    FlashFile(Flash &flash, const QString &path) : m_flash(flash), m_path(path) {
        if (QFileInfo::exists(path)) {
            m_saved = contentsOf(path);
            if (m_saved.size() != flash.contents().size())
                throw Mistake(path + u" does not hold the 32,768 bytes of a flash."_s);
            flash.setContents(m_saved);
        } else if (!save()) {
            throw Mistake(u"The flash needs another file."_s);
        }
        m_timer.callOnTimeout([this] { save(); });
        m_timer.start(200ms);
    }
    ~FlashFile() { save(); }

private:
    bool save() {
        const QByteArray contents = m_flash.contents();
        if (std::exchange(m_saved, contents) == contents || writeFile(m_path, contents))
            return true;
        print(m_path + u" cannot be written."_s);
        return false;
    }

    Flash &m_flash;
    QString m_path;
    QByteArray m_saved;
    QTimer m_timer;
};

class Watcher : public Part {
public:
    explicit Watcher(Pin &pin) : Part(pin.circuit()) { watch(pin); }

private:
    void pinChanged(Pin &pin) override {
        print(u"%1 s %2=%3"_s.arg(inSeconds(now()), 0, 'f', 6).arg(pin.name()).arg(pin.level()));
    }
};

void chooseCrystal(Session &session, const QString &hertz) {
    constexpr double fastest = 32.8e6;
    if (!isNumber(hertz) || number(hertz) < 1 || number(hertz) > fastest)
        throw Mistake(u"The crystal has up to 32800000 hertz."_s);
    session.chip.setCrystal(number(hertz));
}

void keepFlash(Session &session, const QString &path) {
    session.make<FlashFile>(session.chip.flash(), path);
}

void loadImage(Session &session, const QString &path) {
    if (!session.chip.load(contentsOf(path)))
        throw Mistake(path + u" holds no sound S-records."_s);
}

/// They hit the first port.
void addFaults(Session &session, Cable &cable) {
    LineFaults &faults = session.make<LineFaults>(cable);
    const auto counted = [&](const QString &word, const std::function<void(int)> &run) {
        session.addCommand(word + u" N"_s, [run](const QStringList &n) { run(wholeNumber(n[0])); });
    };
    counted(u"silence"_s, [&](int bytes) { faults.silenceAfter(bytes); });
    counted(u"lose"_s, [&](int byte) { faults.lose(byte); });
    counted(u"flip"_s, [&](int byte) { faults.flip(byte); });
    counted(u"cut"_s, [&](int write) { session.chip.flash().cutSupplyAt(write); });
    session.addCommand(u"short"_s, [&](const QStringList &) { faults.cutRepliesShort(); });
    session.addCommand(u"mend"_s, [&](const QStringList &) { faults.mend(); });
    session.addCommand(u"gone"_s, [&](const QStringList &) { cable.pullOut(); });
    session.addCommand(u"other"_s, [&](const QStringList &) {
        constexpr int fingerprintAndKey = 0xFB02;
        const int key = session.chip.word(fingerprintAndKey + 2) + 1;
        session.chip.write(fingerprintAndKey, {0, 0, key >> 8 & 0xFF, key & 0xFF});
    });
}

void plugIn(Session &session, SerialLine &line) {
    Cable &cable = session.make<Cable>(session.chip, line);
    session.offerPort(cable.systemName());
    addFaults(session, cable);
    session.addCommand(u"break"_s, [&session, &line](const QStringList &) {
        line.setBreak(true);
        session.chip.run(250ms);
        line.setBreak(false);
    });
}

void attachSerial(Session &session, const QString &names) {
    const auto pins = session.pins(names, 2);
    plugIn(session, session.make<SerialLine>(*pins[0], *pins[1]));
}

void attachMonitor(Session &session, const QString &) {
    session.chip.strapForMonitor();
    if (!session.options.isSet(u"crystal"_s)) // a blank chip then starts its PLL
        session.chip.pin("IRQ").set(Drive::PullDown);
    plugIn(session, session.make<SerialLine>(session.chip.pin("A0")));
}

/// "old", "new,B3,echo"
void attachBoard(Session &session, const QString &description) {
    QStringList words = description.split(u',');
    const bool echoes = words.removeOne(u"echo"_s), slow = words.removeOne(u"slow"_s);
    const bool isNew = words.removeOne(u"new"_s);
    if (isNew == words.removeOne(u"old"_s) || words.size() > 1)
        throw Mistake(u"A board is old or new. Its pin and the words echo and slow may follow."_s);
    session.chip.strapForMonitor();
    auto &board = session.make<ProgrammerBoard>(
        session.chip, *session.pins(words.value(0, u"A0"_s), 1).front(),
        isNew ? ProgrammerBoard::Generation::New : ProgrammerBoard::Generation::Old);
    board.echoes = echoes;
    board.slow = slow;
    plugIn(session, board.computer());
    session.addCommand(u"overrun FRAMES"_s, [&board](const QStringList &frames) {
        board.overruns = wholeNumber(frames[0]);
    });
}

void attachEeprom(Session &session, const QString &names) {
    const auto pins = session.pins(names, 2);
    session.make<I2cMemory>(*pins[0], *pins[1], I2cMemory::eeprom24C02);
}

/// Prints its lines when they have come to rest.
void attachLcd(Session &session, const QString &text) {
    constexpr int mostLines = 4, mostCharacters = 80;
    const QString size = text.section(u',', 0, 0);
    const int lines = wholeNumber(size), width = wholeNumber(size.section(u'x', 1));
    const auto pins = session.pins(text.section(u',', 1));
    if (lines < 1 || lines > mostLines || width < 1 || width > mostCharacters / lines
        || (pins.size() != 2 + 4 && pins.size() != 2 + 8))
        throw Mistake(u"An LCD has a size such as 2x16, E, RS, and four or eight data pins."_s);
    Lcd &lcd = session.make<Lcd>(*pins[0], *pins[1], std::vector(pins.begin() + 2, pins.end()),
                                 lines, width);
    QTimer &timer = session.make<QTimer>();
    timer.setSingleShot(true);
    timer.callOnTimeout([&lcd] { print(u"LCD |%1|"_s.arg(lcd.text())); });
    lcd.onChanged = [&timer] {
        if (!timer.isActive())
            timer.start(100ms);
    };
}

void attachKeypad(Session &session, const QString &text) {
    const auto rows = session.pins(text.section(u'/', 0, 0));
    const auto columns = session.pins(text.section(u'/', 1));
    if (rows.empty() || rows.size() > 8 || columns.size() < 2 || columns.size() > 4)
        throw Mistake(u"A keypad has up to eight rows, a slash, and two to four columns."_s);
    Keys &keys = session.make<Keys>(rows, columns);
    session.addCommand(u"key NUMBER"_s, [&session, &keys](const QStringList &words) {
        const int key = wholeNumber(words[0]);
        if (!isNumber(words[0]) || key < 0 || key >= keys.count())
            throw Mistake(u"The keys have the numbers 0 to %1."_s.arg(keys.count() - 1));
        keys.press(key);
        session.chip.run(100ms);
        keys.release(key);
        session.chip.run(100ms);
    });
}

void watchPins(Session &session, const QString &names) {
    for (Pin *pin : session.pins(names))
        session.make<Watcher>(*pin);
}

} // namespace

std::vector<Option> allOptions() {
    return {
        {{u"crystal"_s, u"The clock at OSC1; else 32768."_s, u"hertz"_s}, chooseCrystal},
        {{u"flash"_s, u"Keeps the flash between runs; a new file is a blank chip."_s, u"file"_s},
         keepFlash},
        {{u"image"_s, u"S-records to put into the flash."_s, u"file"_s}, loadImage},
        {{u"serial"_s, u"A serial port: the pin that sends, and the one that receives."_s,
          u"E0,E1"_s},
         attachSerial},
        {{u"monitor"_s, u"A one-wire cable on A0, and the monitor's resistors. A blank chip "
                        "answers at 9600 baud; a burned one needs IRQ=8V and --crystal 9830400."_s},
         attachMonitor},
        {{u"board"_s,
          u"A programmer board, old or new, on A0 or on the pin named. Monitor mode "
          "through an old one needs --crystal 9830400."_s,
          u"old,A0,echo,slow"_s},
         attachBoard},
        {{u"eeprom"_s, u"A blank 24C02 on an I2C bus: SDA and SCL."_s, u"A2,A3"_s}, attachEeprom},
        {{u"lcd"_s, u"A character display: its size, E, RS and the data pins."_s,
          u"2x16,B1,B0,B4,B5,B6,B7"_s},
         attachLcd},
        {{u"keypad"_s, u"A matrix of keys: its rows and its columns. Type key 5 to tap one."_s,
          u"A4,A5,A6,A7/C0,C1,C2,C3"_s},
         attachKeypad},
        {{u"watch"_s, u"Prints the edges of these pins."_s, u"B0,B1"_s}, watchPins},
    };
}

} // namespace gp32
