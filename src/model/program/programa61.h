#pragma once

#include "model/program/marks.h"
#include "model/program/segments.h"
#include "platform/table.h"

#include <QMap>
#include <QStringList>

/// The user's program: one row of texts for each placed block, cut into segments that follow each
/// other without a gap. Tables are addressed (column, row); reads outside answer an empty text or
/// 0, writes outside are ignored.
class Programa61 {
public:
    /// Columns of a block's row. Each of the three operand columns is the first of six.
    enum Column {
        PropertyClass,
        Instruction, ///< nine characters: the key of the block's routine
        Position,    ///< size (2 digits), device (3), level on its line (2)
        Glyphs,
        OperandType,
        OperandPlacement = 10,
        OperandValue = 16,
        BlockComment = 23,
        RowComment = 28 ///< a leading ";" takes the row out of the build
    };
    /// Columns of the segment map. Only RowCount decides where a segment lies.
    enum SegmentField { Carried, TopRow, RowCount, FirstRow, LastRow, Reserved };

    static constexpr int Campos = 29;
    static constexpr int operandCount = 6; ///< of a block
    static constexpr int Entradas = 4000;  ///< row 0 is scratch space of the code generator
    static constexpr int Cantidadtareas = segment::count;

    Programa61();

    QString Main(int column, int row) const { return m_main(column, row); }
    void Main(int column, int row, const QString &text) {
        if (Main(column, row) != text) // Rows are shared with the undo ring until they differ.
            m_main.set(column, row, text);
    }
    const TextTable &Arrmain() const { return m_main; }
    void Arrmain(const TextTable &table) { m_main.assign(table); }

    /// Open an empty row, or take a row out. The rows behind it move, the row counts do not.
    void insertRow(int row) { m_main.insertRow(row); }
    void removeRow(int row) { m_main.removeRow(row); }
    void clearRow(int row) { m_main.clearRow(row); }

    int Mapa(int field, int segment) const { return m_mapa(field, segment); }
    void Mapa(int field, int segment, int value);
    const NumberTable &Arrmapa() const { return m_mapa; }
    void Arrmapa(const NumberTable &table);

    /// Number of rows in use.
    int Cantidadmain() const { return Mapa(LastRow, Cantidadtareas - 1); }

    /// Empties rows and segments. Everything else stays.
    void Borra();

    int Tarea = 0;   ///< segment that the active task window shows
    QString Rutinas; ///< the user's assembler routines
    QString Devices; ///< the user's own device templates
    /// For each variable that blocks name, whose the bytes are that they use from there on. Noted
    /// when the list of the variables changes, and forgotten by a build, which tells what differs.
    QMap<QString, QStringList> ownersUsed;
    QMap<QString, QString> typedOver; ///< names of variables, with those that took their places
    Marks marks;

    bool operator==(const Programa61 &) const = default;

private:
    void layOutSegments();

    TextTable m_main{Campos, Entradas};
    NumberTable m_mapa{Reserved + 1, Cantidadtareas};
};
