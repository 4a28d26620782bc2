#pragma once

#include <QWidget>

/// A window within the main window. While it is the active one, its key is `Menuactual`.
class ChildWindow : public QWidget {
    Q_OBJECT
public:
    using QWidget::QWidget;

    QString treeKey() const { return m_treeKey; }
    void setTreeKey(const QString &key);

    /// The page of the help that F1 shows now; 0: the contents.
    virtual int helpContext() const { return 0; }

    /// What the status bar calls it.
    virtual QString placeName() const { return windowTitle(); }
    /// Another window has become the active one.
    virtual void deactivate() {}

signals:
    void treeKeyChanged();

private:
    QString m_treeKey;
};
