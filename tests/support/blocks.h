#pragma once

#include "model/program/rows.h"

#include <QStringList>

/// A block as a test writes it down: all that the program keeps of its device, and its values.
struct PlacedBlock {
    QString instruction = {};
    QString position = {}; ///< size, device and level: "8309608"
    QString glyphs = {};
    QStringList types = {}, placements = {}, values = {};
    QString comment = {};
};

/// Puts a block behind the last one of a segment. Answers its row.
inline int addBlock(Programa61 &programa, int segment, const PlacedBlock &block) {
    const int row = programa.Mapa(Programa61::LastRow, segment) + 1;
    programa.insertRow(row);
    addRows(programa, segment, 1);
    programa.Main(Programa61::Instruction, row, block.instruction);
    programa.Main(Programa61::Position, row, block.position);
    programa.Main(Programa61::Glyphs, row, block.glyphs);
    for (int i = 0; i < block.types.size(); ++i)
        programa.Main(Programa61::OperandType + i, row, block.types[i]);
    for (int i = 0; i < block.placements.size(); ++i)
        programa.Main(Programa61::OperandPlacement + i, row, block.placements[i]);
    for (int i = 0; i < block.values.size(); ++i)
        programa.Main(Programa61::OperandValue + i, row, block.values[i]);
    programa.Main(Programa61::RowComment, row, block.comment);
    return row;
}

/// Rows 2 to 6 are a task: a condition around a comparison, which a second block goes on from, and
/// an addition with its enabler on.
inline Programa61 exampleProgram() {
    Programa61 programa;
    programa.Tarea = segment::normalTasks;
    addBlock(programa, segment::initialization,
             {.instruction = u"MEAXNNNN_"_s, .position = u"4316108"_s});
    addBlock(programa, segment::normalTasks,
             {u"JPBANNNN_"_s,
              u"4303308"_s,
              u"c800IB21"_s,
              {u"0BE"_s, u"1AS"_s},
              {u"02"_s, u"A2"_s},
              {u"ARRANQUE_N"_s, u"IF  000"_s},
              {}});
    addBlock(programa, segment::normalTasks,
             {u"GTFFBNNN_"_s,
              u"8309608"_s,
              u"E400MF23"_s,
              {u"0FE"_s, u"1FE"_s, u"2BS"_s},
              {u"02"_s, u"06"_s, u"A2"_s},
              {u"PESO"_s, u"LIMITE"_s, u"[[ BIT ]]"_s},
              u"BALANZA"_s});
    addBlock(programa, segment::normalTasks,
             {u"ANBBBNNN_"_s,
              u"8304810"_s,
              u"E100&F23"_s,
              {u"0BE"_s, u"1BE"_s, u"2BS"_s},
              {u"02"_s, u"06"_s, u"A2"_s},
              {u"[[ BIT ]]"_s, u"PERMISO"_s, u"ALARMA"_s},
              u"BALANZA"_s});
    addBlock(programa, segment::normalTasks,
             {u"ADBFKFNN_"_s,
              u"C411308"_s,
              u"H002EA04+427"_s,
              {u"0BH"_s, u"1FE"_s, u"2KE"_s, u"3FS"_s},
              {u"02"_s, u"06"_s, u"0A"_s, u"A6"_s},
              {u"TURNO"_s, u"CUENTA"_s, u"1"_s, u"CUENTA"_s},
              {}});
    addBlock(programa, segment::normalTasks,
             {u"LPAANNNN_"_s,
              u"4303708"_s,
              u"c800LB21"_s,
              {u"0AI"_s, u"1AQ"_s},
              {u"02"_s, u"A2"_s},
              {u""_s, u"EI  000"_s},
              {}});
    return programa;
}
