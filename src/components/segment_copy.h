#pragma once

#include "components/record_writer.h"

struct ProgramDocument;

/// Copies the rows of a program into a component: each operand becomes a reference to its record.
class SegmentCopier {
public:
    SegmentCopier(Archivocomponente &component, RecordWriter &writer,
                  const ProgramDocument &source);

    ComponentBlock Copiasegmento(int segment);

    /// A routine, a module or a sequence is in the component with its blocks.
    bool hasPart(int part) const;
    /// It is there as this program has it. Its blocks are copied for that: ask a draft.
    bool hasSamePart(int part);
    /// And so is each that a segment calls.
    bool Verificainvocados(int segment) const;

    /// The record for an operand. Nothing: it means the same in every program, or nothing in this.
    std::optional<int> recordOf(const QString &operand);

    /// One of the user's own devices, "[[NAME]]", with its template.
    int Agregadispositivo(const QString &title);

    /// The converter may keep the low byte of its result in the one behind it.
    void addSecondByte(const QString &variable);

private:
    std::optional<int> recordOfPart(int segment) const;
    bool hasSameBlocks(int segment);
    QString rewritten(int row, int operand);
    std::optional<int> partOfSequence(const QString &operand);
    std::optional<int> declaredName(const QString &operand);
    void addPinsOf(const QString &portByte);

    Archivocomponente &m_component;
    RecordWriter &m_writer;
    const ProgramDocument &m_source;
    const QStringList m_Simbolossistema;
};

/// The rows of a segment, but for the block that every new program begins with.
QList<int> copiedRows(const ProgramDocument &source, int segment);
