#include "target/trace/recording.h"

#include "platform/numbers.h"

void Recording::Registramuestra(const std::optional<Sample> &sample) {
    Muestras.append(sample.value_or(Sample{}));
    if (sample)
        fillGap();
    else
        ++Muestrasperdidas;
}

void Recording::fillGap() {
    const int last = Cantidadmuestras() - 1;
    const int base = std::max(0, last - std::exchange(Muestrasperdidas, 0) - 1);
    for (int i = base + 1; i < last; ++i)
        for (std::size_t channel = 0; channel < channelCount; ++channel) {
            const int from = Muestras[base][channel];
            const qint64 rise = qint64(Muestras[last][channel]) - from;
            Muestras[i][channel] = from + int(rise * (i - base) / (last - base));
        }
}

TextTable Recording::table() const {
    TextTable table(channelCount, Cantidadmuestras());
    for (int row = 0; row < table.rows(); ++row)
        for (int channel = 0; channel < channelCount; ++channel)
            table.set(channel, row, decimal(Muestras[row][std::size_t(channel)]));
    return table;
}
