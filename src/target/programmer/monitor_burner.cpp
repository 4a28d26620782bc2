#include "target/programmer/monitor_burner.h"

#include "build/templates/expression_operands.h"
#include "build/templates/service_plans.h"
#include "target/programmer/burn_script.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/bytes.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/monitor_supply.h"
#include "target/programmer/monitor_wire.h"
#include "target/programmer/programmer_search.h"

#include <QScopeGuard>

#include <cmath>

using namespace std::chrono_literals;

namespace {

/// How fast a chip runs in monitor mode with the crystal of the options.
struct MonitorClock {
    static constexpr int cyclesOfBit = 256;

    MonitorClock(const BurnScript &script, const Sistema61 &sistema) {
        double crystal = number(sistema[cell::monitorFrequency]);
        const BurnScript::Order *pll = script.find(BurnScript::Word::Pll);
        byPll = pll && crystal == pll->numbers[0];
        if (byPll)
            crystal = pll->numbers[1];
        baud = rounded(crystal / script.find(BurnScript::Word::Divisor)->numbers[0]);
    }
    int bus() const { return baud * cyclesOfBit; }

    int baud;
    bool byPll; ///< which only a blank chip starts, and only without the test voltage
};

class MonitorBurner {
public:
    using Order = BurnScript::Order;
    using Word = BurnScript::Word;

    MonitorBurner(Grabacion61 &link, const BurnScript &script, const Image &image)
        : m_link(link), m_sistema(link.context.sistema), m_script(script), m_image(image) {}

    BurnResult burn() {
        return perform([this] {
            const bool bootloaderOnly = m_sistema[cell::burnBootloaderOnly] == u"1";
            if (bootloaderOnly)
                keepOnlyBootloader();
            checkImage();
            for (const Order &order : m_script.orders)
                m_run.expect(bytesOfOrder(order));
            runUpTo(std::nullopt);
            if (!bootloaderOnly) {
                m_link.Progr = m_image;
                m_link.arraysOfProgr = flashArraysOf(m_sistema);
            }
            return burnText::followedBy(
                bootloaderOnly ? burnText::bootloaderBurned : burnText::burned, m_remark);
        });
    }

    BurnResult test() {
        return perform([this] {
            runUpTo(Word::Prueba);
            finish();
            return burnText::monitorAnswers;
        });
    }

private:
    BurnResult perform(const std::function<QString()> &work) {
        const BurnResult result = m_run.perform(work);
        if (!result.succeeded && !m_supply.byHand())
            finish(!result.erased);
        return result;
    }

    /// Whatever happens now, the flash holds what it holds.
    void finish(bool hasProgram = true) {
        try {
            if (std::exchange(m_switched, false))
                m_supply.restart();
        } catch (const BurnFailure &) {
            if (hasProgram)
                m_link.log(u"APAGUE Y ENCIENDA LA TARJETA PARA QUE EL PROGRAMA ARRANQUE"_s);
        }
    }

    /// The bootloader lies behind the state page, which a program leaves empty.
    bool hasBootloader(int statePage) const {
        return !m_image.fillsPage(statePage) && m_image.fillsPage(statePage + Image::pageLength);
    }

    void keepOnlyBootloader() {
        const Order *state = m_script.find(Word::Estado);
        if (!state || !hasBootloader(state->numbers[0]))
            throw BurnFailure{burnText::noBootloader};
        m_image = m_image.from(state->numbers[0]);
    }

    void checkImage() const {
        for (int next = 0; const auto address = m_image.firstFilled(next, Image::lastAddress);) {
            const auto range = std::ranges::find_if(m_script.orders, [&](const Order &order) {
                return order.word == Word::Graba && order.numbers[0] <= *address
                       && *address <= order.numbers[1];
            });
            if (range == m_script.orders.end())
                throw BurnFailure{burnText::outsideChip(*address)};
            next = range->numbers[1] + 1;
        }
        if (m_image.bytes(Image::lastAddress - 1, Image::lastAddress).count(Image::blank) == 2)
            throw BurnFailure{burnText::noResetVector};
    }

    /// What is blank takes no time worth showing.
    qsizetype bytesOfOrder(const Order &order) const {
        if (order.word != Word::Graba && order.word != Word::Verifica)
            return 0;
        const int first = order.numbers[0], last = order.numbers[1];
        return std::min<qsizetype>(m_image.pages(first, last).size() * Image::pageLength,
                                   last - first + 1);
    }

