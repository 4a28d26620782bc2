#pragma once

#include "model/configuration/sistema61.h"

#include <QList>
#include <QMap>

#include <optional>

struct PortPin {
    int number; ///< counted through all ports: its cell in the rows of the pins
    QString bit;
    QString port; ///< letter that the scan groups know its port by
};

struct Port {
    static constexpr int mostPins = 36;
    int number;
    QString suffix;
    QList<PortPin> pins;
};

/// The six ports. They have pins up to the first port that the chip lacks.
QList<Port> portsOf(const Sistema61 &sistema);

/// How a pin works: the bits of the digit that its code begins with, "6 (1 / N / P)".
enum PinOption { NegatesOutput = 1, NegatesInput = 2, StartsAtOne = 4 };
bool hasOption(const Sistema61 &sistema, int pin, PinOption option);

/// The names that a pin can have: what it is now, its rises and falls since the last scan, and what
/// is written to it. A port keeps one register for each kind.
inline constexpr struct PinKind {
    int row; ///< names of the pins
    Cell prefix;
    QStringView label;
    bool isInput = true;
} pinKinds[] = {
    {row::inputLevels, cell::inputPrefix, u"ENT"},
    {row::outputs, cell::outputPrefix, u"SALE", false},
    {row::inputRises, cell::risingPrefix, u"FLA"},
    {row::inputFalls, cell::fallingPrefix, u"FLD"},
};

/// Holds the letter of a port that a routine of the user's reads or writes, and no group. `list`:
/// the groups' cell for that direction.
std::optional<Cell> usersMark(const Sistema61 &sistema, int list, const QString &port);
/// So the dialogs show it. A group that has the port all the same serves it.
bool isLeftToRoutine(const Sistema61 &sistema, int list, const QString &port);

/// In the place of a group that writes a port: a routine of the user's does, and a change reaches
/// the pin at once. So it is faster than all groups.
inline constexpr int byRoutine = row::fastGroup - 1;

/// The first of these groups that has a port in its list.
std::optional<int> groupWithPort(const Sistema61 &sistema, int list, const QString &port,
                                 const QList<int> &groups);

/// The group that brings each named output to its pin, or `byRoutine`.
QMap<QString, int> writingGroups(const Sistema61 &sistema);

/// Every scan group that reads a port has its inputs in registers of its own.
struct ReadingGroup {
    static constexpr QChar fastLetter = u'R';
    QChar letter;
    QString ports; ///< letters of the ports that it reads

    bool reads(const PortPin &pin) const { return !pin.port.isEmpty() && ports.contains(pin.port); }
};
QList<ReadingGroup> readingGroups(const Sistema61 &sistema);
/// Those that are switched off: they would read these ports.
QList<ReadingGroup> absentReadingGroups(const Sistema61 &sistema);

/// A register that holds the named pins of a port: "ENTRADA_N_A" is "ENTNA_" in the code.
struct PortImage {
    QString name, label;
};
enum class Images { OfNamedPins, All };
QList<PortImage> imagesOf(const Sistema61 &sistema, const Port &port,
                          Images which = Images::OfNamedPins);
