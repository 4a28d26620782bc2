#pragma once

#include "build/codegen/program_flow.h"
#include "build/codegen/registers_set_up.h"
#include "build/resources/build_context.h"

#include <QHash>
#include <QStringList>

#include <algorithm>

/// What the finders look at, read once for all of them: the blocks, sheet by sheet, and who runs
/// them.
struct ProgramSurvey {
    struct Block {
        int row;
        QString operation; ///< as operationOf tells it
        QStringList operands;
    };
    struct Sheet {
        int segment;
        Runners runners; ///< 0: nobody runs it
        int sequence;    ///< whose state it is; -1: it is none
        QString state;   ///< its name
        QList<Block> blocks;
    };

    ProgramSurvey(const BuildContext &context); ///< a finder can also be asked by itself

    /// What the assembler knows an operand by.
    QString real(const QString &operand) const;
    /// The pin that it reads, "2D", in any scan group, by its level or an edge; empty: none.
    QString inputPin(const QString &operand) const;
    /// The high byte of a channel's register, by which blocks of words set its pulse.
    bool isPulseWidth(const QString &operand) const;
    /// The converter gives it its value.
    bool isMeasured(const QString &variable) const;
    /// The user's own assembly speaks of it.
    bool isInAssembly(const QString &label) const;
    /// The block gives the operand of that name its value.
    bool writes(const Block &block, const QString &name) const;
    /// It finds something there that it does not only write.
    bool reads(const Block &block, const QString &name) const;
    /// It counts events in that operand. Without an order, a block that adds may correct a measure.
    bool counts(const Block &block, int operand) const;
    /// Another block than this one gives it a value.
    bool writesElsewhere(const Block &block, const QString &name) const;
    /// The program has such a block.
    template<typename Predicate>
    bool hasBlock(const Predicate &isMeant) const {
        return std::ranges::any_of(
            sheets, [&](const Sheet &sheet) { return std::ranges::any_of(sheet.blocks, isMeant); });
    }

    const Sistema61 &sistema;
    const Programa61 &programa;
    const Prepared &prepared;
    const ProgramFlow flow;
    const QList<SegmentCall> calls;
    const RegistersSetUp registers;
    const QString chipStarts;            ///< 1 in the first turn, as blocks name it: "[ARRANQUE]"
    QList<Sheet> sheets;                 ///< that have blocks
    QHash<QString, int> sequencesByFlag; ///< that its states begin and end with, "[INICIO_BOMBA]"
};
