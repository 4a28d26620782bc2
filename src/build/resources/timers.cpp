#include "build/resources/timers.h"

#include "platform/numbers.h"

namespace {

constexpr int listRows = 4;

} // namespace

void Modotimer(Sistema61 &sistema, Cell captureEdge, int modeCell) {
    constexpr double capture = 1, compare = 2;
    const Cell compareAction{captureEdge.cell + 1, captureEdge.row};
    const Cell use{captureEdge.cell + 2, captureEdge.row};

    const auto valueOr = [&sistema](Cell place, const QString &standard) {
        if (sistema[place].isEmpty())
            sistema.set(place, standard);
        return number(sistema[place]);
    };
    double mode = 0;
    if (number(sistema[use]) == capture)
        mode = valueOr(captureEdge, u"1"_s);
    else if (number(sistema[use]) == compare)
        mode = valueOr(compareAction, u"0"_s);
    sistema.Interfaz(modeCell, captureEdge.row, decimal(mode));
}

int countsPerPeriod(double clock, double hertz) {
    return hertz > 0 ? rounded(clock / hertz) : 0;
}

int Cuentalongvariables(Sistema61 &sistema) {
    // A long variable is written "4: NAME". The others count nothing here.
    int bytes = 0;
    for (int list = row::ramVariables; list < row::ramVariables + listRows; ++list)
        for (int item = 0; item < listLength && !sistema.Interfaz(item, list).isEmpty(); ++item)
            bytes = rounded(bytes + number(sistema.Interfaz(item, list)));

    if (sistema.Interfaz(0, row::ramVariables).isEmpty()
        && sistema.Interfaz(0, row::flags).isEmpty())
        for (int list = row::flags; list < row::flags + listRows; ++list)
            for (int item = 0; item < listLength; ++item)
                sistema.Interfaz(item, list, {});
    return bytes;
}
