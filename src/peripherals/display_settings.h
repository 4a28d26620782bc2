#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

enum class Tipodisplay {
    None,
    Lcd,
    Spi,
    Sci,
    Variable,
    Segments,
    Decoder,
    SerialSegments,
    DoubleSerialSegments,
    Routine,
    EskUlt,
    EskSpi,
    EskOnewire
};

bool Sietesegmentos(Tipodisplay kind);
/// Whether the user can have the signals of its pins inverted.
bool offersNegation(Tipodisplay kind);

struct DisplayGeometry {
    static constexpr int mostLines = 4, longestLine = 64;

    int Cantidadlineas = 1, Caracteresporlinea = 16;

    /// The nearest one that can be stored.
    static DisplayGeometry within(int lines, int perLine);
    int Cantidadcaracteres() const { return Cantidadlineas * Caracteresporlinea; }
    bool operator==(const DisplayGeometry &) const = default;
};

/// Where a display is connected. Each kind uses some of these; pins are as pinText() has them.
struct DisplayWiring {
    QString selectPin, modePin, clockPin, dataPin, enablePin;
    QString dataPort, dataBits, scanPort, scanBits;
    QString variable;
    QString routine, routineFlag;
    bool negatesData = false, negatesScan = false, refreshes = false;
};

struct DisplaySettings {
    int group = 0;
    Tipodisplay kind = Tipodisplay::None;
    DisplayGeometry geometry = {};
    DisplayWiring wiring = {};
};

/// A display that no scan group serves is of no kind.
DisplaySettings Calculadisplay(const Sistema61 &sistema);
DisplayWiring readDisplayWiring(const Sistema61 &sistema);
/// Empties all settings of the display first, those of its effects too.
void writeDisplay(Sistema61 &sistema, const DisplaySettings &display);

/// The panel that the display is, which brings its keypad along; else `None`.
Tipodisplay displayPanel(const Sistema61 &sistema);
