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
        QString text;
        QChar timeBase = {};         ///< digit of a time's clock
        bool editExpression = false; ///< the user goes on with an expression around the text
    };
    struct Value {
        int value = 0;
        std::optional<int> timeBase = {}; ///< clock 1 to 7 of a time
    };

    virtual ~OperandChooser() = default;
    /// Nothing: the operand stays. `indexed`: offer ",X".
    virtual std::optional<Choice> choose(Kind kind, bool indexed) = 0;
    /// A number from 0 to `maximum`, and a clock when the present value has one.
    virtual std::optional<Value> value(int maximum, const Value &present) = 0;
};
