#include "chip/gp32/options.h"

#include "chip/parts/cable.h"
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

void plugIn(Session &session, SerialLine &line) {
    session.offerPort(session.make<Cable>(session.chip, line).device());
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
        {{u"watch"_s, u"Prints the edges of these pins."_s, u"B0,B1"_s}, watchPins},
    };
}

} // namespace gp32
