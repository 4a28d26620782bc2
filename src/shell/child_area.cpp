#include "shell/child_area.h"

#include "platform/text.h"
#include "widgets/child_window.h"

#include <QMap>
#include <QResizeEvent>
#include <QScopedValueRollback>
#include <QStyle>

#include <algorithm>
#include <utility>

namespace {

/// The windows that belong to a tab of the explorer.
const QMap<Place::Kind, QString> tabWindows{
    {Place::Kind::Record, u"frmDesarrollo"_s},
    {Place::Kind::Page, u"frmInterfaz"_s},
    {Place::Kind::Document, u"frmDoc61"_s},
    {Place::Kind::StateDiagram, u"frmWizzard61"_s},
};

} // namespace

ChildArea::ChildArea(QWidget *parent) : QMdiArea(parent) {
    setObjectName(u"Ventanas"_s);
    setActivationOrder(ActivationHistoryOrder); // closing a window leads back to the one before
    connect(this, &QMdiArea::subWindowActivated, this, &ChildArea::followActivation);
}

void ChildArea::followActivation() {
    const QPointer before = std::exchange(m_active, qobject_cast<ChildWindow *>(activeChild()));
    if (before && before != m_active)
        before->deactivate();
    emit activeChildChanged();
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

void ChildArea::bringUp(QWidget *window) {
    const bool isNew = !window->parentWidget();
    if (isNew)
        open(window);
    auto *frame = static_cast<QMdiSubWindow *>(window->parentWidget());
    if (frame->isMinimized())
        frame->showNormal();
    else if (isNew && !frame->isMaximized())
        frame->setGeometry(viewport()->rect());
    setActiveSubWindow(frame);
}

QMdiSubWindow *ChildArea::add(QWidget *window, Qt::WindowFlags flags) {
    if (const auto *child = qobject_cast<ChildWindow *>(window))
        connect(child, &ChildWindow::treeKeyChanged, this, &ChildArea::activeChildChanged);
    QMdiSubWindow *frame = addSubWindow(window, flags);
    // Qt has not finished with it then.
    connect(frame, &QMdiSubWindow::windowStateChanged, this, &ChildArea::leaveMinimized,
            Qt::QueuedConnection);
    return frame;
}

/// Else the user would paste into a sheet that he does not see.
void ChildArea::leaveMinimized() {
    const auto isMinimized = [](const QMdiSubWindow *frame) { return frame->isMinimized(); };
    QList<QMdiSubWindow *> frames = subWindowList(ActivationHistoryOrder);
    frames.removeIf(isMinimized);
    if (QMdiSubWindow *active = currentSubWindow();
        active && isMinimized(active) && !frames.isEmpty())
        setActiveSubWindow(frames.last());
    else
        emit activeChildChanged(); // the last one may have gone out of sight, or come back
}

void ChildArea::cascade() {
    const int titleHeight = style()->pixelMetric(QStyle::PM_TitleBarHeight);
    arrange(StackingOrder, [&](int index, int count) {
        const int step = std::min(titleHeight, std::min(width(), height()) / 2 / count);
        const int before = index * step, behind = (count - 1 - index) * step;
        return rect() - QMargins(before, before, behind, behind);
    });
}

void ChildArea::tileInStrips() {
    arrange(CreationOrder, [this](int index, int count) {
        const int top = height() * index / count, below = height() * (index + 1) / count;
        return QRect(0, top, width(), below - top);
    });
}

void ChildArea::arrange(WindowOrder order, const Arrangement &placeOf) {
    QList<QMdiSubWindow *> frames = subWindowList(order);
    frames.removeIf([](const QMdiSubWindow *frame) { return frame->isMinimized(); });
    QMdiSubWindow *const active = currentSubWindow();
    for (int index = 0; index < frames.size(); ++index) {
        frames[index]->showNormal();
        frames[index]->setGeometry(placeOf(index, int(frames.size())));
    }
    setActiveSubWindow(active);
}

QString ChildArea::activeKey() const {
    const auto *child = qobject_cast<const ChildWindow *>(activeChild());
    return child && !currentSubWindow()->isMinimized() ? child->treeKey() : QString();
}

QWidget *ChildArea::activeChild() const {
    const QMdiSubWindow *frame = currentSubWindow();
    return frame ? frame->widget() : nullptr;
}

void ChildArea::Cierraventanas(const QString &name, int kept) {
    const QScopedValueRollback closing(m_cerrandoventanas, true);
    QList<QMdiSubWindow *> frames;
    for (QMdiSubWindow *frame : subWindowList(CreationOrder))
        if (name.isEmpty() || (frame->widget() && frame->widget()->objectName() == name))
            frames.append(frame);
    for (qsizetype i = 0; i < frames.size() - kept; ++i)
        frames[i]->close();
}

void ChildArea::closePlace(Place::Kind kind) {
    if (tabWindows.contains(kind))
        Cierraventanas(tabWindows[kind]);
    else if (kind == Place::Kind::Sheet)
        Cierraventanas(u"frmTarea"_s);
}

/// A window that fills the area goes on doing so.
void ChildArea::resizeEvent(QResizeEvent *event) {
    for (QMdiSubWindow *frame : subWindowList())
        if (frame->geometry() == QRect({}, event->oldSize()) && !frame->isMaximized())
            frame->resize(event->size());
    QMdiArea::resizeEvent(event);
}

/// Whether a window has agreed to close is known only afterwards.
bool ChildArea::eventFilter(QObject *watched, QEvent *event) {
    if (event->type() == QEvent::Close && !m_cerrandoventanas)
        if (const QPointer frame = qobject_cast<QMdiSubWindow *>(watched);
            frame && frame->widget() && tabWindows.values().contains(frame->widget()->objectName()))
            QMetaObject::invokeMethod(
                this,
                [=, this] {
                    if (!frame || frame->isHidden())
                        emit placeDismissed();
                },
                Qt::QueuedConnection);
    return QMdiArea::eventFilter(watched, event);
}
