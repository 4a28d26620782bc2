#pragma once

#include <QString>

#include <optional>

/// Lets the user choose what stands in an operand of a block.
class OperandChooser {
public:
    enum class Kind {
        Bits,
        Bytes,
        Valores,
        Dispositivos,
        Formatos,
        Visualiza,
        Rutinas,
        Tablas,
        Interfaces,
        Memflash,
        General,
        Secuencias,
        Estados,
        EstadosCompara
    };
    struct Choice {
        QString text; ///< one that ends with "." asks for a second choice
        QChar timeBase;
    };
    struct Value {
        int value = 0;
        std::optional<int> timeBase;
    };

    virtual ~OperandChooser() = default;
    /// Nothing: the operand stays. `indexed`: offer ",X".
    virtual std::optional<Choice> choose(Kind kind, bool indexed) = 0;
    virtual std::optional<Value> value(int maximum, const Value &present) = 0;
};
