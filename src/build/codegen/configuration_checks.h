#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

// What has to be right before a program can be compiled. Each answers what is wrong, or an empty
// text.

/// The settings as the user left them.
QString checkPorts(const Sistema61 &sistema);
/// The tracing rate.
QString checkTracing(const Sistema61 &sistema);
/// The frame of the tracer, which is known only when a compile has made the trace map.
QString checkTracedFrame(const Sistema61 &sistema);
inline constexpr QStringView noTracedVariable = u"FALTA ASIGNAR LA VARIABLE INICIAL DEL TRAZADO";
inline constexpr QStringView noLowVoltagePin = u"FALTA ELEGIR EL PIN DE DETECCION DE BAJO VOLTAJE";
/// What can only be told once the configuration has been prepared for the template.
QString Revisaconfiguracion(const Sistema61 &sistema, const Programa61 &programa);

/// Tells the template which of its routines and functions the program uses.
void Marcausos(Sistema61 &sistema, const Programa61 &programa);
