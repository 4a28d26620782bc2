#pragma once

#include "tree/destination.h"
#include "tree/keys.h"
#include "tree/nodosarbol.h"
#include "tree/program_search.h"
#include "tree/window_history.h"
#include "tree/window_list.h"

#include <QMap>

/// Where the user can go and where he has been. The explorer shows it.
struct ExplorerState {
    Nodosarbol tree;
    Tab Tabselec = Tab::Programa;
    QString marked;         ///< key of the yellow node
    bool dismissed = false; ///< the explorer is out of sight

    QMap<Tab, QString> Tabanterior = Inictabs(); ///< the key last visited on each tab
    WindowList Listamenus;
    WindowHistory Saltos;
    std::optional<Destination> destination; ///< of the jump that is on offer
    ProgramSearch search;
    QString lastComment; ///< that was searched for, whatever came after it

    /// Where the tabs of a program lead that has just been opened.
    static QMap<Tab, QString> Inictabs() {
        return {{Tab::Desarrollo, treeKey::basicDefinition},
                {Tab::Configura, treeKey::system},
                {Tab::Programa, treeKey::root},
                {Tab::Documenta, treeKey::listings},
                {Tab::Depura, treeKey::information}};
    }
};
