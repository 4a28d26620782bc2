#pragma once

#include "shell/desk.h"

// The commands that show a window of their own, or take the user on to the next step.

/// "Nuevo Programa": asks what to start from.
void newProject(Desk &desk);
/// "Generar ASM", and the text for whoever wants to see it.
void compile(Desk &desk);
/// "Importar Segmentos ..."
void importSegments(Desk &desk);
/// Writes the generated text that is the active window.
void exportAssembly(Desk &desk);
bool showsGeneratedText(const Desk &desk);
void undoChange(Desk &desk);
void showAbout(Desk &desk);
