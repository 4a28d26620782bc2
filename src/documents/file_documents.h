#pragma once

#include "documents/document.h"

// The documents that are files.

/// What the last build has left. They follow the next one, and are never written.
std::unique_ptr<Document> generatedAssemblyFile(Workbench &workbench);
std::unique_ptr<Document> listingFile(Workbench &workbench); ///< of an aborted run, its errors

/// Loading it asks for the file, storing it whether to write it.
std::unique_ptr<Document> libraryFile(Workbench &workbench);
