#pragma once

#include "workbench/build_failure.h"

#include <QByteArray>
#include <QString>

#include <optional>

class Sistema61;
struct Workbench;

// The commands of the menus. They ask what they need and say what went wrong; what they answer
// tells the caller whether to go on.

/// Whether there is something to save.
bool hasChanges(const Workbench &workbench);
/// Asks whether to save first, when there is something to lose. False: the program must stay.
bool mayReplaceProgram(Workbench &workbench);

enum class Save { Here, As };
/// Writes the program, or in assembly mode the text. False: nothing was written.
bool Guardarprograma(Workbench &workbench, Save how);

/// Opens a program, or in assembly mode a text. An empty path: ask. False: what was open stays;
/// only a program that is no longer there makes way for a new one.
bool Abrirprograma(Workbench &workbench, const QString &path = {});
/// Starts from a program of the user's, which stays as it is, or in assembly mode from a text.
bool Nuevoprototipo(Workbench &workbench);
/// Starts from a template, which becomes a program without a name.
bool Nuevaplantilla(Workbench &workbench);

/// A new program for a chip that the user chooses, or in assembly mode an empty text; when he
/// chooses none, what is open stays, and the answer is false. The project tree goes to `key`.
bool Nuevaaplicacion(Workbench &workbench, const QString &key);
/// "Nuevo Esquema": the blocks go, the configuration stays.
void Borrarprograma(Workbench &workbench);

/// Gives the program another chip.
bool Cambiarchip(Workbench &workbench);

enum class Change { Version, Revision };
/// Archives the program under its version tag and goes on with the next one.
bool Cambiarversiones(Workbench &workbench, Change change);

/// "Paquete En Assembler": switches between the blocks and an assembler text of the user's.
bool Edicionasm(Workbench &workbench);

/// Writes a copy of the program, or of the text, that others can start from. `author`: the company.
bool Crearplantilla(Workbench &workbench, const QString &author);
bool Generareporte(Workbench &workbench);
/// "Exportar ASM": the text that the document editor shows.
bool Guardarasm(Workbench &workbench, const QString &shownText);
/// "Exportar S19": the image of the last build.
bool Guardars19(Workbench &workbench);
/// Whether there is something for the two to write.
bool canExportAssembly(const Workbench &workbench);
bool canExportImage(const Workbench &workbench);
/// Whether the last image is that of the program as it is now. Whether its file is still there
/// shows when it is exported.
bool isImageCurrent(const Workbench &workbench);

/// A build writes its files under the program's name: one that has none is saved first, unless
/// it has nothing to build. False: the user did not save it.
bool nameForBuild(Workbench &workbench);

/// "Generar ASM": compiles the blocks and writes the assembler text under the program's name.
/// False: there is none.
bool Compilar(Workbench &workbench);

/// The image of the last build. Nothing: it is gone, or another run has built in the same folder.
std::optional<QByteArray> builtImage(const Workbench &workbench);

/// "Generar HEX": the image of the program, or in assembly mode of the text. Answers what kept it
/// from being made, which the user has been shown; nothing: the image is there.
std::optional<BuildFailure> Generarcodhex(Workbench &workbench);

/// The text that the last build made of the blocks.
QString generatedAssembly(const Workbench &workbench);

/// A slow oscillator cannot serve the programmer while the program runs.
void Validaprogramacion(Sistema61 &sistema);
