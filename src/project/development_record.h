#pragma once

#include <QList>
#include <QString>

class Sistema61;

// The development record: use cases, functional model and tests. Each is a step with columns of its
// own, and all share their lines, which are rows of `Ambiente`.

struct RecordStep {
    struct Column {
        QString caption;
        int width = 0; ///< twips
    };
    enum class NewLine { Empty, Separator, Refused };

    static constexpr int lines = 99; ///< counted from 1

    QString key; ///< in the project tree
    int firstCell = 0;
    NewLine newLine = NewLine::Empty; ///< where none can be inserted, none can be deleted
    QList<Column> columns;
};

/// Null: the key is that of no step with columns.
const RecordStep *recordStep(const QString &key);

/// The function that a use case names is that of its line in the other steps.
void copyFunctions(Sistema61 &sistema);

/// Writes what the user has typed in a column of a step. A function goes to the use case.
void setRecordText(Sistema61 &sistema, const RecordStep &step, int column, int line,
                   const QString &text);

// The lines below move in all steps. False: not in this step, or not so near the end.
bool Insertalinea(Sistema61 &sistema, const RecordStep &step, int line);
bool Borralinea(Sistema61 &sistema, const RecordStep &step, int line);
