#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

#include <functional>
#include <optional>

class Programa61;
class UndoRing;

inline constexpr int formatCount = 64;
inline constexpr int visualizerCount = 8; ///< values that a format can show, one in each field
inline constexpr int mostPlacesInField = 4;
/// What may stand between the digits of a field.
inline constexpr QStringView fieldPunctuation = u".,:;+-*/=";
/// In a field, the character stands for a digit of the value; any other is shown as it is.
bool isDigitMark(QChar character);

constexpr Cell formatCell(int format) {
    return inRows(cell::firstDisplayFormat, format);
}
/// Stands in the place of a format that is gone, so that those behind it keep their numbers.
inline const QString freedFormat = u"."_s;
/// The format is written, and has not been freed.
bool hasFormat(const Sistema61 &sistema, int format);
/// It has two bytes, and so reaches all memory.
bool isExtendedVisualizer(const Sistema61 &sistema, int visualizer);
/// A line that does not assemble when a plain visualizer cannot reach the variable.
QString reachCheck(const QString &variable);

// A block calls a format by its number, and shows its text to the user: "[03] TEMP (###)".

QString operandOfFormat(int format, const QString &text);
int formatOfOperand(const QString &operand); ///< -1: it has none
bool callsFormat(const QString &instruction, const QString &operand);
/// The operand with the text that its format has now; any other as it is.
QString withFormatText(const Sistema61 &sistema, const QString &instruction,
                       const QString &operand);
/// A format is a table, too, which blocks and other tables name by its number: "[FORMATO_3]" and
/// "PLANT03_". The text with the numbers that `numberOf` gives them; nothing: the build refuses it.
QString withFormatTables(const QString &text,
                         const std::function<std::optional<int>(int)> &numberOf);
/// An operand, or the values of a table, of another program, which goes on showing its texts: they
/// may have other numbers here, or are new. "[XX] TEMP (###)": there is no place for it.
QString withOwnFormat(Sistema61 &sistema, const Sistema61 &theirs, const QString &instruction,
                      const QString &operand);
/// A format whose lines have another length. None: one of them has no room there, or a value goes
/// on from one to the next.
std::optional<QString> onOtherLines(const QString &format, int formerLength, int lines, int length);
/// The other program, whose formats have their lines where this one's display has them. A text that
/// would not fit stays as it is.
Sistema61 withLinesOfHere(const Sistema61 &sistema, Sistema61 theirs);
/// The blocks name the text that their format has now.
void followNewFormats(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                      UndoRing &undo);
/// Another program's display has come, or its formats. Those that stay keep their lines, too.
void followNewDisplay(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                      UndoRing &undo);
/// The number of the format with this text. One that is new takes a free place; nothing: there is
/// none.
std::optional<int> placeFormat(Sistema61 &sistema, const QString &text);

/// The number of an LCD's type is that of its lines.
enum class DisplayType {
    None,
    Lcd1,
    Lcd4 = 4,
    Spi,
    Sci,
    Variable,
    Segments = 9,
    Decoder,
    SerialSegments,
    DoubleSerialSegments,
    Routine
};

/// The type of the display follows from the cell that holds its length.
struct ChosenDisplay {
    static constexpr int mostDigits = 8;

    DisplayType type = DisplayType::None;
    int length = 8;

    static ChosenDisplay of(const Sistema61 &sistema);
    static Cell lengthCell(DisplayType type);
    /// It takes the serial port, which no group serves then.
    static bool isOnSerialPort(const Sistema61 &sistema);

    int linesIn(const Sistema61 &sistema) const;
    bool isLcd() const { return type >= DisplayType::Lcd1 && type <= DisplayType::Lcd4; }
    bool hasDigits() const { return type >= DisplayType::Segments && type < DisplayType::Routine; }
};

/// A format as the firmware shows it: characters, and from $80 on the places of its fields.
struct FormatBytes {
    QList<int> bytes;
    int fields = 0;
    QString marks = {};        ///< of the places, "#0@&"
    bool canBeShown = true;    ///< no character has the code of such a place
    bool isWhole = true;       ///< no digit of a value lies beyond the display
    bool hasLongField = false; ///< whose last digits would be mere characters
    bool hasOpenField = false; ///< whose end is missing, so it would go on into the next one
};
FormatBytes layOutFormat(const Sistema61 &sistema, const QString &format);
/// Why the display cannot show a format. Empty: it can.
QString faultOfFormat(const Sistema61 &sistema, int format);

/// Turns the display formats into what the chip template reads.
void Armaplantillas(Sistema61 &sistema);
