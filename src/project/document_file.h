#pragma once

#include "build/resources/build_context.h"
#include "project/document_text.h"
#include "project/program_document.h"

/// Writes the program as one file, formatted documentation and all. A failure is shown to the user
/// and leaves the old file whole.
bool Guardaprincipal(const QString &path, ProgramDocument &document, const BuildContext &context);

/// Fills a program from the sections of a stored one, as they stand there. False: they are not
/// those of a program, or not whole.
bool readSections(const document::Sections &sections, ProgramDocument &program);

/// The documentation of a stored program: formatted behind the body, or in older ones a plain
/// section of it.
RichText documentationOf(const StoredProgram &stored, const document::Sections &sections);

/// Reads a program and brings it up to this version. Nothing when the file is no program or not a
/// whole one, which is shown to the user.
std::optional<ProgramDocument> Recuperaprincipal(const QString &path, QSettings &settings,
                                                 Prompts &prompts);
