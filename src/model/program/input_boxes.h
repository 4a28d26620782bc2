#pragma once

#include "model/program/operand_chooser.h"

#include <QString>

#include <functional>
#include <optional>

class Prompts;
class Sistema61;
struct Marks;

/// What is asked for besides a name, and what `value` and `argument` then mean.
enum class InputMode {
    Name, ///< nothing: a state, a task
    VAR,  ///< a variable. Answers its length code as value: 9, 10 or 12 for 1, 2 or 4 bytes
    VEC,  ///< a vector. Value: its bytes; below 1 it answers 4
    FLS,  ///< a flash vector. Value: as VEC; argument: its content
    XTN,  ///< an external address. Value: the address
    CTE,  ///< a constant. Value; argument: "25....[SEGUNDO] / 3" with a time base, else empty
    CVL,  ///< the same, with the cursor in the value
    RUT,  ///< a routine. Answers the argument "RUT", or "FUN" for a functional module
    FUN,  ///< the same, proposing a functional module
    TBN,  ///< a table. Value: 0 for 8 bits, 1 for 16
    TAB,  ///< a cell of a table. Value: its number
    DEF,  ///< a definition. Argument: its text
    SEC,  ///< a sequence. Argument: its prefix, which is only shown
    TSR,  ///< a fast task. Answers the argument "PRE" or "POST"
    NVR,  ///< a new variable, or one of those in direct RAM
    EVN,  ///< an interrupt, "04 [TIMER]". Answers its routine, or a "<COMMAND>", as argument
    /// The rate of an interrupt task. Value: its slot; argument: "1" (adds from the counter) or "0"
    /// and its routine. Answers that digit in front of the rate, and routine or command as argument
    VLZ,
    KEY, ///< the four operand keys of a palette device, which call `operandKey`
    TXT  ///< a wide line
};

struct InputQuestion {
    InputMode mode = InputMode::Name;
    QString prompt, proposal = {};
    int value = 0;
    QString argument = {};
    std::function<void(int operand)> operandKey = {}; ///< 1 to 4
    QString written = {};                             ///< how the present value is stored
};

struct InputAnswer {
    QString text; ///< empty: cancelled, or nothing typed
    int value = 0;
    QString argument = {};
    bool accepted = false;
};

/// The number that is written so: "$1F" is hexadecimal, as in the assembly.
int writtenNumber(QStringView text);

/// How a constant that is `written` so far holds another number: hexadecimal stays hexadecimal.
QString writtenLike(QStringView written, int value);
/// The number that the user means who types this over it: 20 over $18 is $20.
int typedOver(QStringView written, QStringView typed);

/// Asks for the value of a constant that is `stored` so, and for its name.
InputQuestion constantQuestion(InputMode mode, const QString &prompt, const QString &name,
                               const QString &stored);
/// How the constant is stored then. What the box cannot show, such as an expression, stays unless
/// the user gives another number.
QString storedConstant(const InputQuestion &question, const InputAnswer &answer);

/// Asks for a name or a short text, which the caller has to check. Accepting marks the program
/// changed.
InputAnswer Inputstr(Prompts &prompts, const Sistema61 &sistema, Marks &marks,
                     const InputQuestion &question);

/// Asks for a number from 0 to `maximum`, and for a clock when the present value has one.
std::optional<OperandChooser::Value> Inputval(Prompts &prompts, const Sistema61 &sistema,
                                              const QString &prompt, int maximum,
                                              const OperandChooser::Value &present);
