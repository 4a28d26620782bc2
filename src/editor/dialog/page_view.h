#pragma once

#include "dialogs/framework/dialog_page.h"
#include "editor/dialog/control_view.h"

#include <QScrollArea>

#include <span>

class QGridLayout;
class QLabel;

/// The frames of a page with their controls. Labels stand in one column and fields in the next, all
/// as large as their texts need; what the screen has no room for scrolls.
class PageView : public QScrollArea {
public:
    PageView(const DialogPage &page, Dialogo61 &dialogo);

    /// Whether the page has the controls that this view was made for, in the same lines.
    bool fits(const DialogPage &page) const;
    void present(const DialogPage &page);
    /// Hands over what is being typed. True: the user should see what came of it.
    bool finishTyping();
    void measure(); ///< now: layouts would learn of new texts in the next turn of the event loop
    QSize sizeHint() const override { return widget()->sizeHint(); }

private:
    struct Row {
        ControlView view;
        Tipocontrol kind;
        QLabel *label = nullptr, *note = nullptr;
        bool startsLine = false;
    };

    QWidget *makeFrame(const DialogPage::Frame &frame);
    Row makeRow(const Control &control) const;
    void placeLine(std::span<Row> rows, QGridLayout &places, int line) const;
    void alignColumns();

    Dialogo61 &m_dialogo;
    QString m_outline;
    std::vector<Row> m_rows;
};
