#include "editor/dialog/page_view.h"

#include "platform/numbers.h"
#include "widgets/entry_fields.h"
#include "widgets/labels.h"

#include <QGridLayout>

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

/// A line of text asks for so many characters, and takes what its column has.
void giveRoom(QWidget &line, int characters) {
    line.setMinimumWidth(characters * line.fontMetrics().averageCharWidth());
    line.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

/// Nobody moves a caret through a text that is only shown.
void showWhole(QWidget &line, const QString &text) {
    constexpr int mostCharacters = 48;
    const QFontMetrics metrics = line.fontMetrics();
    const int needed = metrics.horizontalAdvance(text.left(mostCharacters)) + metrics.height();
    line.setMinimumWidth(std::max(line.minimumWidth(), needed));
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
    auto *box = new QFrame;
    auto *places = new QGridLayout(box);
    places->setHorizontalSpacing(fontMetrics().height() * 2 / 3);
    if (isGridFrame(frame)) // a grid has its own border
        places->setContentsMargins({});
    else
        box->setFrameShape(QFrame::StyledPanel);
    int line = 0;
    if (!frame.title.isEmpty())
        places->addWidget(textLabel({}, frame.title, 1, true), line++, 0, 1, -1);

    for (auto control = frame.controls.begin(); control != frame.controls.end(); ++line) {
        const size_t first = m_rows.size();
        do
            m_rows.push_back(makeRow(*control++));
        while (control != frame.controls.end() && control->sharesLine);
        placeLine(std::span(m_rows).subspan(first), *places, line);
    }
    return box;
}

PageView::Row PageView::makeRow(const Control &control) const {
    Row row{.view = makeControlView(control, m_dialogo), .kind = control.kind};
    if (row.view.needsLabel && control.isLabelled) {
        row.label = textLabel({}, {});
        row.label->setBuddy(row.view.widget);
    }
    if (control.noteIndex >= 0)
        row.note = textLabel(u"Argumdlg_"_s + decimal(control.noteIndex), {});
    return row;
}

/// With labels, each control takes two columns and the last one all that are left. Without any, the
/// controls share the line evenly.
void PageView::placeLine(std::span<Row> rows, QGridLayout &places, int line) const {
    const bool labelled = std::ranges::any_of(rows, [](const Row &row) { return row.label; });
    const bool alone = rows.size() == 1;
    rows.front().startsLine = true;
    QHBoxLayout *cell = nullptr;
    int column = 0;
    if (!labelled && rows.size() == 2 && rows.front().kind == Tipocontrol::CHK
        && rows.back().view.needsLabel) { // the box stands for the label of the field
        places.addWidget(rows.front().view.widget, line, column++);
        rows = rows.subspan(1);
    }
    for (const Row &row : rows) {
        if (row.label)
            places.addWidget(row.label, line, column);
        if (labelled || !cell) {
            cell = new QHBoxLayout;
            cell->setSpacing(places.horizontalSpacing());
            const int columns = !labelled || &row == &rows.back() ? -1 : row.label ? 1 : 2;
            places.addLayout(cell, line, row.label ? column + 1 : column, 1, columns);
            places.setColumnStretch(column + 1, 1);
            column += 2;
        }
        QWidget *widget = row.view.widget;
        if (row.kind == Tipocontrol::TXT)
            giveRoom(*widget, alone ? 26 : labelled ? 14 : 9);
        else if (row.kind == Tipocontrol::LST && !alone)
            giveRoom(*widget, 28);
        cell->addWidget(widget, 1,
                        alone && row.kind == Tipocontrol::ORD ? Qt::AlignLeft : Qt::Alignment());
        if (row.note)
            cell->addWidget(row.note);
    }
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
            if (control.isReadOnly && row->label && control.kind == Tipocontrol::TXT)
                showWhole(*row->view.widget, control.text);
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
