#pragma once

#include <QList>
#include <QString>

class Alambrado61;
class Programa61;

/// What the task sheet and the tracer tell each other: the sheet which operands it shows, the
/// tracer the values to be shown beside them.
class SheetTrace {
public:
    struct Entry {
        QString text;
        int y = 0; ///< upper edge of the value's box on the sheet, in twips
        bool operator==(const Entry &) const = default;
    };
    /// Both sides of the sheet, each from top to bottom.
    struct Sides {
        QList<Entry> inputs, outputs;
        bool operator==(const Sides &) const = default;
    };

    /// The operands in view, each its value and its three-character type code. Inputs that hang on
    /// the block before theirs are not among them.
    const Sides &operands() const { return m_operands; }
    /// Changes whenever the operands do: the tracer has to match them anew.
    int recordings() const { return m_recordings; }
    /// Takes the operands of a sheet. When they are others than before, the values go.
    void record(const Alambrado61 &alambrado, const Programa61 &programa);

    /// The tracer writes these, each at the height of its operand, and then emits
    /// `Servicios61::traced`. An input's text that begins with "." is a state: two digits give the
    /// length of its name, which follows them.
    Sides values;
    void Borratrzvalores() { values = {}; }

private:
    Sides m_operands;
    int m_recordings = 0;
};
