#pragma once

#include "platform/table.h"

#include <QString>

class Folders;
class Programa61;
class Prompts;
class UndoRing;
struct Ubicacion61;

/// The rows that were cut or copied last. The program folder keeps them too, in "Clipper.txt", from
/// where another program can import them.
///
/// All commands work on the current segment and answer whether they did something. Those that
/// change the program put its state before into the undo ring, with the tree key that the user is
/// at.
class Clipboard {
public:
    Clipboard(const Folders &folders, Prompts &prompts) : m_folders(folders), m_prompts(prompts) {}

    int Longclip() const { return m_rows.rows(); } ///< number of rows, 0: empty

    /// Copies the selected rows, which stay selected.
    bool copy(const Programa61 &programa, const Ubicacion61 &ubicacion);
    bool cut(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo, const QString &treeKey);
    /// Inserts the rows before the selected ones, or before the cursor's block.
    bool paste(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo,
               const QString &treeKey);
    /// Reads the rows that were cut or copied last, by whichever program, and pastes them.
    bool importRows(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo,
                    const QString &treeKey);

private:
    QString path() const;
    void load();

    const Folders &m_folders;
    Prompts &m_prompts;
    TextTable m_rows;
};
