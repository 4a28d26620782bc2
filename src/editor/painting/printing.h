#pragma once

class QPagedPaintDevice;
class QString;
struct ProgramDocument;

/// Prints the sheet of a segment from its first line to its last, on as many pages as that takes.
/// False: the printer does not take it.
bool printSheet(QPagedPaintDevice &paper, const ProgramDocument &document, int segment,
                const QString &title);
