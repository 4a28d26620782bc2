#include "build/codegen/idle_modules.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "model/configuration/chip_timers.h"

#include <QRegularExpression>
#include <QSet>

namespace {

constexpr int timerCount = 2, channelsPerTimer = 2;

class IdleModules {
public:
    explicit IdleModules(const BuildContext &context) : m_context(context) { findWrittenNames(); }

    QHash<QString, QString> refusals() {
        for (int timer = 1; timer <= timerCount; ++timer)
            if (channelsOfTimer(m_context.sistema, timer) > 0)
                checkTimer(timer);
        constexpr QChar isOn = u'1';
        if (setting(timer::timeBase, 1) == 0 && !isSetUp(u"TBCR_"_s, isOn))
            refuse(u"EL MODULO TBM"_s, {}, u"TBCR_"_s);
        return m_refusals;
    }

private:
    void checkTimer(int timer) {
        const QString label = u"T%1"_s.arg(timer), name = u"EL TEMPORIZADOR %1"_s.arg(timer);
        constexpr QChar isPaused = u'5';
        const bool runs =
            figure(u"timer%1Divider"_s.arg(timer)) != 0 || isSetUp(label + u"SC_"_s, isPaused);
        if (!runs)
            refuse(name, {label + u"CNT"_s, label + u"MOD"_s}, label + u"SC_"_s);
        for (int channel = 0; channel < channelsPerTimer; ++channel) {
            const QString control = label + u"SC%1_"_s.arg(channel);
            if (!runs || !(isUsed(timer, channel) || isSetUp(control)))
                refuse(runs ? u"EL CANAL %1 DEL TEMPORIZADOR %2"_s.arg(channel).arg(timer) : name,
                       {label + u"CH%1"_s.arg(channel)}, control);
        }
    }
    bool isUsed(int timer, int channel) const {
        const int number = (timer - 1) * channelsPerTimer + channel;
        return setting(channel == 0 ? timer::use0 : timer::use1, timer) != 0
               || setting(timer::buffered0, timer) != 0 // it takes the registers of both
               || figure(u"channel%1Paces"_s.arg(number)) != 0;
    }
    double setting(int cell, int timer) const {
        return number(m_context.sistema[timerCell(cell, timer)]);
    }
    double figure(const QString &name) const {
        return number(m_context.prepared.figures.value(name));
    }

    void findWrittenNames() {
        const Programa61 &programa = m_context.programa;
        for (int segment = 0; segment < segment::count; ++segment)
            for (const int row : blocksIn(programa, segment))
                for (int index = 0; index < Programa61::operandCount; ++index)
                    if (const QString &name = programa.Main(Programa61::OperandValue + index, row);
                        name.startsWith(u'[') && OperandUse::of(programa, row, index).writes)
                        m_written += name;
        QSet<QString> reals;
        for (const QString &name : std::as_const(m_written))
            reals += Aliastoreal(m_context.prepared.aliases, name).text;
        m_written = reals;
    }
    /// By its whole control register, by the bit that sets it going, or in assembly.
    bool isSetUp(const QString &control, QChar bit = {}) const {
        return m_written.contains(control) || m_written.contains(bit + u',' + control)
               || isInAssembly(control);
    }
    /// Who writes a routine from the data sheet knows the register by its address.
    bool isInAssembly(const QString &control) const {
        const QString assembly = m_context.programa.Rutinas + m_context.programa.Devices;
        if (assembly.contains(control, Qt::CaseInsensitive))
            return true;
        if (!assembly.contains(u'$'))
            return false;
        const QRegularExpression declared(control + uR"(:\s+EQU\s+\$(\w+))"_s);
        const QString address = declared.match(m_registers).captured(1);
        const QRegularExpression place(uR"((?<!#)\$0*%1\b)"_s.arg(address),
                                       QRegularExpression::CaseInsensitiveOption);
        return !address.isEmpty() && assembly.contains(place);
    }

    /// Words have a high byte and a low one, and the control register has bits.
    void refuse(const QString &module, const QStringList &words, const QString &control) {
        const QString refusal = u"FALTA CONFIGURAR %1 EN \"TEMPORIZACION HARDWARE\""_s.arg(module);
        for (const QString &word : words)
            for (const QStringView byte : {u"H_", u"L_"})
                m_refusals[word + byte.toString()] = refusal;
        constexpr int bits = 8;
        for (int bit = 0; bit < bits; ++bit)
            m_refusals[decimal(bit) + u',' + control] = refusal;
    }

    const BuildContext &m_context;
    const QString m_registers = ///< where the chip's library declares them
        m_context.libraries.Recuperalibreria(Library::Chip, u"[SISTEMA OPERATIVO]"_s);
    QSet<QString> m_written; ///< operands as the assembler takes them
    QHash<QString, QString> m_refusals;
};

} // namespace

QHash<QString, QString> refusalsOfIdleModules(const BuildContext &context) {
    return IdleModules(context).refusals();
}
