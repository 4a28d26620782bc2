#pragma once

#include "build/resources/alias_table.h"
#include "support/settings.h"

#include <initializer_list>

inline void configure(Sistema61 &sistema, const Settings &settings) {
    for (const auto &[place, text] : settings)
        sistema.set(place, text);
}

/// An alias and what it has to stand for; no alias by this name: "-".
struct Alias {
    QString name, real;
};

inline void expectAliases(const AliasTable &aliases, std::initializer_list<Alias> expected) {
    for (const auto &[name, real] : expected) {
        const QString *found = aliases.find(name);
        EXPECT_EQ(found ? *found : u"-"_s, real) << name;
    }
}
