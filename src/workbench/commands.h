#pragma once

#include <QString>

struct Workbench;

// The commands of the menus.

enum class Save { Here, As, Copy };
/// False: nothing was written.
bool Guardarprograma(Workbench &, Save);
/// An empty path: ask. False: the open program stays.
bool Abrirprograma(Workbench &, const QString &path = {});
void Nuevaaplicacion(Workbench &, const QString &key);
/// Empty, or a text that begins "ERROR".
QString Generarcodhex(Workbench &);
