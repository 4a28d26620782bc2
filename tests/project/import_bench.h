#pragma once

#include "project/document_file.h"
#include "project/import_list.h"
#include "project/import_paste.h"
#include "support/blocks.h"
#include "support/test_workbench.h"

#include <gmock/gmock.h>

/// Takes the parts over, and shows what the user has to look at.
inline ImportResult importAndTell(const Import &import, ProgramDocument &program, UndoRing &undo,
                                  Prompts &prompts) {
    const ImportResult result = Procesaimportacion(import, program, undo, prompts);
    prompts.notice(result.notes);
    return result;
}

class Imports : public testing::Test {
protected:
    TestWorkbench bench;
    QString path = bench.folder.filePath(u"otro.Zvd"_s);
    ProgramDocument open;

    /// A program with a normal task, a routine, and a sequence with one state.
    ProgramDocument other() {
        ProgramDocument document;
        document.programa = exampleProgram();
        addBlock(document.programa, segment::routines, {.instruction = u"MVFFNNNN_"_s});
        addBlock(document.programa, segment::firstState(0), {.instruction = u"CEMMNNNN_"_s});
        Sistema61 &sistema = document.sistema;
        sistema.set({group::frequency, row::normalGroup}, u"100"_s);
        sistema.Interfaz(0, row::normalTasks, u"Pesar"_s);
        sistema.set(routineName(0), u"SUMAR"_s);
        sistema.set({group::sequences, row::fastGroup}, u"PUERTA"_s);
        sistema.Interface(0, 0, u"ABIERTA"_s);
        sistema.Interfaz(2, row::constants, u"LIMITE"_s);
        EXPECT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
        return document;
    }
    static int rowOf(const Import &import, const QString &text) {
        for (int row = 0; row < import.rows.size(); ++row)
            if (import.rows[row].text == text)
                return row;
        ADD_FAILURE() << "not listed: " << text.toStdString();
        return -1;
    }
    /// Clicks on the row until it has the mode.
    static void choose(Import &import, const QString &text, ImportMode mode) {
        const int row = rowOf(import, text);
        for (int click = 0; click < 3 && import.rows[row].mode != mode; ++click)
            Seleccionaimportacion(import, row);
        EXPECT_EQ(import.rows[row].mode, mode);
    }
    int rows(int segment) const { return open.programa.Mapa(Programa61::RowCount, segment); }
};
