#pragma once

#include "target/trace/frame_values.h"

#include <QList>

#include <span>

class Sistema61;

// What the grapher and a program of the user's say to each other.

/// A value that the chip sends. All of them follow each other in its frame.
struct GrapherVariable {
    static constexpr int most = 32;

    QString title;
    QChar type = {}; ///< B byte, E word; small letters have a sign

    ValueFormat format() const;
    void stepType();
    void retitle(const QString &typed);
};

/// All rows of the list, which is saved with the program. It ends at the first one without a title.
QList<GrapherVariable> readGrapherVariables(const Sistema61 &sistema);
void storeGrapherVariables(Sistema61 &sistema, const QList<GrapherVariable> &rows);
QList<GrapherVariable> listedVariables(const QList<GrapherVariable> &rows);
int bytesOfVariables(std::span<const GrapherVariable> rows);

/// A number that the user sends.
struct CommandField {
    QString text;
    bool isWord = false;
};
enum class CommandMark { Group = 0x80, Single = 0x81 };
/// Blank fields are left out. Empty: all are.
QByteArray commandFrame(CommandMark mark, std::span<const CommandField> fields);
/// Empty: it is not a key that prints.
QByteArray keyFrame(QChar key);
