#pragma once

#include <QString>

class Sistema61;

/// A scan group runs at least so many times slower than the one before it.
inline constexpr int leastScanRatio = 3;

inline const QString badFrequency =
    QStringLiteral("La Frecuencia Seleccionada NO se Puede Asignar");
inline const QString scanRatioRule =
    QStringLiteral("Un Grupo Debe Ser al Menos 3 Veces más Lento que el Anterior");

/// A group that would run faster loses its frequency, and its tasks do not run: the user has to be
/// told. Answers which ones, "Grupo Normal de 500 Hertz".
QString Revisainterfaz(Sistema61 &sistema);
