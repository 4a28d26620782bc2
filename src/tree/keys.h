#pragma once

#include "platform/text.h"

/// Keys of the project tree that code names.
namespace treeKey {

inline const QString root = u"Z"_s; ///< leads to the first task of the slowest group
inline const QString normalTasks = u"U"_s;
inline const QString basicDefinition = u"M4"_s;
inline const QString chipPage = u"B1"_s;

} // namespace treeKey
