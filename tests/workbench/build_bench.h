#pragma once

#include "libraries/services/service_program.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"
#include "workbench/failure_text.h"

#include <gmock/gmock.h>

/// A new program with the libraries that the program is delivered with.
class Build : public testing::Test {
protected:
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    Servicios61 &servicios = workbench.servicios;
    Programa61 &programa = workbench.open.programa;
    QList<int> shownRows, shownRoutines;
    static constexpr int copyBit = 55, copyByte = 82;

    void SetUp() override {
        const QString data = QStringLiteral(ZVD_LIBRARIES) + u"/.."_s;
        ASSERT_EQ(fillProgramFolder(bench.folder.path(), data), QString());
        workbench.assembler = QStringLiteral(ZVD_AHC08);
        bench.prompts.cancel();
        Nuevaaplicacion(workbench, u"U"_s);
        QObject::connect(&servicios, &Servicios61::showRow, &servicios,
                         [this](int row) { shownRows.append(row); });
        QObject::connect(&servicios, &Servicios61::showRoutine, &servicios,
                         [this](qsizetype position) { shownRoutines.append(int(position)); });
        workbench.open.sistema.Interfaz(0, row::ramVariables, u"1: PESO"_s);
        copy(u"PESO"_s);
    }
    /// Appends a block that sets the variable, to a task that runs at every turn.
    void copy(const QString &variable) {
        constexpr int setByte = 80;
        programa.Tarea = segment::fastTask(0);
        const int row = Pega(programa, workbench.open.sistema, workbench.componentes, setByte,
                             programa.Mapa(Programa61::LastRow, programa.Tarea) + 1, level::first)
                            .row;
        programa.Main(Programa61::OperandValue, row, u"7"_s);
        programa.Main(Programa61::OperandValue + 1, row, variable);
        Actualizable(programa.marks, u"MEC");
    }
    /// Puts one that counts with the first clock in this row.
    void delay(int row) {
        constexpr int device = 68, clock = 2, count = 3, result = 4;
        workbench.open.sistema.Interfaz(1, row::ramVariables, u"1: CUENTA"_s);
        Pega(programa, workbench.open.sistema, workbench.componentes, device, row, level::first);
        programa.Main(Programa61::OperandValue, row, u"[1 SEG.]"_s);
        programa.Main(Programa61::OperandValue + clock, row, u"1,CLOCK_"_s);
        programa.Main(Programa61::OperandValue + count, row, u"CUENTA"_s);
        programa.Main(Programa61::OperandValue + result, row, u"[BITTMPA]"_s);
    }
    /// Puts a device behind the last one of a segment, with these operands. Answers its row.
    int place(int device, int segment, const QStringList &operands) {
        programa.Tarea = segment;
        const int row = Pega(programa, workbench.open.sistema, workbench.componentes, device,
                             programa.Mapa(Programa61::LastRow, segment) + 1, level::first)
                            .row;
        for (int i = 0; i < operands.size(); ++i)
            programa.Main(Programa61::OperandValue + i, row, operands[i]);
        Actualizable(programa.marks, u"MEC");
        return row;
    }
    void callRoutine(const QString &name) {
        constexpr int call = 36;
        const int row = programa.Cantidadmain() + 1;
        Pega(programa, workbench.open.sistema, workbench.componentes, call, row, level::first);
        programa.Main(Programa61::OperandValue, row, u"[VERDADERO]"_s);
        programa.Main(Programa61::OperandValue + 1, row, name);
    }
    void saveAs(const QString &name) {
        bench.prompts.reply(bench.folder.filePath(name));
        ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    }
    bool hasImage() const { return canExportImage(workbench); }
    std::string build() {
        const std::optional<BuildFailure> failure = Generarcodhex(workbench);
        return failure ? failureText(*failure).toStdString() : "";
    }
};
