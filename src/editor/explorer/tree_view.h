#pragma once

#include "tree/nodosarbol.h"

#include <QMap>
#include <QTreeWidget>

/// One tab of the project tree.
class TreeView : public QTreeWidget {
    Q_OBJECT
public:
    explicit TreeView(QWidget *parent = nullptr);

    /// Shows the nodes of a tab under a root of this title. While the tab stays the same, so do
    /// open and closed groups, the cursor and the scroll position.
    void Armagrupos(const Nodosarbol &tree, Tab tab, const QString &title);
    void forgetPlace() { m_tab = Tab::None; } ///< the next tree is another program's

    /// Makes this node the yellow one, if the tab has it, and brings it into view.
    void Treecolor(const QString &key);
    void expandNode(const QString &key);

    /// What the groups of a usual program need to be read whole.
    int comfortableWidth() const;

signals:
    void nodePressed();
    void nodeChosen(const QString &key);
    void nodeCollapsed(const QString &key); ///< by the user
    void menuRequested(const QString &key);

protected:
    void changeEvent(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;

private:
    void addItem(const Nodoarbol &node, const QString &text);
    void paintItem(const QString &key);
    void Sincronizaarbol(QTreeWidgetItem *item);
    void choose(const QTreeWidgetItem *item);
    void noteCollapse(QTreeWidgetItem *item);

    Nodosarbol m_tree;
    Tab m_tab = Tab::None;
    QString m_marked;
    bool m_choosing = false; ///< the user is going somewhere from this tree
    QHash<QString, QTreeWidgetItem *> m_items;
    QMap<NodeImage, QIcon> m_icons;
};
