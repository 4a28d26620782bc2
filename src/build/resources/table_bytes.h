#pragma once

#include "build/resources/alias_table.h"
#include "model/configuration/sistema61.h"

struct TableBytes {
    int count = 0;        ///< of the table's values
    QString text;         ///< "\0A\1F\\TOPE\\"
    QString problem = {}; ///< what is wrong with the table: "TIENE UN VALOR ..."
};

/// The values of a user's table, up to the first empty one, as bytes or as words of two bytes.
/// `tableRow` is its row in the configuration.
TableBytes tableBytes(const Sistema61 &sistema, const AliasTable &aliases, int tableRow,
                      bool words);

/// Writes what the chip template places of the user's tables and of those of the serial port.
/// Answers what is wrong with them.
[[nodiscard]] QString writeTableBytes(Sistema61 &sistema, const AliasTable &aliases);

/// Gives every flash buffer a length, and marks where its data begin: "16:", ":\01".
void completeFlashBuffers(Sistema61 &sistema);