    void runUpTo(std::optional<Word> last) {
        checkClock();
        if (!m_link.Controlpuerto(true, m_supply.throughBoard() ? 0 : m_clock.baud))
            throw BurnFailure{burnText::portUnavailable};
        try {
            obeyUpTo(last);
        } catch (const BurnFailure &failure) {
            // A chip that has never answered is not worth the user's hand a second time.
            if (!failure.silence || !m_link.context.port.isOpen()
                || (m_supply.byHand() && !m_entered))
                throw;
            startOver(last, failure);
        }
    }

    /// The monitor cannot be told where a broken command ends, and flash is written only once.
    void startOver(std::optional<Word> last, const BurnFailure &first) {
        m_link.log(u"SE REPITE DESDE EL COMIENZO"_s);
        m_run.startOver();
        try {
            obeyUpTo(last);
        } catch (const BurnFailure &second) {
            throw second.silence ? first : second;
        }
    }

    void obeyUpTo(std::optional<Word> last) {
        for (const Order &order : m_script.orders) {
            if (order.word != Word::Termina)
                m_run.heedStop();
            obey(order);
            if (order.word == last)
                return;
        }
    }

    /// Before the chip is touched.
    void checkClock() const {
        const Order *limits = m_script.find(Word::Bus);
        if (m_clock.baud <= 0
            || (limits
                && (m_clock.bus() < limits->numbers[0] || m_clock.bus() > limits->numbers[1])))
            throw BurnFailure{burnText::badCrystal};
        for (const Order &order : m_script.orders)
            if (order.word == Word::Lazos)
                loopsOf(order);
    }

    void obey(const Order &order) {
        const QList<int> &numbers = order.numbers;
        switch (order.word) {
        case Word::Divisor:
        case Word::Bus:
        case Word::Pll:
        case Word::Codigo:
            return; // they describe, and order nothing
        case Word::Paso:
            return m_link.log(order.text);
        case Word::Apaga:
            m_switched = true;
            return m_supply.off([this] {
                m_run.heedStop();
                return false;
            });
        case Word::Enciende:
            m_switched = true;
            return m_supply.onForMonitor(!m_clock.byPll, m_clock.baud);
        case Word::Seguridad:
            return enterMonitor();
        case Word::Prueba:
            return blinkTestPin();
        case Word::Escribe:
            return write(numbers[0], numbers.sliced(1));
        case Word::Lazos:
            return write(numbers[0], {loopsOf(order)});
        case Word::Exige:
            return demandBits(order);
        case Word::Carga:
            return demand(
                m_wire.write(m_script.code[order.text].address, m_script.code[order.text].bytes));
        case Word::Ejecuta:
            return execute(order);
        case Word::Envia:
            return sendCode(order);
        case Word::Sinvtst:
            if (m_sistema[cell::irqVoltageOff] == u"1")
                m_supply.removeTestVoltage();
            return;
        case Word::Graba:
            return burnRange(numbers[0], numbers[1]);
        case Word::Verifica:
            return verifyRange(numbers[0], numbers[1], order.text);
        case Word::Estado:
            return writeStatePage(numbers[0]);
        case Word::Termina:
            return finish();
        }
    }

    void enterMonitor() {
        if (m_wire.enter()) {
            m_entered = true;
            return;
        }
        demand(m_link.context.port.isOpen());
        const Order *pll = m_script.find(Word::Pll);
        const bool mayUsePll =
            pll && (m_clock.byPll || number(m_sistema[cell::crystal]) == pll->numbers[0]);
        throw BurnFailure{
            burnText::followedBy(burnText::monitorSilent, mayUsePll ? pll->text : QString()), true};
    }

    void demand(bool answered) {
        if (!answered)
            m_run.failSilent();
    }

    int read(int address) {
        const std::optional<int> value = m_wire.read(address);
        demand(value.has_value());
        return *value;
    }

    void demandBits(const Order &order) {
        const QList<int> &numbers = order.numbers;
        const auto fits = [&] { return (read(numbers[0]) & numbers[1]) == numbers[2]; };
        if (!fits() && !fits()) // the line may have damaged the byte
            throw BurnFailure{order.text};
    }

    void write(int address, const QList<int> &values) {
        QByteArray bytes;
        for (const int value : values)
            bytes += char(value);
        demand(m_wire.write(address, bytes));
    }

    /// Turns of a loop of three cycles that last the time, with the cycles around the loop.
    int loopsOf(const Order &order) const {
        constexpr int cyclesOfLoop = 3, mostLoops = 255;
        const double cycles = order.numbers[1] * 1e-6 * m_clock.bus() - order.numbers[2];
        const double loops = std::ceil(cycles / cyclesOfLoop);
        if (loops < 1 || loops > mostLoops)
            throw BurnFailure{burnText::badCrystal};
        return int(loops);
    }

