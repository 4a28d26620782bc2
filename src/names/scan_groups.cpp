#include "names/scan_groups.h"

#include "build/resources/scan_tasks.h"
#include "names/listing.h"
#include "platform/numbers.h"

QStringList Listafrecuencias(const Sistema61 &sistema) {
    constexpr int modulePosition = 5, longestRate = 8;
    const QString module = mid(sistema[cell::clockOptions], modulePosition, 1);
    QList<int> dividers;
    if (module == u"1")
        dividers = {32768, 8192, 2048, 128, 64, 32, 16, 8};
    else if (module == u"2" || module == u"4")
        dividers = {262144, 131072, 65536, 32768, 64, 32, 16, 8};

    QStringList rates;
    for (const int divider : dividers)
        rates +=
            left(decimal(number(sistema[cell::crystal]) / divider), longestRate) + u"  Hertz"_s;
    return rates;
}

QStringList Listatareas(Sistema61 &sistema, int groupRow) {
    countTasks(sistema);
    const int row = groupRow == row::fastGroup     ? row::fastTasks
                    : groupRow == row::normalGroup ? row::normalTasks
                                                   : row::slowTasks;
    return namesPastGaps(sistema, {0, row}, listLength);
}

QStringList Listagrupostarea(const Sistema61 &sistema, int groupRow) {
    constexpr int fewestSlots = 2, mostSlots = 50;
    const int faster = wholeNumber(sistema.Interfaz(group::frequency, groupRow - 1));
    QStringList entries{u"Grupo Ausente"_s};
    for (int divider = fewestSlots; divider <= std::min(mostSlots, faster); ++divider)
        entries += decimal(faster / divider) + u" Hertz"_s;
    entries.removeDuplicates();
    return entries;
}

QStringList Listagrupos(const Sistema61 &sistema) {
    const auto runs = [&](int row) { return !sistema.Interfaz(group::frequency, row).isEmpty(); };
    QStringList groups{u"0 Grupo Rápido"_s};
    if (runs(row::normalGroup))
        groups += u"1 Grupo Normal"_s;
    if (runs(row::normalGroup) && runs(row::slowGroup))
        groups += u"2 Grupo Lento"_s;
    return groups;
}
