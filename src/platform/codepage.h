#pragma once

#include <QByteArray>
#include <QChar>
#include <QString>
#include <QStringView>

// Code page 1252, in which all files of the program are written. Every one of the 256 bytes has a
// character of its own, the five that the code page leaves open too (U+0081, 8D, 8F, 90 and 9D), so
// that a file read and written back is the same file, and a serial frame can travel as a text.

QChar characterOf(char byte);

/// The byte of a character, "?" for one that the code page lacks.
char byteOf(QChar character);
bool inCodePage(QChar character);

QString fromCodePage(QByteArrayView bytes);
QByteArray toCodePage(QStringView text);
