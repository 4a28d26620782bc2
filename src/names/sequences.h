#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

/// The sequences, by their bare names.
QStringList Listamaquinas(const Sistema61 &sistema);
/// The states of sequence 0 to 7; any other number means the first sequence.
QStringList Listaestados(const Sistema61 &sistema, int sequence);
/// The bits that tell that a state begins or ends, of the sequences whose form has them.
QStringList Listabanderasestado(const Sistema61 &sistema);
