#pragma once

#include <QStringList>

#include <optional>

// A library of functional modules is a text: for each module a title, "[[_MODULO_FUNCIONAL_]]
// ANN:FILTRO", and the component that holds it. A module is known by what its title ends with.

QStringList modulesIn(const QString &library);

/// The text of its component. Nothing: it is not there, or not whole.
std::optional<QString> moduleText(const QString &library, const QString &module);

/// The library with this module at its end, and nowhere else.
QString withModule(const QString &library, const QString &module, const QString &component);
