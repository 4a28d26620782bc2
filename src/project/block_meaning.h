#pragma once

#include "model/program/programa61.h"

#include <QStringList>

class Sistema61;

/// What blocks do, a list for each row: two parts with the same one work alike. Comments do not
/// count, nor the labels of a structure, which follow from its place, nor the text that may stand
/// behind the number of a format.
QList<QStringList> meaningOf(const TextTable &rows, int first, int count);
/// That of the whole sheet of a segment.
QList<QStringList> meaningOf(const Programa61 &programa, int segment);

/// The rows of what each line of a sheet does: its blocks behind the conditions that it stands
/// under. Lines that are joined by a wire are one.
QList<QList<int>> linesOf(const Programa61 &programa, int segment);
/// What such a line does.
QStringList meaningOfLine(const Programa61 &programa, const QList<int> &rows);

// These texts are the same in two programs that number their formats, clocks and sequences
// otherwise.

QString lineAsText(const Sistema61 &sistema, const Programa61 &programa, const QList<int> &rows);
/// What a state, a routine or a functional module does, behind its name: the lines that work. A
/// sequence begins in its first state.
QString partAsText(const Sistema61 &sistema, const Programa61 &programa, const QString &name,
                   int segment);
/// What each line of a program does, and each of those parts.
QStringList linesAsTexts(const Sistema61 &sistema, const Programa61 &programa);
