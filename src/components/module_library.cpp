#include "components/module_library.h"

#include "components/archivocomponente.h"

#include <algorithm>

namespace {

bool isModuleTitle(const QString &line) {
    return line.startsWith(moduleTitleMark);
}

QString moduleInTitle(const QString &line) {
    return isModuleTitle(line) ? trim(line.sliced(moduleTitleMark.size())) : QString();
}

/// From its title to its last line. One that was cut short ends before the next title.
QStringList::iterator endOfModule(QStringList::iterator title, QStringList::iterator end) {
    const auto next = std::find_if(title + 1, end, isModuleTitle);
    const auto last = std::find(title, next, componentEnd);
    return last == next ? next : last + 1;
}

} // namespace

QStringList modulesIn(const QString &library) {
    QStringList modules;
    for (const QString &line : linesOfText(library))
        if (const QString module = moduleInTitle(line); !module.isEmpty())
            modules += module;
    return modules;
}

std::optional<QString> moduleText(const QString &library, const QString &module) {
    QStringList lines = linesOfText(library);
    const auto title = std::ranges::find(lines, module, moduleInTitle);
    if (title == lines.end())
        return {};
    const QStringList own(title + 1, endOfModule(title, lines.end()));
    return own.contains(componentEnd) ? std::optional(own.join(lineEnd)) : std::nullopt;
}

QString withModule(const QString &library, const QString &module, const QString &component) {
    QStringList lines = linesOfText(library);
    if (const auto title = std::ranges::find(lines, upper(module), moduleInTitle);
        title != lines.end())
        lines.erase(title, endOfModule(title, lines.end()));
    return Recortalineas(trim(lines.join(lineEnd))) + lineEnd + moduleTitleMark + u' '
           + upper(module) + lineEnd + component;
}