    void blinkTestPin() {
        constexpr int blinks = 5;
        const QString pin = trim(m_sistema[cell::monitorTestBit]);
        if (m_sistema[cell::monitorToPorts] != u"1" || pin.isEmpty() || pin == u"A0")
            return; // the monitor speaks on A0
        const PinRegisters registers = pinRegisters(m_sistema, pin);
        const int mask = 1 << registers.bit;
        write(registers.direction, {mask});
        for (int half = 0; half < 2 * blinks; ++half) {
            write(registers.data, {half % 2 ? 0 : mask});
            m_link.Retardo(200ms);
        }
        write(registers.direction, {0});
    }

    void execute(const Order &order) {
        m_run.beginErasing();
        demand(m_wire.run(m_script.code[order.text].address));
        m_link.Retardo(std::chrono::milliseconds(order.numbers[0]));
        m_link.Purgapuerto();
    }

    void sendCode(const Order &order) {
        const BurnScript::Code code = m_script.code[order.text];
        demand(m_run.loader.sendCode(code.address, code.bytes, order.numbers[0]));
    }

    void burnRange(int first, int last) {
        if (last == Image::lastAddress) // with the vectors
            m_run.beginCompleting();
        demand(m_run.loader.start());
        for (const int page : m_image.pages(first, last)) {
            m_run.heedStop();
            const int start = std::max(page, first);
            m_run.write(start, m_image.bytes(start, std::min(page + Image::pageLength - 1, last)));
        }
    }

    /// Most of a chip is blank, which is seen more quickly than a sum is made.
    void verifyRange(int first, int last, const QString &remark) {
        while (first <= last) {
            m_run.heedStop();
            const bool filled = m_image.fillsPage(Image::pageOf(first));
            int next = Image::pageOf(first) + Image::pageLength;
            while (next <= last && m_image.fillsPage(next) == filled)
                next += Image::pageLength;
            next = std::min(next, last + 1);
            if (filled || !m_run.loader.isBlank(first, next - first))
                compareRange(first, next - 1, remark);
            first = next;
        }
    }

    /// With a remark a difference does not fail the burn.
    void compareRange(int first, int last, const QString &remark) {
        while (first <= last) {
            m_run.heedStop();
            int length = std::min(last - first + 1, int(BurnRun::longestComparison));
            if (length > Image::pageLength)
                length -= length % Image::pageLength;
            const int end = first + length - 1;
            if (!m_run.holds(first, m_image.bytes(first, end))) {
                if (remark.isEmpty())
                    throw BurnFailure{burnText::memoryDiffers(first, end)};
                m_remark = remark;
            }
            first += length;
        }
    }

    void writeStatePage(int page) {
        if (!hasBootloader(page) || !m_image.firstFilled(0, page))
            return;
        const QByteArray state =
            statePageOf(m_image.fingerprint(page), projectKey(m_sistema), m_data);
        m_run.write(page, state);
        if (!m_run.holds(page, state))
            throw BurnFailure{burnText::memoryDiffers(page, page + Image::pageLength - 1)};
    }

    Grabacion61 &m_link;
    const Sistema61 m_sistema;
    const BurnScript &m_script;
    Image m_image;
    const DataPlace m_data = dataPlaceOf(m_image, m_link.context);
    const MonitorClock m_clock{m_script, m_sistema};
    MonitorSupply m_supply{m_link};
    MonitorWire m_wire{m_link, m_clock.baud};
    BurnRun m_run{m_link, Pipe::Straight};
    bool m_entered = false;  ///< the monitor has answered
    bool m_switched = false; ///< the chip is not running its program
    QString m_remark;
};

BurnResult inMonitorMode(Grabacion61 &link, const BurnScript &script, const Image &image,
                         BurnResult (MonitorBurner::*work)()) {
    if (!script.error.isEmpty())
        return {.text = script.error};
    if (!link.Portstate)
        searchProgrammer(link);
    if (!link.Portstate)
        return {.text = burnText::noPort};
    if (link.peer.Newprog) // it has no bridge: an adapter has taken its place
        forgetProgrammer(link);

    link.monitorMode = true;
    const auto leave = qScopeGuard([&link, peer = link.peer] {
        link.monitorMode = false;
        link.peer = peer;
        if (!link.context.port.isOpen())
            forgetPort(link); // it may come back with another number
        link.Controlpuerto(false);
    });
    MonitorBurner burner(link, script, image);
    return (burner.*work)();
}

} // namespace

BurnResult burnInMonitorMode(Grabacion61 &link, const BurnScript &script, const Image &image) {
    return inMonitorMode(link, script, image, &MonitorBurner::burn);
}

BurnResult testMonitorMode(Grabacion61 &link, const BurnScript &script) {
    return inMonitorMode(link, script, {}, &MonitorBurner::test);
}
