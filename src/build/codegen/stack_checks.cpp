#include "build/codegen/stack_checks.h"

#include "build/codegen/program_flow.h"
#include "platform/text.h"

std::optional<CompileFailure> checkStack(const Sistema61 &sistema, const Programa61 &programa,
                                         int segment) {
    constexpr QStringView puts = u"PS", takes = u"PU", usersDevice = u"ME";
    int lastPut = 0, lastTaken = 0;
    const auto failure = [&](QStringView text, int row) -> std::optional<CompileFailure> {
        if (isForgotten(sistema, programa, segment))
            return {};
        return CompileFailure{text.toString(), row};
    };
    for (const int row : blocksIn(programa, segment)) {
        const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
        if (operation == usersDevice) // which may do the other half
            return {};
        if (operation == puts)
            lastPut = row;
        else if (operation == takes)
            lastTaken = row;
        if (lastTaken > 0 && lastPut == 0)
            return failure(u"ANTES DE RECUPERAR UN VALOR DE LA PILA HAY QUE GUARDARLO EN LA MISMA "
                           "TAREA O RUTINA",
                           row);
    }
    if (lastPut > lastTaken)
        return failure(u"EL VALOR QUE SE GUARDA EN LA PILA HAY QUE RECUPERARLO EN LA MISMA TAREA O "
                       "RUTINA",
                       lastPut);
    return {};
}
