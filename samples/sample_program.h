#pragma once

#include "libraries/source_lines.h"

#include <QMap>

struct Workbench;

/// Names that a component leaves for its user to choose, each with what he is asked for.
using OpenNames = QMap<QString, QString>;

/// Makes the open program, a new one, that which a description tells: a user would do the same with
/// the mouse. Headings begin a line, what belongs to them is indented:
///
///     ' A note for those who read the description.
///     documentation
///         What the program's documentation says, line by line.
///     pins
///         D0 fall MARCHA           a pin, what of it has the name, and the name; "level" and
///         B0 output MOTOR          "rise" are the other two kinds of inputs
///         C0 output LED negated
///     settings
///         1,48 = 1000   ; note     a cell and a row of the configuration, as a dialog fills them
///     arrays
///         MEMORIA = 2:\04\CC       in flash
///     variables
///         ESPERA                   a byte
///         2: TOTAL                 a word
///     flags ORDENES                a byte too, and its bits
///         ORDEN
///     constants
///         SEGUNDOS = 5
///     task ARRANQUE                a task of the normal group
///         STBB MARCHA_N, ORDEN                               ; Comment of the line.
///         NDBKTFB ORDEN, (SEGUNDOS), 1 SEG., ESPERA, MOTOR   ; A clock goes by its name.
///     state SEMAFORO VERDE         a state of a sequence, the first one of it starts
///         SDBKTFB [INICIO_SEMAFORO], (SEGUNDOS), 1 SEG., ESPERA   ; "+": on the same line
///         + CEBMM -, [SEMAFORO], ROJO                             ; "-": as it was placed
///     routine AVISA                blocks too
///     module NNN:LIMITA            the same, with the registers of its arguments
///     about LIMITA                 the documentation of a task, a routine or a module
///     open                         for a component
///         ORDEN ; lo que lo enciende
///
/// libraries/blocks/devices.txt lists the blocks by their codes. Switches go to ground from pins of
/// the ports A, C and D, which the chip pulls up.
OpenNames buildSample(const PlacedLines &description, Workbench &workbench, Faults &faults);
