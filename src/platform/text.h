#pragma once

#include <QString>
#include <QStringView>

using namespace Qt::StringLiterals;

/// What ends a line in every text of the program.
inline const QString lineEnd = u"\r\n"_s;

// Texts as the program's own files count them: positions start at 1, and what lies outside a text
// is simply not there. For lines and cells; long texts are walked with an index instead.

/// `count` characters from position `start`; fewer at the end of the text, none for a start
/// below 1.
QString mid(QStringView text, qsizetype start, qsizetype count);
/// All from position `start` to the end.
QString mid(QStringView text, qsizetype start);
QString left(QStringView text, qsizetype count);
QString right(QStringView text, qsizetype count);

/// Position of the first `needle` at or after `from`, 0 when there is none. An empty needle is
/// found where the search starts, but never in an empty text.
qsizetype find(QStringView text, QStringView needle, qsizetype from = 1);

/// Takes blanks off, and nothing but blanks.
QString trim(QStringView text);
QString trimStart(QStringView text);
QString trimEnd(QStringView text);

/// Capitals, one character for one, and only where code page 1252 has them: ß, µ and ÿ stay.
QString upper(QStringView text);
QString lower(QStringView text);

/// A text of several lines without the empty ones (CR LF alone) at its start and at its end.
QString Recortalineas(QStringView text);

/// The text as a table cell can hold it: a blank in place of each TAB, NUL and whatever ends a
/// line.
QString cellText(const QString &text);
