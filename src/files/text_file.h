#pragma once

#include <QString>
#include <QStringView>

#include <optional>

class Prompts;

// Whole text files, in code page 1252. Line ends are CR LF and pass unchanged in both directions.

/// Writes a text and a closing CR LF, unless the text already ends with an empty line: what
/// Recuperacadena() read from such a file goes back as it was. A failure is shown to the user and
/// leaves the old file whole.
bool Guardacadena(const QString &path, QStringView text, Prompts &prompts);
/// The same for what the user has typed: when the code page lacks one of its characters, he is told
/// the line, and nothing is written.
bool saveTypedText(const QString &path, QStringView text, Prompts &prompts);

/// The text of a file; nothing when it cannot be read, which is shown to the user.
std::optional<QString> Recuperacadena(const QString &path, Prompts &prompts);
/// The same without a word to the user.
std::optional<QString> Recuperacadena(const QString &path);

/// Other editors may end lines with LF alone. What is read line by line needs CR LF.
QString withLineEnds(QString text);

/// What the user is told when a file of any kind could not be written or read.
void showWriteError(Prompts &prompts);
void showReadError(const QString &path, Prompts &prompts);
