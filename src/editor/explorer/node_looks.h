#pragma once

#include "tree/nodosarbol.h"

#include <QColor>
#include <QIcon>

class QPalette;

QIcon explorerIcon(const QString &name);
QIcon nodeIcon(NodeImage image);

/// Tells the tab of a node. Both colors have a twin for dark themes.
QColor Colortexto(const Nodoarbol &node, const QPalette &palette);
QColor markColor(const QPalette &palette); ///< the ground of the node in use
