#include "build/codegen/idle_modules.h"

#include "build/codegen/registers_set_up.h"
#include "model/configuration/chip_timers.h"

namespace {

constexpr int timerCount = 2, channelsPerTimer = 2;

/// Words have a high byte and a low one.
void refuseWord(QHash<QString, QString> &refusals, const QString &word, const QString &refusal) {
    for (const QStringView byte : {u"H_", u"L_"})
        refusals[word + byte.toString()] = refusal;
}

QString nameOfChannel(int timer, int channel) {
    return u"EL CANAL %1 DEL TEMPORIZADOR %2"_s.arg(channel).arg(timer);
}

QString registerOfChannel(int timer, int channel) {
    return u"T%1CH%2"_s.arg(timer).arg(channel);
}

double figureOf(const BuildContext &context, const QString &name) {
    return number(context.prepared.figures.value(name));
}

double figureOfChannel(const BuildContext &context, int timer, int channel, QStringView figure) {
    const int place = (timer - 1) * channelsPerTimer + channel;
    return figureOf(context, u"channel%1%2"_s.arg(place).arg(figure));
}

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
        const bool runs = figureOf(m_context, u"timer%1Divider"_s.arg(timer)) != 0
                          || m_setUp.contains(label + u"SC_"_s, isPaused);
        if (!runs)
            refuse(name, {label + u"CNT"_s, label + u"MOD"_s}, label + u"SC_"_s);
        for (int channel = 0; channel < channelsPerTimer; ++channel) {
            const QString control = label + u"SC%1_"_s.arg(channel);
            if (!runs || !(isUsed(timer, channel) || m_setUp.contains(control)))
                refuse(runs ? nameOfChannel(timer, channel) : name,
                       {registerOfChannel(timer, channel)}, control);
        }
    }
    bool isUsed(int timer, int channel) const {
        return setting(channel == 0 ? timer::use0 : timer::use1, timer) != 0
               || setting(timer::buffered0, timer) != 0 // it takes the registers of both
               || figureOfChannel(m_context, timer, channel, u"Paces") != 0;
    }
    double setting(int cell, int timer) const {
        return number(m_context.sistema[timerCell(cell, timer)]);
    }

    /// The control register has bits.
    void refuse(const QString &module, const QStringList &words, const QString &control) {
        const QString refusal = u"FALTA CONFIGURAR %1 EN \"TEMPORIZACION HARDWARE\""_s.arg(module);
        for (const QString &word : words)
            refuseWord(m_refusals, word, refusal);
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

QHash<QString, QString> refusalsOfPacingTimers(const BuildContext &context) {
    constexpr QStringView paced[][2] = {{u"Task", u"UNA TAREA VELOZ"},
                                        {u"Paces", u"LA TAREA RAPIDA"}};
    constexpr QChar pauses = u'5', restarts = u'4';
    QHash<QString, QString> refusals;
    for (int timer = 1; timer <= timerCount; ++timer) {
        const QString label = u"T%1"_s.arg(timer), name = u"timer%1"_s.arg(timer);
        if (figureOf(context, name + u"Paces"_s) != 0) {
            const QString refusal =
                u"EL TEMPORIZADOR %1 MARCA EL PASO DE TODO EL PROGRAMA, Y NO SE PUEDE DETENER NI "
                "CAMBIAR. PARA UNA PAUSA USE UN BOOLEANO SUYO"_s.arg(timer);
            for (const QChar bit : {pauses, restarts})
                refusals[bit + u',' + label + u"SC_"_s] = refusal;
            refuseWord(refusals, label + u"MOD"_s, refusal);
        }
        for (int channel = 0; channel < channelsPerTimer; ++channel)
            for (const auto &[figure, tasks] : paced)
                if (figureOfChannel(context, timer, channel, figure) != 0)
                    refuseWord(refusals, registerOfChannel(timer, channel),
                               u"%1 MARCA EL PASO DE %2, Y SU REGISTRO NO SE PUEDE ESCRIBIR. USE "
                               "OTRO CANAL"_s.arg(nameOfChannel(timer, channel), tasks));
    }
    return refusals;
}
