#include "build/assembler/assembler_run.h"
#include "build/assembler/listing.h"
#include "build/codegen/unwritten_blocks.h"
#include "build/resources/scan_tasks.h"
#include "files/text_file.h"
#include "model/program/rows.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "workbench/build_failure.h"
#include "workbench/build_remarks.h"
#include "workbench/commands.h"
#include "workbench/grid_editing.h"
#include "workbench/load_libraries.h"
#include "workbench/workbench.h"

#include <QFile>
#include <QFileInfo>
#include <QLockFile>

#include <utility>

namespace {

using Culprit = BuildFailure::Place;

constexpr int otherBuildMs = 1000; ///< how long a build waits for that of another run
constexpr int longestBuildMs = 10 * 60 * 1000;

/// What the last build has marked may be mended by now, on another sheet or page.
void forgetMark(Workbench &workbench) {
    if (std::exchange(workbench.cursor.Indicador, CursorMark::Normal) != CursorMark::Normal)
        emit workbench.servicios.sheetChanged();
}

/// Builds write their files under the program's name, so it must have one.
bool hasBuildName(const Workbench &workbench) {
    return workbench.servicios.path.endsWith(u".Zvd"_s, Qt::CaseInsensitive);
}

std::optional<BuildFailure> checkProgram(const Workbench &workbench) {
    if (isUndrawn(workbench.open.programa))
        return BuildFailure{Culprit::Program, 0, u"El programa no tiene dispositivos"_s};
    if (!hasBuildName(workbench))
        return BuildFailure{Culprit::Program, 0, u"Cambie el nombre de la aplicación"_s};
    if (!workbench.libraries.hasChip())
        return BuildFailure{Culprit::Setting, 0, u"ERROR AL ABRIR EL SISTEMA"_s};
    return {};
}

/// Compiles when something has changed, and writes the text under the program's name.
std::optional<BuildFailure> compile(Workbench &workbench) {
    const CompileResult &result = workbench.compila.compile();
    if (!result.succeeded) {
        if (result.failedRow > 0)
            emit workbench.servicios.showRow(result.failedRow, CursorMark::CompileError);
        else if (result.failedRoutine > 0)
            return BuildFailure{Culprit::Routine, result.failedRoutine, result.text};
        return BuildFailure{Culprit::Setting, 0, result.text};
    }
    if (!Guardacadena(generatedAssembly(workbench), workbench.compila.code(), workbench.prompts))
        return BuildFailure{Culprit::Setting, 0, u"Error al Intentar Guardar el Archivo"_s};
    workbench.texts = {
        workbench.servicios.path, QFileInfo(generatedAssembly(workbench)).lastModified(), {}};
    return {};
}

void show(Workbench &workbench, const BuildFailure &failure) {
    if (failure.place == Culprit::Block)
        emit workbench.servicios.showRow(failure.where, CursorMark::AssemblerError);
    if (failure.place == Culprit::Routine)
        emit workbench.servicios.showRoutine(failure.where);
    workbench.servicios.Mensaje(failure.message);
}

std::optional<BuildFailure> assemble(Workbench &workbench, const QString &code) {
    Marks &marks = workbench.open.programa.marks;
    const Busy::Scope busy = workbench.busy.begin();
    if (!busy)
        return BuildFailure{Culprit::Program, 0, Busy::refusal};
    writeAssemblerSettings(workbench.folders);
    const AssemblyResult result =
        runAssembler(workbench.assembler, code, workbench.folders, workbench.busy);
    if (workbench.servicios.assemblyMode)
        workbench.texts.program.clear();
    workbench.texts.listing = QFileInfo(workbench.folders.path(u"X.Lst"_s)).lastModified();
    if (!result.failure.isEmpty())
        return BuildFailure{Culprit::Program, 0, result.failure};
    if (!result.errors.isEmpty()) {
        if (workbench.servicios.assemblyMode)
            return failureInText(result.errors.first(), code);
        marks.Compilable = true;
        return failureAt(causeOf(result.errors), code, workbench.open.programa,
                         workbench.prepared.aliases);
    }

    Sistema61 &sistema = workbench.open.sistema;
    const Listing listing =
        readListing(Recuperacadena(workbench.folders.path(u"X.Lst"_s)).value_or(QString()));
    if (!workbench.servicios.assemblyMode && !hasResetVector(listing)) {
        QFile::remove(imageFile(workbench.folders));
        return BuildFailure{Culprit::Setting, 0, incompleteLibrary.toString()};
    }
    workbench.prepared.Estados = Estados(sistema, listing);
    const MemoryUse memory = reportMemory(sistema, listing);
    if (!memory.fits) {
        QFile::remove(imageFile(workbench.folders));
        return BuildFailure{Culprit::Setting, 0,
                            u"EL PROGRAMA NO CABE EN LA MEMORIA   "_s + memory.text()};
    }
    marks.Ensamblable = false;
    workbench.image = {QFileInfo(imageFile(workbench.folders)).lastModified(), memory.text()};
    if (!workbench.servicios.assemblyMode)
        tellShortStack(workbench, listing);
    return {};
}

std::optional<BuildFailure> build(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    if (workbench.busy.held()) // the image that a burn is reading must stay
        return BuildFailure{Culprit::Program, 0, Busy::refusal};
    closeUpSheets(workbench);
    forgetMark(workbench);
    Marks &marks = workbench.open.programa.marks;
    const bool assemblyMode = workbench.servicios.assemblyMode;
    if (!assemblyMode)
        if (const auto failure = checkProgram(workbench))
            return failure;
    // The assembler's files have one name, whichever run of the program builds in this folder.
    QLockFile folder(workbench.folders.path(u"X.lock"_s));
    // That of a run which has ended is taken at once, but nobody can ask another computer.
    folder.setStaleLockTime(longestBuildMs);
    if (!folder.tryLock(otherBuildMs) && folder.error() == QLockFile::LockFailedError)
        return BuildFailure{Culprit::Program, 0,
                            u"Otra ventana del programa está generando su imagen"_s};
    const bool hasTexts = workbench.texts.program == workbench.servicios.path;
    std::optional<Sistema61> before; // this build compiles
    // What it changes, only one that succeeds can tell.
    const auto refused = [&](const BuildFailure &failure) {
        if (before) {
            keepFrequencies(workbench.open.sistema, *before);
            marks.Compilable = true;
        }
        return failure;
    };
    if (!assemblyMode && (marks.Compilable || !hasTexts)) {
        // The image of another program must not be taken for this one's.
        Purgar(workbench.folders, u"asm;err;lst;map;s19;Sx;lsg;s18;"_s);
        before = workbench.open.sistema;
        if (const auto failure = compile(workbench))
            return refused(*failure);
        marks.Ensamblable = true;
    }
    if (marks.Ensamblable || !canExportImage(workbench))
        if (const auto failure = assemble(workbench, assemblyMode ? workbench.servicios.assemblyText
                                                                  : workbench.compila.code()))
            return refused(*failure);
    folder.unlock(); // while the user reads
    if (before)
        tellBuildRemarks(workbench, *before);
    workbench.servicios.Mensaje(workbench.image.memory
                                + (assemblyMode ? QString() : countOfRemarks(workbench)));
    return {};
}

} // namespace

