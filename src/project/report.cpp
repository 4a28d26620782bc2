#include "project/report.h"

#include "files/table_text.h"
#include "files/text_file.h"

bool Guardareporte(const QString &path, const Sistema61 &sistema, Prompts &prompts) {
    const CellRange all{0, Sistema61::Items - 1, 0, Sistema61::Entradas - 1};
    return Guardacadena(path, Arraytostring(sistema.Arrinterfaz(), all) + u"\r\n"_s, prompts);
}
