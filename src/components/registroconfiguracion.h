#pragma once

#include "model/configuration/cells.h"
#include "platform/text.h"

#include <optional>

/// What a record stands for.
namespace recordKind {
inline const QString literal = u"ARG"_s, system = u"SYS"_s, resource = u"RCS"_s;
inline const QString variable = u"DIR"_s, constant = u"CTE"_s, definition = u"DEF"_s;
inline const QString vector = u"VEC"_s, flash = u"FLS"_s, table = u"TAB"_s, format = u"FMT"_s;
inline const QString flag = u"BOL"_s, systemFlag = u"FLG"_s; ///< a bit of a register
inline const QString digital = u"ESD"_s;                     ///< the name of a pin, and that pin
inline const QString pin = u"PIN"_s, setting = u"XXX"_s;     ///< of a peripheral
inline const QString routine = u"RUT"_s, sequence = u"SEC"_s, state = u"EST"_s, code = u"COD"_s;
inline const QString expression = u"EXP"_s;
} // namespace recordKind

/// One thing that the blocks of a component use, and that a paste has to find or make in the
/// program: "VR(0600)=IBDIRXXXX00001:CUENTA".
struct Registroconfiguracion {
    enum class Type : char16_t {
        Literal = u'A',
        System = u'S',
        Prefix = u'V',   ///< of a name that ends with that of a sequence
        Internal = u'I', ///< the component brings it
        External = u'E'  ///< the user chooses it
    };
    enum class Mode : char16_t {
        Plain = u'X', ///< nothing is declared
        Declared = u'B',
        Bit = u'V',
        Text = u'T', ///< its value is no number
        Pin = u'P',
        Named = u'M',    ///< by the user, at each paste
        Fixed = u'F',    ///< goes into its cell
        Linked = u'L',   ///< is what its cell holds
        Bracketed = u'S' ///< in the blocks
    };
    static constexpr int numberDigits = 4, fieldLength = 5;
    static inline const QString noReference = u"XXXX"_s, noField = u"XXXXX"_s;

    int number = 0;
    Type type = Type::Internal;
    Mode mode = Mode::Plain;
    QString kind = recordKind::setting;
    std::optional<int> reference = {}; ///< another record
    QString field = noField;
    QString value = {}, comment = {};

    // What the field holds depends on the kind.
    int length() const;                 ///< of a variable or a vector, in bytes
    int width() const;                  ///< of the values of a table, in bits
    std::optional<int> bit() const;     ///< of a flag in its byte; none: a free one
    std::optional<int> segment() const; ///< of a task; none: its blocks go where the cursor is
    Cell cell() const; ///< of a setting; of a pin its list of ports, of the name of one its row

    // And so does what the other record is.
    std::optional<int> companion() const { return reference; } ///< the text below a name
    std::optional<int> flagByte() const { return reference; }
    std::optional<int> pin() const { return reference; }      ///< of its name
    std::optional<int> logic() const { return reference; }    ///< of a pin
    std::optional<int> sequence() const { return reference; } ///< of a state or a prefix
    std::optional<int> source() const { return reference; }   ///< of the text of a setting

    /// Nothing: the line is no record.
    static std::optional<Registroconfiguracion> parse(const QString &line);
    QString text() const;
    QString referenceText() const;

    bool hasField() const { return field != noField; }
    static QString fieldOf(Cell place);
    static QString fieldOf(int number);

    bool operator==(const Registroconfiguracion &) const = default;
};

/// An input that several scan groups read has a record for each of them, with its name.
bool nameSamePin(const Registroconfiguracion &one, const Registroconfiguracion &other);

/// What stands in a block in the place of an operand: "VR:0600".
inline const QString referenceMark = u"VR:"_s;
QString referenceTo(int record);

/// Begins the value of a setting that takes its text from the record it refers to.
inline const QString referringMark = u">>>"_s;

/// Words in the comment of a pin: what its record has no other place for.
inline const QString pullUpWord = u"Pull Up"_s, filterWord = u"Filtro"_s;
/// Of an input: its pin has an output, too, which lets go of it to be read.
inline const QString sharedWord = u"Compartido"_s;
/// Of an output: no scan group writes its port.
inline const QString byRoutineWord = u"en Rutina de Aplicación"_s;
/// The parts of another program may have something else at the same pin: "Placa 2".
inline const QString boardWord = u"Placa "_s;
int boardOfPin(const Registroconfiguracion &pin);

/// The prefix of the state before the present one. The number of the sequence follows it.
inline const QString previousStatePrefix = u"[<ESTD_ANTERIOR_"_s;
