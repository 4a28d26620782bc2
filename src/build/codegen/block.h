#pragma once

#include <QChar>
#include <QString>

#include <optional>

/// The block that is being turned into code.
struct Block {
    int row = 0;    ///< where its texts stand in the program
    int number = 0; ///< names its labels; not its row when it was gathered from several blocks
    int segment = 0;
    int level = 0, nextLevel = 0;   ///< place on its line, and that of the block behind it
    QChar bitOutput, dataOutput;    ///< where its routine leaves its results
    std::optional<QString> message; ///< why it cannot be compiled
};
