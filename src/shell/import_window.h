#pragma once

#include "project/import_selection.h"

#include <QDialog>

class QPushButton;
class QTreeWidget;
class QTreeWidgetItem;

/// The parts of another program, each with what is to happen to it. A click on a part, or Space on
/// it, changes that.
class ImportWindow : public QDialog {
    Q_OBJECT
public:
    ImportWindow(Import &import, QWidget *parent);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void change(QTreeWidgetItem *item);
    void showModes();

    Import &m_import;
    QTreeWidget *m_list;
    QPushButton *m_accept;
};
