#pragma once

#include <QString>

struct Workbench;

// What one run of the program hands to the next: through the user's settings, and in his folders.

/// Name of the user's company. The first start asks for it, and so does every later one until it
/// has an answer.
QString companyName(const Workbench &workbench);
void askCompanyName(Workbench &workbench);

/// Takes over what the last run left, and opens the document that the command line names; else the
/// one the user worked on last; else a new program. `documents`: the folder in which the user keeps
/// his documents; empty: the program folder.
void openSession(Workbench &workbench, const QString &documents, const QString &document);

/// What is opened or saved is what the next start opens, also when this run ends in a power cut.
void rememberDocument(Workbench &workbench);

/// Leaves everything as the next start wants to find it.
void closeSession(Workbench &workbench, const QString &documents);
