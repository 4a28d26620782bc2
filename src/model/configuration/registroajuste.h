#pragma once

#include "model/configuration/cells.h"

#include <QString>

class Sistema61;

/// One production adjustment: where its value stands, and what it is for.
struct Registroajuste {
    enum class Type { Constant, Flash, Table };
    enum class View { Value, List, Table };

    int slot = 0;
    Type type = Type::Constant;
    View view = View::Value;
    Cell place; ///< of the value or the list; of a whole table, only its row counts
    QString description;

    /// Of "<KV:05031>Tiempo de riego".
    static Registroajuste parse(int slot, const QString &mark);

    /// As the user reads and types it; lists and tables as numbers with commas.
    QString value(const Sistema61 &sistema) const;
    /// The bytes that a flash vector has room for.
    int capacity(const Sistema61 &sistema) const;
    /// A flash vector keeps its length, and each number gives it one byte. False: it has no room
    /// for so many, and stays as it is.
    [[nodiscard]] bool setList(Sistema61 &sistema, const QString &numbers) const;
    /// Values that are left out stay, but a comma at the end ends the table there.
    void setTable(Sistema61 &sistema, const QString &numbers) const;
};
