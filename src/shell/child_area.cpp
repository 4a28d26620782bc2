#include "shell/child_area.h"

#include "platform/text.h"
#include "widgets/child_window.h"

#include <QMdiSubWindow>

ChildArea::ChildArea(QWidget *parent) : QMdiArea(parent) {
    setObjectName(u"Ventanas"_s);
    setBackground(QBrush(Qt::NoBrush));
    connect(this, &QMdiArea::subWindowActivated, this, &ChildArea::showBackdrop);
    connect(this, &QMdiArea::subWindowActivated, this, &ChildArea::activeChildChanged);
}

void ChildArea::open(QWidget *window) {
    constexpr qreal share = 0.85; // of the area
    QMdiSubWindow *frame = add(window);
    frame->resize((QSizeF(size()) * share).toSize());
    frame->show();
    window->setFocus();
}

void ChildArea::openWhole(QWidget *window) {
    add(window, Qt::FramelessWindowHint)->showMaximized();
    window->setFocus();
}

QMdiSubWindow *ChildArea::add(QWidget *window, Qt::WindowFlags flags) {
    if (const auto *child = qobject_cast<ChildWindow *>(window))
        connect(child, &ChildWindow::treeKeyChanged, this, &ChildArea::activeChildChanged);
    return addSubWindow(window, flags);
}

QString ChildArea::activeKey() const {
    const auto *child = qobject_cast<const ChildWindow *>(activeChild());
    return child ? child->treeKey() : QString();
}

QWidget *ChildArea::activeChild() const {
    const QMdiSubWindow *frame = currentSubWindow();
    return frame ? frame->widget() : nullptr;
}

void ChildArea::Cierraventanas(const QString &name, int kept) {
    QList<QMdiSubWindow *> frames;
    for (QMdiSubWindow *frame : subWindowList(CreationOrder))
        if (frame->widget() && frame->widget()->objectName() == name)
            frames.append(frame);
    for (qsizetype i = 0; i < frames.size() - kept; ++i)
        frames[i]->close();
}

void ChildArea::setBackdrop(QWidget *page) {
    m_backdrop = page;
    page->setParent(viewport());
    page->setGeometry(viewport()->rect());
    showBackdrop();
}

void ChildArea::resizeEvent(QResizeEvent *event) {
    QMdiArea::resizeEvent(event);
    if (m_backdrop)
        m_backdrop->setGeometry(viewport()->rect());
}

void ChildArea::showBackdrop() {
    if (m_backdrop)
        m_backdrop->setVisible(subWindowList().isEmpty());
}
