#pragma once

#include <QMdiArea>

/// The area of the child windows. As long as there are none it shows whose window this is.
class ChildArea : public QMdiArea {
    Q_OBJECT
public:
    explicit ChildArea(QWidget *parent);

protected:
    void paintEvent(QPaintEvent *event) override;
};
