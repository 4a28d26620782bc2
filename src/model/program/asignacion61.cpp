#include "model/program/asignacion61.h"

#include "model/configuration/name_marks.h"
#include "model/program/operand_chooser.h"
#include "model/program/operand_expression.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/state_owner.h"
#include "model/program/ubicacion61.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

using Kind = OperandChooser::Kind;

constexpr int highestByte = 255;
constexpr int lastByteOfVariable = 4;

/// Choosers of the blocks whose operands belong to the system.
constexpr struct {
    QStringView operation;
    Kind kind;
} systemChoosers[] = {
    {u"VS", Kind::Visualiza},      {u"SE", Kind::Secuencias},     {u"LL", Kind::Rutinas},
    {u"MT", Kind::Tablas},         {u"IZ", Kind::Interfaces},     {u"CL", Kind::Memflash},
    {u"WR", Kind::Memflash},       {u"RD", Kind::Memflash},       {u"GT", Kind::EstadosCompara},
    {u"LT", Kind::EstadosCompara}, {u"EQ", Kind::EstadosCompara},
};

/// One click on an operand, from the first chooser to the stored value.
class Assignment {
public:
    Assignment(Programa61 &programa, const Sistema61 &sistema, const Ubicacion61 &ubicacion,
               OperandChooser &chooser, Prompts &prompts)
        : m_programa(programa),
          m_sistema(sistema),
          m_ubicacion(ubicacion),
          m_chooser(chooser),
          m_prompts(prompts),
          m_row(ubicacion.Puntero),
          m_operand(ubicacion.Indicevar) {}

    bool run() {
        const QString &clicked = m_ubicacion.Tipovariable;
        if (!isOnOperand() || clicked.startsWith(u"[STACK]"))
            return false;
        m_letter = right(clicked, 2).front();
        const std::optional<Kind> kind = chooserKind();
        const bool indexed = !QStringView(u"WwVv").contains(m_letter);
        const auto choice = kind ? m_chooser.choose(*kind, indexed) : std::nullopt;
        return choice && store(*choice);
    }

private:
    bool isOnOperand() const {
        constexpr int firstInput = 2, lastInput = 7, firstOutput = 15, lastOutput = 21;
        const int column = m_ubicacion.Posicion;
        return m_row >= 1 && m_row <= m_programa.Cantidadmain()
               && m_ubicacion.Tipovariable.size() >= 3
               && ((column >= firstInput && column <= lastInput)
                   || (column >= firstOutput && column <= lastOutput));
    }

    // --- Which chooser ---

    std::optional<Kind> chooserKind() const {
        if (isComparedState())
            return systemChooser();
        switch (m_letter.unicode()) {
        case u'B':
            return Kind::Bits;
        case u'K':
        case u'D':
            return Kind::Valores;
        case u'X':
            return Kind::Dispositivos;
        case u'O':
            return Kind::Formatos;
        case u'M':
        case u'Z':
            return systemChooser();
        default:
            if (QStringView(u"FfGgWwvY@yUm0VN").contains(m_letter))
                return Kind::Bytes;
            return {};
        }
    }

    /// The constant that a sequence is compared with is one of the states.
    bool isComparedState() const {
        const QString type = right(m_ubicacion.Tipovariable, 3);
        return (type == u"1KE" || type == u"1DE") && sequenceNamedBy(m_sistema, value(0))
               && isComparison(instruction());
    }

    std::optional<Kind> systemChooser() const {
        constexpr int lastInput = 9;
        const bool isInput = m_ubicacion.Posicion <= lastInput;
        const QString operation = left(instruction(), 2);
        if (operation == u"CE" || operation == u"CC" || operation == u"PE") {
            if (!isInput)
                return Kind::Estados;
            const bool hasSequences =
                !m_sistema.Interfaz(group::sequences, row::fastGroup).isEmpty();
            if (operation == u"PE" && !hasSequences)
                return {};
            return Kind::Secuencias;
        }
        for (const auto &chooser : systemChoosers)
            if (chooser.operation == operation)
                return chooser.kind;
        return Kind::General;
    }

    // --- What is stored ---

    bool store(const OperandChooser::Choice &choice) {
        const QString name = Longvariables::presenta(choice.text);
        if (name.isEmpty() || !takesValue(m_programa, m_row, m_operand, name))
            return false;
        const QString variant = mid(m_programa.Main(Programa61::PropertyClass, m_row), 4, 1);
        const QString text =
            wrapped(name == lastDataName && variant == u"G" ? u"[ NO_REG ]"_s : name);
        if (text.isEmpty())
            return false;
        write(text);
        if (!choice.timeBase.isNull() && type(m_operand + 1).endsWith(u"KT")
            && (type(m_operand).endsWith(u"KE") || type(m_operand).endsWith(u"DE")))
            setClock(m_operand + 1, choice.timeBase);
        if (choice.editExpression)
            storeExpression();
        return true;
    }

