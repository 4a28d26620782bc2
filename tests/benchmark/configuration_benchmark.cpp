#include "model/configuration/repeated_names.h"

#include <QElapsedTimer>

#include <cstdio>
#include <cstdlib>

// What it takes to read a million cells of the configuration, and to look a name up in all of them.

int main() {
    constexpr int reads = 1'000'000, searches = 100;
    Sistema61 sistema;
    for (int row = 0; row < Sistema61::Entradas; ++row)
        for (int cell = 0; cell < Sistema61::Items; ++cell)
            sistema.Interfaz(cell, row, u"NOMBRE_%1_%2"_s.arg(cell).arg(row));

    QElapsedTimer timer;
    timer.start();
    qsizetype characters = 0;
    for (int i = 0; i < reads; ++i)
        characters += sistema.Interfaz(i % Sistema61::Items, i % Sistema61::Entradas).size();
    const double reading = double(timer.nsecsElapsed()) / 1e6;

    timer.start();
    int found = 0;
    for (int i = 0; i < searches; ++i)
        found += findName(sistema, u"FALTA_%1"_s.arg(i)).has_value();
    const double searching = double(timer.nsecsElapsed()) / 1e6 / searches;

    std::printf("%d cells read in %.1f ms, one name looked up in %.2f ms\n", reads, reading,
                searching);
    return characters > 0 && found == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}
