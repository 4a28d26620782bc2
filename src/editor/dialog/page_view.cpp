#include "editor/dialog/page_view.h"

#include "platform/numbers.h"
#include "widgets/entry_fields.h"
#include "widgets/labels.h"

#include <QGridLayout>
#include <QGroupBox>

namespace {

/// All that decides which widgets a page has, and where.
QString outlineOf(const DialogPage &page) {
    QString outline;
    for (const DialogPage::Frame &frame : page.frames) {
        outline += u'[' + frame.title + u']';
        for (const Control &control : frame.controls)
            outline += control.name() + u',' + decimal(control.noteIndex)
                       + decimal(control.sharesLine) + decimal(control.isLabelled);
    }
    return outline;
}

bool isGridFrame(const DialogPage::Frame &frame) {
    return std::ranges::count(frame.controls, Tipocontrol::GRD, &Control::kind) > 0;
}

} // namespace

PageView::PageView(const DialogPage &page, Dialogo61 &dialogo)
    : m_dialogo(dialogo), m_outline(outlineOf(page)) {
    auto *content = new QWidget;
    auto *column = new QVBoxLayout(content);
    for (const DialogPage::Frame &frame : page.frames)
        if (!frame.controls.empty())
            column->addWidget(makeFrame(frame), isGridFrame(frame) ? 1 : 0);
    column->addStretch();

    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setWidgetResizable(true);
    setWidget(content);
    content->setAutoFillBackground(false); // the tab's own colour shows
    viewport()->setAutoFillBackground(false);
    present(page);
}

QWidget *PageView::makeFrame(const DialogPage::Frame &frame) {
    const bool bare = isGridFrame(frame) && frame.title.isEmpty(); // a grid has its own border
    QWidget *box = nullptr;
    if (bare) {
        box = new QWidget;
    } else if (frame.title.isEmpty()) {
        auto *outlined = new QFrame; // a group box would keep room for a title
        outlined->setFrameShape(QFrame::StyledPanel);
        box = outlined;
    } else {
        box = new QGroupBox(plainCaption(frame.title));
    }
    auto *places = new QGridLayout(box);
    if (bare)
        places->setContentsMargins({});
    places->setHorizontalSpacing(fontMetrics().height() * 2 / 3);

    int line = -1, column = 0;
    for (auto control = frame.controls.begin(); control != frame.controls.end(); ++control) {
        if (!control->sharesLine || line < 0) {
            ++line;
            column = 0;
        }
        const bool endsLine = control + 1 == frame.controls.end() || !control[1].sharesLine;
        place(*control, *places, line, column, endsLine);
        column += 2;
    }
    return box;
}

/// Each control takes two columns, for its label and its field, and the last of a line all that are
/// left.
void PageView::place(const Control &control, QGridLayout &places, int line, int column,
                     bool endsLine) {
    Row row{.view = makeControlView(control, m_dialogo), .startsLine = column == 0};
    QWidget *widget = row.view.widget;
    places.setColumnStretch(column + 1, 1);
    int columns = 2;
    if (row.view.needsLabel && control.isLabelled) {
        row.label = textLabel({}, {});
        row.label->setBuddy(widget);
        places.addWidget(row.label, line, column++);
        columns = 1;
    }
    if (row.view.needsLabel && !widget->layout()) {
        const int characters = !control.isLabelled ? 8 : row.startsLine && endsLine ? 24 : 12;
        widget->setMinimumWidth(std::max(widget->minimumSizeHint().width(),
                                         characters * fontMetrics().averageCharWidth()));
        widget->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    }

    auto *field = new QHBoxLayout;
    places.addLayout(field, line, column, 1, endsLine ? -1 : columns);
    field->addWidget(widget, 1);
    if (control.kind == Tipocontrol::ORD && row.startsLine && endsLine)
        field->setAlignment(widget, Qt::AlignLeft);
    if (control.noteIndex >= 0) {
        row.note = textLabel(u"Argumdlg_"_s + decimal(control.noteIndex), {});
        field->addWidget(row.note);
    }
    m_rows.push_back(row);
}

bool PageView::fits(const DialogPage &page) const {
    return outlineOf(page) == m_outline;
}

void PageView::present(const DialogPage &page) {
    auto row = m_rows.begin();
    for (const DialogPage::Frame &frame : page.frames)
        for (const Control &control : frame.controls) {
            row->view.present(control);
            if (row->label) {
                row->label->setText(plainCaption(control.caption));
                row->label->setEnabled(control.isEnabled);
            }
            if (row->note)
                row->note->setText(control.noteText);
            ++row;
        }
    alignColumns();
}

/// Fields begin at one place in all frames, and those with a note end at one.
void PageView::alignColumns() {
    QList<QLabel *> labels, notes;
    for (const Row &row : m_rows) {
        if (row.label && row.startsLine)
            labels.append(row.label);
        if (row.note)
            notes.append(row.note);
    }
    for (const QList<QLabel *> &column : {labels, notes}) {
        int width = 4 * fontMetrics().averageCharWidth();
        for (const QLabel *label : column)
            width = std::max(width, label->sizeHint().width());
        for (QLabel *label : column)
            label->setMinimumWidth(width);
    }
}

bool PageView::finishTyping() {
    const QWidget *focus = window()->focusWidget();
    for (const Row &row : m_rows)
        if (row.view.finish && (row.view.widget == focus || row.view.widget->isAncestorOf(focus)))
            return row.view.finish();
    return false;
}

void PageView::measure() {
    for (QLayout *layout : widget()->findChildren<QLayout *>()) {
        layout->invalidate();
        layout->parentWidget()->updateGeometry();
    }
    updateGeometry();
}
