#include "workbench/name_meanings.h"

#include "build/templates/alias_builder.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

/// Operands have some names in brackets.
QString asTyped(const QString &name) {
    const QChar first = name.front();
    return u"[(<"_s.contains(first) && !name.startsWith(u"[[") ? Quitamarca(name, first) : name;
}

} // namespace

bool keepsNamesApart(Workbench &workbench, const Sistema61 &before, const Sistema61 &after) {
    if (before == after)
        return true;
    const QList<AmbiguousName> ambiguous = namesIn(workbench.build, after).ambiguousNames();
    if (ambiguous.isEmpty())
        return true;
    const QList<AmbiguousName> known = namesIn(workbench.build, before).ambiguousNames();
    const auto isKnown = [&known](const AmbiguousName &each) {
        return std::ranges::count(known, each.name, &AmbiguousName::name) > 0;
    };
    const auto found = std::ranges::find_if_not(ambiguous, isKnown);
    if (found == ambiguous.end())
        return true;
    if (found->readsAsNumber())
        workbench.prompts.message({.text = u"El Nombre no Puede Empezar por un Número"_s});
    else
        tellRepeated(asTyped(found->name), workbench.prompts);
    return false;
}
