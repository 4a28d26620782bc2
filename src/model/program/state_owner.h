#pragma once

#include <QString>

#include <optional>

class Sistema61;

/// Name of the sequence that a state belongs to, in square brackets, or "[VACIO]". The state is an
/// operand's value; the marker of a sequence's previous state counts as one.
QString Buscaestado(const Sistema61 &sistema, QStringView state);

/// The sequence that an operand names, itself or by its state register: "[ESTADO_MOTOR_SEC_2]".
std::optional<int> sequenceNamedBy(const Sistema61 &sistema, QStringView operand);