    void storeExpression() {
        if (const auto expression = Crearexpresion(value(m_operand), m_prompts))
            store({.text = *expression});
    }

    /// The value in the form that the operand asks for; empty when the user did not say which item
    /// he wants.
    QString wrapped(const QString &text) {
        if (m_letter == u'N')
            return u"LB["_s + text + u']';
        const bool hasItems = m_letter == u'Z' || m_letter == u'V';
        if (!hasItems || text.startsWith(u'{'))
            return text;
        const std::optional<int> item =
            askNumber(m_letter == u'Z' ? highestByte : lastByteOfVariable);
        return item ? u"{{:"_s + text + u":} + !"_s + decimal(*item) + u'}' : QString();
    }

    /// Starts with the present value. The clock of a block that has one is stored at once.
    std::optional<int> askNumber(int maximum) {
        constexpr int clockOperand = 2, clocks = 7, usualClock = 2;
        OperandChooser::Value present{
            std::max(remainder(wholeNumber(value(m_operand)), maximum + 1), 0)};
        if (type(clockOperand) == u"2KT") {
            const int clock = wholeNumber(left(value(clockOperand), 1)) & clocks;
            present.timeBase = clock == 0 ? usualClock : clock;
        }
        const auto chosen = m_chooser.value(maximum, present);
        if (!chosen)
            return {};
        if (present.timeBase && chosen->timeBase)
            setClock(clockOperand, decimal(*chosen->timeBase).front());
        return chosen->value;
    }

    void write(QString text) {
        const QString operation = left(instruction(), 2);
        if (operation == u"ME") {
            // Only the name of the memory, without the note that the list shows behind it.
            const qsizetype nameEnd = text.indexOf(u"]]");
            if (nameEnd >= 0 && text.indexOf(u'[', nameEnd) < 0)
                text.truncate(nameEnd + 2);
        }
        setValue(m_operand, text);

        constexpr int lastInput = 12;
        const bool isState = (operation == u"CC" || operation == u"CE") && m_letter == u'M';
        if (isState && m_ubicacion.Posicion > lastInput && m_operand > 0)
            setValue(m_operand - 1, Buscaestado(m_sistema, text));
        Marcaversiones(m_programa, m_sistema, m_row);
        Actualizable(m_programa.marks, u"MEC");
    }

    void setClock(int operand, QChar clock) { setValue(operand, clock + u",CLOCK_"_s); }

    QString instruction() const { return m_programa.Main(Programa61::Instruction, m_row); }
    QString type(int operand) const {
        return m_programa.Main(Programa61::OperandType + operand, m_row);
    }
    QString value(int operand) const {
        return m_programa.Main(Programa61::OperandValue + operand, m_row);
    }
    void setValue(int operand, const QString &text) {
        m_programa.Main(Programa61::OperandValue + operand, m_row, text);
    }

    Programa61 &m_programa;
    const Sistema61 &m_sistema;
    const Ubicacion61 &m_ubicacion;
    OperandChooser &m_chooser;
    Prompts &m_prompts;

    const int m_row, m_operand;
    QChar m_letter; ///< kind of operand that a value is being chosen for
};

} // namespace

bool Asigna(Programa61 &programa, const Sistema61 &sistema, const Ubicacion61 &ubicacion,
            OperandChooser &chooser, Prompts &prompts) {
    return Assignment(programa, sistema, ubicacion, chooser, prompts).run();
}

bool takesValue(const Programa61 &programa, int row, int operand, const QString &text) {
    const QString propertyClass = programa.Main(Programa61::PropertyClass, row);
    const bool isEnabler = programa.Main(Programa61::OperandType + operand, row) == u"0BH";
    // Only a device of the user's may do without a vector: any other block would work on a port.
    if (text == u"[NO_VECTOR]")
        return programa.Main(Programa61::Instruction, row).startsWith(u"ME");
    if (text == u"[VERDADERO]")
        return operand == 0 && (isEnabler || propertyClass.endsWith(u'H'));
    if (text == lastBitName || text.contains(u"]] [_"))
        return operand != 1 && (isEnabler || !propertyClass.endsWith(u'B'));
    if (text == lastDataName || mid(text, 4, 5) == u"]].[_") {
        const int refusingOperands = hexadecimalNumber(mid(propertyClass, 4, 1));
        return !(refusingOperands >> operand & 1);
    }
    return true;
}

int Cuentadatos(const Sistema61 &sistema) {
    constexpr int rows = 4, perRow = 32;
    int count = 0;
    for (int row = row::ramVariables; row < row::ramVariables + rows; ++row)
        for (int cell = 0; cell < perRow && !sistema.Interfaz(cell, row).isEmpty(); ++cell)
            ++count;
    return count;
}
