#pragma once

#include "build/resources/byte_text.h"
#include "model/configuration/sistema61.h"

#include <optional>

inline constexpr int converterChannelCount = 8;

/// The range of the numbers that a channel presents.
struct ConverterFormat {
    int lowest = 0, highest = 0;

    bool isSigned() const { return lowest < 0; }
    bool isWord() const { return highest > 0xFF; }

    /// Nothing for a format that there is not.
    static std::optional<ConverterFormat> of(const QString &text) {
        static constexpr ConverterFormat formats[] = {
            {0, 255}, {-127, 127}, {0, 65535}, {-32767, 32767}};
        const int code = wholeNumber(text);
        if (code < 0 || code >= int(std::size(formats)))
            return {};
        return formats[code];
    }
};

/// What the user sets of a converter channel. It stands in four cells of the configuration and the
/// four below them, and in the same order on the grid.
struct ConverterChannel {
    QString variable = {};   ///< that takes the value; empty: the channel is not in use
    QString flashField = {}; ///< holds both points of the scale when the firmware may change them
    QString integrations = {}, format = {};
    QString measuredHigh = {}, measuredLow = {};
    QString presentedHigh = {}, presentedLow = {};

    bool operator==(const ConverterChannel &) const = default;

    static constexpr int length = 4, width = 2;
    static constexpr QString ConverterChannel::*places[length][width] = {
        {&ConverterChannel::variable, &ConverterChannel::flashField},
        {&ConverterChannel::integrations, &ConverterChannel::format},
        {&ConverterChannel::measuredHigh, &ConverterChannel::measuredLow},
        {&ConverterChannel::presentedHigh, &ConverterChannel::presentedLow},
    };

    /// `textAt(entry, column)` reads the table or the grid.
    template<typename Read>
    static ConverterChannel read(int channel, const Read &textAt) {
        ConverterChannel result;
        for (int entry = 0; entry < length; ++entry)
            for (int column = 0; column < width; ++column)
                result.*places[entry][column] = textAt(channel * length + entry, column);
        return result;
    }
    /// `setText(entry, column, text)` writes it.
    template<typename Write>
    void write(int channel, const Write &setText) const {
        for (int entry = 0; entry < length; ++entry)
            for (int column = 0; column < width; ++column)
                setText(channel * length + entry, column, this->*places[entry][column]);
    }

    /// Two points, as the chip template takes them: both measured values, then what to present for
    /// them.
    QString scale() const {
        QString bytes;
        for (const QString &value : {measuredHigh, measuredLow, presentedHigh, presentedLow})
            bytes += escapedWord(wholeNumber(value));
        return bytes;
    }
};

/// Presents each reading as it is, in a byte.
inline ConverterChannel plainConverterChannel(const QString &largestReading) {
    return {.integrations = u"1"_s,
            .format = u"0 NO_SIGNADO DE 8 BITS"_s,
            .measuredHigh = largestReading,
            .measuredLow = u"0"_s,
            .presentedHigh = u"255"_s,
            .presentedLow = u"0"_s};
}

/// "B3"; empty when the chip has no such channel.
inline QString pinOfConverterChannel(const Sistema61 &sistema, int channel) {
    constexpr int firstPinParameter = 4;
    return sistema.Parametros(firstPinParameter + channel);
}

inline ConverterChannel converterChannel(const Sistema61 &sistema, int channel) {
    return ConverterChannel::read(channel, [&sistema](int entry, int column) {
        return sistema.Interfaz(entry, row::converter + column);
    });
}

inline void setConverterChannel(Sistema61 &sistema, int number, const ConverterChannel &channel) {
    channel.write(number, [&sistema](int entry, int column, const QString &text) {
        sistema.Interfaz(entry, row::converter + column, text);
    });
}
