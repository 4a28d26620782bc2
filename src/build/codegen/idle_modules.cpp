#include "build/codegen/idle_modules.h"

#include "build/codegen/registers_set_up.h"
#include "model/configuration/chip_timers.h"

namespace {

constexpr int timerCount = 2, channelsPerTimer = 2;

class IdleModules {
public:
    explicit IdleModules(const BuildContext &context) : m_context(context), m_setUp(context) {}

    QHash<QString, QString> refusals() {
        for (int timer = 1; timer <= timerCount; ++timer)
            if (channelsOfTimer(m_context.sistema, timer) > 0)
                checkTimer(timer);
        constexpr QChar isOn = u'1';
        if (setting(timer::timeBase, 1) == 0 && !m_setUp.contains(u"TBCR_"_s, isOn))
            refuse(u"EL MODULO TBM"_s, {}, u"TBCR_"_s);
        return m_refusals;
    }

private:
    void checkTimer(int timer) {
        const QString label = u"T%1"_s.arg(timer), name = u"EL TEMPORIZADOR %1"_s.arg(timer);
        constexpr QChar isPaused = u'5';
        const bool runs = figure(u"timer%1Divider"_s.arg(timer)) != 0
                          || m_setUp.contains(label + u"SC_"_s, isPaused);
        if (!runs)
            refuse(name, {label + u"CNT"_s, label + u"MOD"_s}, label + u"SC_"_s);
        for (int channel = 0; channel < channelsPerTimer; ++channel) {
            const QString control = label + u"SC%1_"_s.arg(channel);
            if (!runs || !(isUsed(timer, channel) || m_setUp.contains(control)))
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
    const RegistersSetUp m_setUp;
    QHash<QString, QString> m_refusals;
};

} // namespace

QHash<QString, QString> refusalsOfIdleModules(const BuildContext &context) {
    return IdleModules(context).refusals();
}
