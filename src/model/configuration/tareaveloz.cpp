#include "model/configuration/tareaveloz.h"

#include "model/configuration/chip_timers.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

constexpr int firstFastTaskOption = 248;
constexpr int fastTaskDigits = 6;

} // namespace

Tareaveloz Tareaveloz::parse(QStringView record) {
    return {.vector = wholeNumber(mid(record, 1, 2)),
            .fromCounter = mid(record, 4, 1) == u"1",
            .prescaler = wholeNumber(mid(record, 5, 2)),
            .modulo = wholeNumber(mid(record, 9, fastTaskDigits)),
            .frequency = decimal(number(mid(record, 16)))};
}

QString Tareaveloz::text() const {
    return zeroPadded(vector, 2) + (fromCounter ? u":1"_s : u":0"_s) + zeroPadded(prescaler, 2)
           + u"0:"_s + zeroPadded(modulo, fastTaskDigits) + u':'
           + right(frequency.rightJustified(fastTaskDigits, u'0'), fastTaskDigits);
}

std::optional<Cell> channelUse(int slot) {
    if (isOverflowSlot(slot) || Tareaveloz::vectors[std::size_t(slot)] == 0 || slot == timeBaseSlot)
        return {};
    return timerCell(channelOfSlot(slot) == 0 ? timer::use0 : timer::use1, timerOfSlot(slot));
}

std::optional<Tareaveloz> fastTaskIn(const Sistema61 &sistema, int slot) {
    const QString record = sistema.Params(firstFastTaskOption + slot);
    return record.isEmpty() ? std::nullopt : std::optional(Tareaveloz::parse(record));
}

void setFastTask(Sistema61 &sistema, int slot, const std::optional<Tareaveloz> &task) {
    sistema.Params(firstFastTaskOption + slot, task ? task->text() : QString());
}
