#include "names/routines.h"

#include "build/resources/scan_groups.h"
#include "model/configuration/name_marks.h"
#include "model/program/segments.h"
#include "names/listing.h"
#include "platform/numbers.h"

namespace {

QStringList moduleEntries(const Sistema61 &sistema, bool needsArguments) {
    QStringList entries;
    for (const int row : {row::modules, row::moreModules}) {
        const auto names = needsArguments ? namesPastGaps : namesUpToGap;
        for (const QString &module : names(sistema, {0, row}, listLength))
            if (const QString entry = Propfunciones::presfunc(module);
                needsArguments ? entry.contains(u':') : entry.size() > 1)
                entries += entry;
    }
    return entries;
}

/// A line that ends with the marker announces a label at the start of the next one.
QStringList Buscarutinas(const QString &assembly) {
    constexpr QStringView marker = u".,.,.\r\n";
    constexpr qsizetype longestLabel = 19;
    QStringList labels;
    for (qsizetype at = assembly.indexOf(marker); at >= 0; at = assembly.indexOf(marker, at)) {
        at += marker.size();
        const qsizetype length = QStringView(assembly).mid(at, longestLabel + 1).indexOf(u':');
        if (length > 0)
            labels += assembly.sliced(at, length);
    }
    return labels;
}

} // namespace

QStringList Listarutinas(const Sistema61 &sistema, RoutinesListed which) {
    constexpr int routinesInGroup = segment::routineCount / int(std::size(scanGroups));
    constexpr int assemblerRoutinesInGroup = 8;
    constexpr int displayLoadedByRoutine = 2;

    QStringList names;
    if (number(ofAllGroups(sistema, group::display)) == displayLoadedByRoutine
        && !sistema[cell::dataSheet].isEmpty())
        names += u"[RUTINA_LOADVIS]"_s;
    if (which == RoutinesListed::Drawn || which == RoutinesListed::WithAssembler)
        for (const int row : scanGroups)
            names += namesUpToGap(sistema, {group::routines, row}, routinesInGroup);
    names += moduleEntries(sistema, which == RoutinesListed::ModulesWithArguments);
    if (which == RoutinesListed::WithAssembler)
        for (const int row : {row::normalGroup, row::slowGroup})
            names += namesUpToGap(sistema, {group::sequences, row}, assemblerRoutinesInGroup);
    return names;
}

QStringList Listarutinassistema(const Sistema61 &sistema, const QString &assembly) {
    constexpr int mostLabels = 64;
    QStringList names;
    if (wholeNumber(ofAllGroups(sistema, group::serialPort)) % 2 != 0)
        names += u"[RUTINA_XON]"_s;
    names += u"[RUTINA_BACKUP]"_s; // a setting is saved when it changes, too, with no pin for that
    return (names + Buscarutinas(assembly)).mid(0, mostLabels);
}

QStringList Listadispositivos(const Sistema61 &sistema) {
    return namesInTwoRows(sistema, row::editableComponents);
}
