#pragma once

#include "chip/part.h"

namespace gp32 {

/// Digits of seven segments that are lit one at a time. It reports two that are on at once, and
/// segments that change on one that is lit.
class Digits : public Part {
public:
    struct Wiring {
        std::vector<Pin *> segments; ///< a to g, or the four inputs of a decoder
        Pin *point = nullptr;
        std::vector<Pin *> digits; ///< from the left
        bool negatedSegments = false, negatedDigits = false;
    };
    explicit Digits(Wiring wiring);

    /// What each digit has shown last since clear(): "12.3 ". "?" is a pattern that means nothing.
    QString text() const;
    ChipTime litTime(int digit) const { return m_seen[std::size_t(digit)].time; }
    void clear();

private:
    void driveChanged(Pin &) override;

    struct Seen {
        QString text = QStringLiteral(" ");
        ChipTime time{};
    };
    QString shown() const;

    Wiring m_wiring;
    std::vector<Seen> m_seen;
    int m_lit = -1;
    QString m_shown;
    ChipTime m_since{};
};

} // namespace gp32
