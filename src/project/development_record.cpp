#include "project/development_record.h"

#include "model/configuration/sistema61.h"
#include "platform/text.h"

namespace {

constexpr int cellsOfRecordLine = 16;
constexpr int functionOfUseCase = 2, firstOfModel = 3, firstOfTests = 11;

const RecordStep recordSteps[]{
    {u"M1"_s,
     0,
     RecordStep::NewLine::Empty,
     {{u"ACTOR"_s, 2500}, {u"CASO DE USO"_s, 5000}, {u"FUNCION"_s, 5000}}},
    {u"M2"_s,
     firstOfModel,
     RecordStep::NewLine::Refused,
     {{u"FUNCION"_s, 4000},
      {u"HARDWARE"_s, 2000},
      {u"CONEXION"_s, 2000},
      {u"BIOS"_s, 2000},
      {u"RTOS"_s, 2000},
      {u"APLICACION"_s, 2000},
      {u"INTERFAZ"_s, 3000},
      {u"VARIABLES"_s, 3000}}},
    {u"M3"_s,
     firstOfTests,
     RecordStep::NewLine::Separator,
     {{u"GRUPO"_s, 3000},
      {u"PRUEBA A REALIZAR"_s, 4000},
      {u"RESPUESTA ESPERADA"_s, 2500},
      {u"APROBADO"_s, 1000},
      {u"OBSERVACIONES"_s, 4000}}},
};

bool linesMove(const RecordStep &step, int line) {
    return step.newLine != RecordStep::NewLine::Refused && line < RecordStep::lines - 1;
}

void moveRecordLine(Sistema61 &sistema, int from, int to) {
    for (int cell = 0; cell < cellsOfRecordLine; ++cell) {
        sistema.Ambiente(cell, to, sistema.Ambiente(cell, from));
        sistema.Ambiente(cell, from, {});
    }
}

} // namespace

const RecordStep *recordStep(const QString &key) {
    for (const RecordStep &step : recordSteps)
        if (step.key == key)
            return &step;
    return nullptr;
}

void copyFunctions(Sistema61 &sistema) {
    for (int line = 1; line <= RecordStep::lines; ++line)
        for (const int cell : {firstOfModel, firstOfTests})
            sistema.Ambiente(cell, line, sistema.Ambiente(functionOfUseCase, line));
}

void setRecordText(Sistema61 &sistema, const RecordStep &step, int column, int line,
                   const QString &text) {
    const int cell = step.firstCell + column;
    const bool isFunction = cell == firstOfModel || cell == firstOfTests;
    sistema.Ambiente(isFunction ? functionOfUseCase : cell, line, text);
    copyFunctions(sistema);
}

bool Insertalinea(Sistema61 &sistema, const RecordStep &step, int line) {
    if (!linesMove(step, line))
        return false;
    for (int to = RecordStep::lines; to > line; --to)
        moveRecordLine(sistema, to - 1, to);
    if (step.newLine == RecordStep::NewLine::Separator)
        sistema.Ambiente(functionOfUseCase, line, u"--------"_s);
    return true;
}

bool Borralinea(Sistema61 &sistema, const RecordStep &step, int line) {
    if (!linesMove(step, line))
        return false;
    for (int to = line; to < RecordStep::lines; ++to)
        moveRecordLine(sistema, to + 1, to);
    return true;
}
