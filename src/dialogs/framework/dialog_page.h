#pragma once

#include "dialogs/framework/bound.h"
#include "dialogs/framework/control.h"

#include <deque>
#include <optional>

/// A page of a dialog: frames one below the other, each with its lines of controls, in the order in
/// which they are described. The window finds their places.
///
/// The first argument of a row is the control's index among those of its kind. A control that is
/// not wanted now is left out; one that stands on several pages is described on each.
class DialogPage {
public:
    struct Frame {
        QString title;
        std::deque<Control> controls = {};
    };

    DialogPage(QString tabCaption, QString windowCaption, Control::Action applyDialog)
        : tab(std::move(tabCaption)),
          caption(std::move(windowCaption)),
          m_applyDialog(std::move(applyDialog)) {}

    /// Starts the next frame. The first one starts by itself.
    void frame(const QString &title = {}) { frames.push_back({title}); }

    Control &text(int index, const QString &label, const Bound<QString> &bound);
    /// A text that can only be read.
    Control &shown(int index, const QString &label, const QString &content);
    Control &label(int index, const QString &content);
    /// Bound to the position of the item, -1 for none.
    Control &combo(int index, const QString &label, const QStringList &items,
                   const Bound<int> &position);
    /// Bound to the item's text, of "(NAME) = 5" to "(NAME)". A text that is no item is shown too.
    Control &combo(int index, const QString &label, const QStringList &items,
                   const Bound<QString> &item);
    Control &check(int index, const QString &label, const Bound<bool> &ticked);
    /// On while `chosen` is `value`. A click on it is an edit even then.
    Control &option(int index, const QString &label, const Bound<int> &chosen, int value);
    Control &value(int index, const QString &label, const ValueLimits &limits,
                   const Bound<int> &bound);
    /// Shows a name; its button runs `choose`, which opens a menu and keeps what is picked.
    Control &list(int index, const QString &label, const QString &name, Control::Action choose);
    Control &button(int index, const QString &label, Control::Action press);
    Control &grid(int index, const QString &spokenName, GridContent content,
                  std::function<void(int row, int column)> press = {});
    /// A click on a cell runs `point`, a key `takeKey`.
    Control &display(int index, const QString &spokenName, CharacterCells content,
                     std::function<void(int cell)> point,
                     std::function<void(const CellKey &)> takeKey);

    /// A button beside "Aceptar", while this page is shown.
    Control &command(int index, const QString &label, Control::Action press);
    /// "Aplicar", which stores the dialog and loads it again, unless it is given something else to
    /// do.
    Control &apply(Control::Action instead = {});

    Control &Ubicacontrol(Control control);
    const Control *find(const QString &name) const;

    QString tab;     ///< empty in a dialog of one page
    QString caption; ///< of the window
    std::deque<Frame> frames;
    std::deque<Control> commands;

private:
    Control::Action m_applyDialog;
};