QString generatedAssembly(const Workbench &workbench) {
    return joined(workbench.folders.program(), baseNameOf(workbench.servicios.path) + u".ASM"_s);
}

bool nameForBuild(Workbench &workbench) {
    Servicios61 &servicios = workbench.servicios;
    if (servicios.assemblyMode || hasBuildName(workbench) || isUndrawn(workbench.open.programa))
        return true;
    servicios.Mensaje(u"Cambie el nombre de la aplicación"_s);
    return Guardarprograma(workbench, Save::As);
}

bool Compilar(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    closeUpSheets(workbench);
    forgetMark(workbench);
    if (!nameForBuild(workbench))
        return false;
    const Sistema61 before = workbench.open.sistema;
    std::optional<BuildFailure> failure = checkProgram(workbench);
    if (!failure)
        failure = compile(workbench);
    if (failure) {
        keepFrequencies(workbench.open.sistema, before);
        show(workbench, *failure);
        return false;
    }
    tellBuildRemarks(workbench, before);
    workbench.servicios.Mensaje(workbench.compila.result().text);
    return true;
}

std::optional<BuildFailure> Generarcodhex(Workbench &workbench) {
    const std::optional<BuildFailure> failure = build(workbench);
    if (failure)
        show(workbench, *failure);
    return failure;
}

void Validaprogramacion(Sistema61 &sistema) {
    constexpr int slowestForProgramming = 2'000'000;
    if (number(sistema[cell::oscillator]) < slowestForProgramming)
        sistema.set(cell::onlineProgramming, u"0 Sin programación en Línea"_s);
}
