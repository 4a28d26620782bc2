#include "tree/program_names.h"

#include "model/program/segments.h"

namespace {

QStringList leadingNames(int most, auto nameAt) {
    QStringList names;
    for (int i = 0; i < most && !nameAt(i).isEmpty(); ++i)
        names.append(nameAt(i));
    return names;
}

} // namespace

QStringList listedRoutines(const Sistema61 &sistema) {
    return leadingNames(segment::routineCount, [&](int i) { return sistema[routineName(i)]; });
}

QStringList listedModules(const Sistema61 &sistema) {
    return leadingNames(segment::moduleCount, [&](int i) { return sistema[moduleName(i)]; });
}
