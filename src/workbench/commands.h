#pragma once

#include <QString>

struct Workbench;

// The commands of the menus.

enum class Save { Here, As, Copy };
bool Guardarprograma(Workbench &, Save); ///< false: nothing was written
bool Abrirprograma(Workbench &,
                   const QString &path = {}); ///< empty: ask. false: the open program stays
void Nuevaaplicacion(Workbench &, const QString &key);
QString Generarcodhex(Workbench &); ///< empty, or a text that begins "ERROR"
