#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// "PORTA0_A0" ...: the pins of the chip, each at the place that is its cell in the rows of the
/// pins. "PORT_IRQ" may follow them.
enum class PinsListed { Ports, WithIrq };
QStringList Listapines(const Sistema61 &sistema, PinsListed which = PinsListed::Ports);
/// "A", "B" ...
QStringList Listapuertosbus(const Sistema61 &sistema);

/// The names of the inputs: bare, or once for each scan group that reads them, "MARCHA_N".
enum class InputsListed { ByGroup, Bare };
QStringList Listaentradas(const Sistema61 &sistema, InputsListed how = InputsListed::ByGroup);
QStringList Listaascendentes(const Sistema61 &sistema, InputsListed how = InputsListed::ByGroup);
QStringList Listadescendentes(const Sistema61 &sistema, InputsListed how = InputsListed::ByGroup);
QStringList Listasalidas(const Sistema61 &sistema);
/// The bare names of pins that only let in. Menus offer inputs by group, so who gives such a name a
/// value takes it for an output.
QStringList namesWithoutOutput(const Sistema61 &sistema);

/// "5 (1 / P / N) Inicia en 1 Entra Positivo Sale Negativo": the eight ways in which a pin works.
QStringList Listalogport();
