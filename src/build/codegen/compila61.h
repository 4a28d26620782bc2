#pragma once

#include "build/codegen/routine_index.h"
#include "build/resources/build_context.h"
#include "build/templates/template_server.h"
#include "platform/busy.h"

struct CompileResult {
    QString text;      ///< "Compilacion Exitosa", or what went wrong behind "ERROR: "; empty
                       ///< before the first compile
    int failedRow = 0; ///< the block to show; 0 when it is no block's fault
    bool succeeded = false;
    int failedRoutine = 0; ///< the place in the user's assembler routines to show, from 1; 0: none
};

/// Turns the program into one assembler text.
class Compila61 {
public:
    Compila61(BuildContext &context, Busy &busy);

    /// Compiles when something has changed since the generated text was last taken. While another
    /// long command runs, that fails.
    const CompileResult &compile();
    const CompileResult &result() const { return m_result; }
    /// The generated text. From now on the program counts as compiled, if it could be.
    const QString &code();
    /// The same, only to be looked at; empty before the first compile.
    const QString &text() const { return Textoensamblador; }

    /// Tells that another program was opened.
    void Iniccompilador() { Primeracompilacion = true; }

    bool Monitor =
        false; ///< the next burn must use monitor mode: the chip's bootloader is not this one

private:
    CompileResult Compilaprograma();

    BuildContext &m_context;
    Busy &m_busy;
    TemplateServer m_template;
    RoutineIndex m_routines;
    QString Textoensamblador;
    CompileResult m_result;
    bool Primeracompilacion = false;
};
