#pragma once

#include "tree/nodosarbol.h"

#include <QSet>

class Programa61;
class Sistema61;

/// What decides which places there are.
struct TreeSources {
    const Sistema61 &sistema; ///< with its tasks counted and its vectors marked
    const Programa61 &programa;
    const QSet<QString> &presentDevices; ///< of the chip, by their names in its library
    bool programmerFound = false;
    bool assemblyMode = false;
    /// A component is being edited or pasted: only the configuration, the states and the
    /// functional modules can be reached then.
    bool componentInWork = false;
};

Nodosarbol buildTree(const TreeSources &sources);
