#pragma once

#include "build/codegen/generator_state.h"
#include "build/codegen/program_flow.h"
#include "model/configuration/sistema61.h"

/// Code that calls a functional module with a block's operands, or a text that begins "ERROR: ".
QString Cargaoperandos(const Sistema61 &sistema, const Argumentos &arguments,
                       const QString &module);

/// "DDN": where the module in a segment takes its inputs and leaves its output.
QString declaredPlaces(const Sistema61 &sistema, int segment);
/// The places where the module in a segment is sure to find inputs. The last place that it declares
/// may be that of its output. Empty for a segment that is no module.
QString certainInputs(const Sistema61 &sistema, int segment);
/// What the module in a segment finds when it begins, and where it leaves its output, if it has
/// one.
struct ModulePlaces {
    QString inputs;
    QChar output;
};
/// The blocks that call it tell what the last place is.
ModulePlaces placesOf(const Sistema61 &sistema, const Programa61 &programa,
                      const QList<SegmentCall> &calls, int segment);
