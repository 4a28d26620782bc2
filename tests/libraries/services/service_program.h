#pragma once

#include "libraries/chip_program.h"
#include "model/configuration/chip_timers.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>

/// A program whose watchdog is on, with its short time, and whose flash is all its own.
struct ServiceProgram : ChipProgram {
    explicit ServiceProgram(const Settings &settings = {}) {
        set({{cell::configRegister1, u"10000000"_s},
             {cell::sampler, u"4 TIM1=VARIABLE=>TIMVARH_"_s},
             {cell::onlineProgramming, u"0"_s}});
        set(settings);
    }
};

/// Bytes that wait for the next turn of the fast group, while a counter and a variable pace it.
inline constexpr int samplerLength = 17;
/// Runs until the fast group has ended its next turn.
inline bool passTurn(TestChip &chip) {
    return chip.runTo(chip.address(u"LAZO_"_s) + samplerLength) && chip.runTo(u"LAZO_"_s);
}

/// The cells of the pins, by the first one of each port.
namespace pinCell {
inline constexpr int a0 = 0, b0 = 8, c0 = 16, d0 = 23, e0 = 31;
}

inline Settings clockOf(int hertz) {
    const QString oscillator = QString::number(4 * hertz);
    // The short time of the watchdog is 2044 cycles of such a bus.
    return {{cell::crystal, oscillator},
            {cell::oscillator, oscillator},
            {cell::configRegister1, u"00000000"_s}};
}

/// The first routine of the program serves an interrupt, or the second one.
inline Settings routineOn(int vector, int routine = 0) {
    const QString name = u"ATENDER%1"_s.arg(routine);
    return {{{vector, row::interruptVectors}, name}, {routineName(routine), name}};
}

inline Settings timerAt(int timer, const QString &frequency, const QString &divider = u"1"_s) {
    return {{timerCell(timer::frequency, timer), frequency},
            {timerCell(timer::prescaler, timer), divider}};
}

/// In the order of the timer dialog's list.
enum class Channel {
    Pwm,
    InversePwm,
    Compare,
    Toggle,
    Clear,
    Set,
    CaptureRising,
    CaptureFalling,
    CaptureBoth
};
inline Settings channelAs(int timer, int channel, Channel mode) {
    const int edge = channel == 0 ? timer::captureEdge0 : timer::captureEdge1;
    const int toggles = edge - 2, action = edge + 1, use = edge + 2;
    const auto setting = [timer](int cell, int value) {
        return std::pair(timerCell(cell, timer), QString::number(value));
    };
    if (mode >= Channel::CaptureRising)
        return {setting(use, 1), setting(edge, 1 + int(mode) - int(Channel::CaptureRising))};
    if (mode >= Channel::Compare)
        return {setting(use, 2), setting(action, int(mode) - int(Channel::Compare))};
    return {setting(use, 2), setting(action, 2 + int(mode)), setting(toggles, 1)};
}

/// The record of the fast task that a timer's overflow (0) or channel (1, 2) has.
inline Settings fastTaskOn(int timer, int source, const QString &record) {
    return {{{36 + source, row::normalTasks + timer - 1}, record}};
}

inline const Settings flashService{
    {{group::flash, row::normalGroup}, u"1 FLASH EN S. OPERATIVO"_s}};

inline Settings arrayOf(const QString &name, const QString &data, int entry = 0) {
    return {{{entry, row::flashVectors}, name}, {{entry, row::flashVectors + 1}, data}};
}

/// A block that writes (`source` is given) or erases. An operand is its kind and its name: "K 2".
inline TestBlock flashBlock(const QString &enabler, const QString &source, const QString &length,
                            const QString &array) {
    QString code = source.isEmpty() ? u"CLB"_s : u"WRB"_s;
    QStringList operands{u"BH "_s + enabler};
    for (const auto &[operand, role] : {std::pair(source, u'I'), {length, u'E'}, {array, u'Q'}})
        if (!operand.isEmpty()) {
            code += operand.front();
            operands += QString(operand).insert(1, role);
        }
    return {code.leftJustified(8, u'N') + u'_', operands, 8, u"HO___"_s};
}

inline TestBlock setByte(const QString &variable, int value) {
    return {u"MKKFNNNN_"_s, {u"KE %1"_s.arg(value), u"FS "_s + variable}, 8, u"hO___"_s};
}

inline TestBlock callIf(const QString &bit, const QString &routine) {
    TestBlock block = call(routine);
    block.operands[0] = u"BH "_s + bit;
    return block;
}
