#pragma once

#include "build/codegen/compila61.h"
#include "support/printers.h"
#include "support/test_workbench.h"

/// A block of a test program. An operand is its kind, its role, a blank and its text: "FE CONT".
struct TestBlock {
    QString instruction;
    QStringList operands;
    int level = 8;
    QString blockClass = u"hED__"_s;
    QString comment = {};
};

/// Small libraries and a program to compile with them. Texts have "\n" for their line ends.
struct TestProgram {
    TestWorkbench bench;
    Sistema61 &sistema = bench.workbench.open.sistema;
    Programa61 &programa = bench.workbench.open.programa;
    Compila61 compiler{bench.workbench.build, bench.workbench.busy};

    TestProgram() {
        programa.marks.Compilable = true;
        sistema.Interfaz(group::frequency, row::fastGroup, u"1000"_s);
        sistema.set(cell::oscillator, u"9830400"_s);
        sistema.Interfaz(0, row::ramVariables, u"1: CONT"_s);
        sistema.Interfaz(1, row::ramVariables, u"2: TOTAL"_s);
        sistema.Interfaz(0, row::flags, u"CONT"_s);
        sistema.Interfaz(4, row::flags, u"ABIERTA"_s); // bit 3
    }

    /// Lines of an operating system; "SEP" separates its blocks.
    void useTemplate(const QString &lines) {
        bench.useChip(withSeparators(u"[SISTEMA OPERATIVO]\n"_s + lines + u"' end\n"_s));
    }
    /// Entries; "SEP" ends each.
    void useRoutines(const QString &entries) {
        bench.useRoutines(withSeparators(u"[COMPILADORES PRESENTES]\n"_s + entries + u"' end\n"_s));
    }

    /// Appends blocks to a segment; later calls name later segments.
    void add(int segment, const QList<TestBlock> &blocks) {
        for (const TestBlock &block : blocks) {
            const int row = programa.Cantidadmain() + 1;
            programa.Mapa(Programa61::RowCount, segment,
                          programa.Mapa(Programa61::RowCount, segment) + 1);
            programa.Main(Programa61::PropertyClass, row, block.blockClass);
            programa.Main(Programa61::Instruction, row, block.instruction);
            programa.Main(Programa61::Position, row,
                          u"11001%1"_s.arg(block.level, 2, 10, QChar(u'0')));
            programa.Main(Programa61::RowComment, row, block.comment);
            for (int i = 0; i < block.operands.size(); ++i) {
                programa.Main(Programa61::OperandType + i, row,
                              QString::number(i) + block.operands[i].first(2));
                programa.Main(Programa61::OperandValue + i, row, block.operands[i].sliced(3));
            }
        }
    }

    QString code() { return QString(compiler.code()).replace(u"\r\n"_s, u"\n"_s); }

private:
    static QString withSeparators(QString text) {
        return text.replace(u"SEP\n"_s, u'\'' + QString(42, u'*') + u'\n');
    }
};
