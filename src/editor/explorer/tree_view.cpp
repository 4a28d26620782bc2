#include "editor/explorer/tree_view.h"

#include "editor/explorer/node_looks.h"
#include "tree/keys.h"

#include <QContextMenuEvent>
#include <QScopedValueRollback>
#include <QScrollBar>

#include <algorithm>
#include <utility>

namespace {

QString keyOfItem(const QTreeWidgetItem *item) {
    return item ? item->data(0, Qt::UserRole).toString() : QString();
}

/// The two groups that most work does without begin closed.
bool beginsOpen(const QString &key) {
    return key != treeKey::modules && key != treeKey::initialization;
}

} // namespace

TreeView::TreeView(QWidget *parent) : QTreeWidget(parent) {
    constexpr int smallestIcon = 16;
    const int side = std::max(smallestIcon, fontMetrics().ascent());
    setObjectName(u"TreeViewapp"_s);
    setAccessibleName(u"Árbol del proyecto"_s);
    setFrameShape(NoFrame);
    setHeaderHidden(true);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setSelectionMode(NoSelection);  // the yellow mark stands in its place
    setExpandsOnDoubleClick(false); // its first click has opened the group already
    setIconSize({side, side});
    setIndentation(side - 2);

    connect(this, &QTreeWidget::itemClicked, this, &TreeView::choose);
    connect(this, &QTreeWidget::itemCollapsed, this, &TreeView::noteCollapse);
}

void TreeView::Armagrupos(const Nodosarbol &tree, Tab tab, const QString &title) {
    if (tab == m_tab && tree == m_tree)
        return;
    const bool stays = std::exchange(m_tab, tab) == tab;
    const QString current = stays ? keyOfItem(currentItem()) : QString();
    const int scrolled = stays ? verticalScrollBar()->value() : 0;
    QHash<QString, bool> wasOpen;
    if (stays)
        for (const QTreeWidgetItem *item : std::as_const(m_items))
            wasOpen.insert(keyOfItem(item), item->isExpanded());
    else
        m_marked.clear();

    const QSignalBlocker silence(this);
    m_tree = tree;
    m_items.clear();
    clear();
    for (const Nodoarbol &node : tree.nodes())
        if (node.Llave == treeKey::root || node.tab == tab)
            addItem(node, node.Llave == treeKey::root ? title : node.Texto());
    addTopLevelItem(m_items.value(treeKey::root));
    for (QTreeWidgetItem *item : std::as_const(m_items))
        if (const QString key = keyOfItem(item); item->childCount() > 0)
            item->setExpanded(wasOpen.value(key, beginsOpen(key)));

    setAutoScroll(false); // or the cursor would open the groups above it
    setCurrentItem(m_items.value(current));
    setAutoScroll(true);
    doItemsLayout();
    verticalScrollBar()->setValue(scrolled);
}

void TreeView::addItem(const Nodoarbol &node, const QString &text) {
    if (!m_icons.contains(node.Imagen))
        m_icons.insert(node.Imagen, nodeIcon(node.Imagen));
    auto *item = new QTreeWidgetItem(m_items.value(node.Relativo), {text});
    item->setData(0, Qt::UserRole, node.Llave);
    item->setIcon(0, m_icons[node.Imagen]);
    item->setToolTip(0, text.toHtmlEscaped()); // a narrow explorer cuts it
    if (node.Negrita()) {
        QFont bold;
        bold.setBold(true);
        item->setFont(0, bold);
    }
    m_items.insert(node.Llave, item);
    paintItem(node.Llave);
}

void TreeView::paintItem(const QString &key) {
    QTreeWidgetItem *item = m_items.value(key);
    if (!item)
        return;
    const bool marked = key == m_marked;
    item->setBackground(0, marked ? markColor(palette()) : QBrush());
    item->setForeground(0, marked ? palette().color(QPalette::Text)
                                  : Colortexto(m_tree.Consultanodo(key), palette()));
}

void TreeView::Treecolor(const QString &key) {
    if (key == m_marked)
        return;
    paintItem(std::exchange(m_marked, key));
    paintItem(key);
    if (QTreeWidgetItem *item = m_items.value(key))
        Sincronizaarbol(item);
}

/// A task closes the groups that have nothing to do with it, but never under the user's hand.
void TreeView::Sincronizaarbol(QTreeWidgetItem *item) {
    const QSignalBlocker silence(this);
    if (!m_choosing && treeKey::isTask(keyOfItem(item)))
        for (const QString &group : {treeKey::modules, treeKey::initialization})
            if (QTreeWidgetItem *other = m_items.value(group))
                other->setExpanded(false);
    setCurrentItem(item);
    scrollToItem(item);
}

void TreeView::expandNode(const QString &key) {
    if (QTreeWidgetItem *item = m_items.value(key))
        item->setExpanded(true);
}

void TreeView::choose(const QTreeWidgetItem *item) {
    const QScopedValueRollback choosing(m_choosing, true);
    emit nodeChosen(keyOfItem(item));
}

void TreeView::noteCollapse(QTreeWidgetItem *item) {
    if (item->parent())
        emit nodeCollapsed(keyOfItem(item));
    else
        item->setExpanded(true);
}

int TreeView::comfortableWidth() const {
    constexpr int margins = 16;
    QFont bold = font();
    bold.setBold(true);
    return QFontMetrics(bold).horizontalAdvance(u"GRUPO_DE_1000_Hertz_(NORMAL)"_s) + indentation()
           + iconSize().width() + margins;
}

// --- Events

void TreeView::changeEvent(QEvent *event) {
    QTreeWidget::changeEvent(event);
    if (event->type() == QEvent::PaletteChange)
        for (const QString &key : m_items.keys())
            paintItem(key);
}

void TreeView::contextMenuEvent(QContextMenuEvent *event) {
    const bool byMouse = event->reason() == QContextMenuEvent::Mouse;
    if (const QTreeWidgetItem *item = byMouse ? itemAt(event->pos()) : currentItem())
        emit menuRequested(keyOfItem(item));
}

void TreeView::keyPressEvent(QKeyEvent *event) {
    const int key = event->key();
    if (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Space) {
        if (currentItem())
            choose(currentItem());
    } else if (event->modifiers() & Qt::ControlModifier) {
        event->ignore(); // the tree would take the letter for the start of a name
    } else {
        QTreeWidget::keyPressEvent(event);
    }
}

void TreeView::mousePressEvent(QMouseEvent *event) {
    emit nodePressed();
    QTreeWidget::mousePressEvent(event);
}
