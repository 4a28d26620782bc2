#pragma once

#include <QString>
#include <QStringView>

// The one reader and the one writer of numbers. Settings, cells, library fields and operands are
// all texts, and all of them mean the number that stands here, whatever the desktop's language is.

/// The number a text begins with, 0 when it begins with none. Blanks, TAB and LF do not count
/// wherever they stand; then sign, digits, point, exponent, or "&H" or "&O" with their digits, up
/// to the first character that does not fit: "12: NAME" is 12, "A3" is 0. A hexadecimal or octal
/// number that fits 16 bits is a signed 16-bit number, a larger one a signed 32-bit number:
/// "&HFFFF" is -1.
double number(QStringView text);

/// The same as a whole number: the nearest one, halves to the even neighbour.
int wholeNumber(QStringView text);

/// What hexadecimal digits without "&H" mean: "1F" is 31 and "FFFF" is -1, as in number().
int hexadecimalNumber(QStringView digits);

/// The number of a cell in a saved table of numbers: only leading blanks and TABs are skipped, and
/// only sign, digits, point and decimals are read.
double tableNumber(QStringView text);

/// The whole text, blanks around it allowed, is one number.
bool isNumber(QStringView text);

/// Nearest whole number, halves to the even neighbour; what an `int` cannot hold becomes its limit.
int rounded(double value);
/// Largest whole number that is not above the value, within the limits of an `int`.
int wholePart(double value);
/// Remainder with the sign of the number divided; 0 when the divisor is 0.
int remainder(int value, int divisor);

/// Shortest decimal text: up to 15 digits that count, a point, no leading blank.
QString decimal(double value);
QString decimal(int value);
/// The same with a blank in the place of the sign of a number that is not negative.
QString spacedDecimal(double value);

/// Capital hexadecimal digits, as many as the number needs; a negative one in 32-bit two's
/// complement.
QString hexadecimal(int value);
/// The last `digits` hexadecimal digits, filled up with zeros.
QString hexadecimal(int value, int digits);
/// The last `digits` digits of a decimal number, filled up with zeros.
QString zeroPadded(int value, int digits);

/// The bits of a number as they stand in a register of `bits` bits: -1 in 8 bits is 255.
int twosComplement(int value, int bits);
