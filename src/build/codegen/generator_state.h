#pragma once

#include "build/codegen/result_places.h"
#include "platform/text.h"

#include <QList>
#include <QSet>
#include <QStringList>

#include <array>

/// The texts that a routine's placeholders stand for: the block's class, its six operands, and the
/// keys of its routine.
using Argumentos = std::array<QString, 10>;

namespace argument {
inline constexpr int blockClass = 0; ///< begins "H" when the block has an enabler, "h" when it
                                     ///< could have one
inline constexpr int key = 7;        ///< "[MXFFNNNN_]"
inline constexpr int fullKey = 8;    ///< of an operation with many variants: all its operand kinds
inline constexpr int keptRegister = 9; ///< "H" while that register holds what the user wrote there
} // namespace argument

/// A structure that a later block closes or gives an alternative.
struct OpenStructure {
    enum class Condition { Tested, AlwaysTrue, AlwaysFalse };
    int row = 0; ///< the block that the label at the structure's end is named after
    Condition condition = Condition::Tested;
    bool isAlternative = false;
    QStringList skips = {};    ///< labels by which enablers on its line pass it over
    ResultPlaces results = {}; ///< behind the condition, or what the alternative follows on
};

struct OpenLoop {
    QString variable;
    int row = 0; ///< the block that opened it
};

/// Blocks between a condition "[[ QUITAR CODIGO ]]" and the end of its structure.
struct RemovableCode {
    bool removed = false; ///< false: the negated condition keeps them
    QString structure;    ///< what the operands of the structure's blocks have in common
    int row = 0;          ///< the block that opened it
};

/// What one block leaves for the next while a program is compiled.
struct GeneratorState {
    static constexpr int unknownIndex = 255;

    Argumentos Argumento;
    ResultPlaces Estadoresultado{u'B', u'A'}; ///< of the last results
    int Valorregistrox = unknownIndex;        ///< what the X register is known to hold
    void forgetIndex() { Valorregistrox = unknownIndex; }
    bool highIsUsers = false;    ///< a block has stored into H alone, and none has changed it since
    bool highIsArgument = false; ///< it came with the call, and is the user's until he takes it
    QString Operandopendiente;   ///< takes the place of the next block's first operand
    bool Modificadorpendiente = false; ///< its mark has come off, and does so in that block, too

    QList<OpenStructure> Etiquetaspendientes; ///< the innermost one last
    QList<OpenLoop> Listabucles;              ///< the innermost one last
    QStringList Etiquetasalto; ///< labels behind the line of blocks in work, still to be defined
    QList<RemovableCode> Bloqueretirar; ///< the innermost one last

    int Filasomitir = 0;        ///< rows that a selection has used up
    bool itemsGathered = false; ///< and the next one stands for them all
    QString Tablasseleccion;    ///< tables of the selections, placed behind the code
    QString sharedRoutines;     ///< that blocks call, placed behind the tables

    /// Sequences of the forms that states leave by a jump, and that have the selector to jump to.
    QSet<int> sequencesWithReturn;

    int Contadorbloques = 0;    ///< number of the scheduler's next block
    bool Bloqueemitido = false; ///< the template's last block directive wrote one
};
