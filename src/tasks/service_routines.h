#pragma once

#include "model/configuration/sistema61.h"

// An interrupt is served by one of the program's thirty routines. Its vector is a cell of the row
// of the vectors, which holds the routine's name.

/// Whether the chip has this interrupt, and a routine may serve it.
bool isAvailableVector(const Sistema61 &sistema, int vector);

/// Empty: no routine serves it.
QString serviceRoutineOf(const Sistema61 &sistema, int vector);

/// The routine that is to serve an interrupt: one that exists, a new one, or one that is renamed.
struct ServiceRoutine {
    QString name;
    QString formerName = name;
};

/// False: the routine is new and there is no room for it; nothing changed.
bool serveInterrupt(Sistema61 &sistema, int vector, const ServiceRoutine &routine);

inline constexpr QStringView noRoomForRoutine = u"No se Puedene Agregar más Rutinas";

/// The routine stays in the program.
void releaseInterrupt(Sistema61 &sistema, int vector);
