#include "widgets/child_window.h"

#include <utility>

void ChildWindow::setTreeKey(const QString &key) {
    if (std::exchange(m_treeKey, key) != key)
        emit treeKeyChanged();
}
