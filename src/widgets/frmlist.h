#pragma once

#include "widgets/modal_form.h"

class QLineEdit;
class QListWidget;
struct ListBox;

/// The list to pick from. It shrinks to the items that hold what is typed; the arrow keys move in
/// it meanwhile, and a click or Enter picks.
class frmList : public ModalForm {
public:
    explicit frmList(const ListBox &box);
    int row() const;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    int widthFor(const ListBox &box) const;
    void place(bool atPointer);
    void showMatches(const QString &typed);

    QLineEdit *m_filter;
    QListWidget *m_list;
};
