#pragma once

#include "platform/table.h"

#include <array>
#include <optional>

inline constexpr int channelCount = 4;

/// The values of all channels at each tick of a plot's timer.
class Recording {
public:
    static constexpr int capacity = 4095;
    using Sample = std::array<int, channelCount>;

    /// One tick. Those that found no new frame are filled in, on a straight line, with the next
    /// that does.
    void Registramuestra(const std::optional<Sample> &sample);

    int Cantidadmuestras() const { return int(Muestras.size()); }
    bool isFull() const { return Cantidadmuestras() >= capacity; }
    int filled() const { return Cantidadmuestras() - Muestrasperdidas; }
    const Sample &operator[](int index) const { return Muestras[index]; }

    TextTable table() const; ///< a row for each sample

private:
    void fillGap();

    QList<Sample> Muestras;
    int Muestrasperdidas = 0;
};
