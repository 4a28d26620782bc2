#pragma once

#include <QString>

#include <optional>

class Prompts;
class Sistema61;

// Editors of the cells that hold a list of letters. Each takes the cell's text and answers the new
// one, or nothing when the user leaves without "Salir".

/// In a scan group's list of input ports: the group watches the low-voltage pin.
inline constexpr QChar lowVoltagePort = u'Z';

enum class PortsOffered { Ports, WithLowVoltage };
/// "A,B,Z"
std::optional<QString> Armapuertos(Prompts &prompts, const Sistema61 &sistema, const QString &text,
                                   PortsOffered offered);
/// "I,C,S", of the serial modules that the chip has.
std::optional<QString> Armaseriales(Prompts &prompts, const Sistema61 &sistema,
                                    const QString &text);
/// "I,R,S,C,N,N,N,N,": the form of each sequence's table of states.
std::optional<QString> Armaprocesos(Prompts &prompts, const QString &text);
