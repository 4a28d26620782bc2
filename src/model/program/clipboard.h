#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"
#include "platform/table.h"

#include <QStringList>

#include <functional>
#include <optional>

class Folders;
class Prompts;
class UndoRing;
struct Ubicacion61;

/// The rows that were cut or copied last. The program folder keeps them too, in "Clipper.txt", from
/// where another program can import them, and beside it the program that they worked in.
///
/// All commands work on the current segment and answer whether they did something. Those that
/// change the program put its state before into the undo ring, with the tree key that the user is
/// at.
class Clipboard {
public:
    Clipboard(const Folders &folders, Prompts &prompts) : m_folders(folders), m_prompts(prompts) {}

    int Longclip() const { return m_rows.rows(); } ///< number of rows, 0: empty
    /// The configuration that the blocks worked with. Nothing: whoever copied them has not kept it.
    std::optional<Sistema61> origin;
    Programa61 originProgram;     ///< all blocks and devices that they worked with
    bool isOfOpenProgram = false; ///< whatever it has been saved as since
    QString leftProgram;          ///< whose blocks they were when it was closed: its path
    /// Its blocks take the names that the open program has given since they were copied, or since
    /// the last time.
    void followNewNames(const UndoRing &undo);
    /// From now on its blocks are as if another program had them.
    void disown();

    /// Copies the selected rows, which stay selected.
    bool copy(const Programa61 &programa, const Ubicacion61 &ubicacion);
    bool cut(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo, const QString &treeKey);
    /// Inserts the rows before the selected ones, or before the cursor's block.
    bool paste(Programa61 &programa, Ubicacion61 &ubicacion, UndoRing &undo,
               const QString &treeKey);
    /// Takes the rows that were cut or copied last, by whichever program.
    void load();
    QStringList operands() const;
    /// They may come from another program, where an operand is written in another way.
    using OperandChange =
        std::function<QString(const QString &instruction, const QString &operand)>;
    void changeOperands(const OperandChange &change);

private:
    QString path() const;
    QString originPath() const;
    void loadOrigin(const QString &file);

    const Folders &m_folders;
    Prompts &m_prompts;
    TextTable m_rows;
    TextTable m_stored; ///< the rows as they are in the file
    qsizetype m_knownNames = 0;
};
