#pragma once

#include <functional>

class Dialogo61;
class QWidget;
struct Control;

/// The widget of one control. It reports edits to the dialog by the control's name, which it bears.
struct ControlView {
    QWidget *widget = nullptr;
    bool needsLabel = false;                      ///< it does not show its caption itself
    std::function<void(const Control &)> present; ///< silently, and only what differs
    /// Hands over what is being typed. True: the user should see what came of it.
    std::function<bool()> finish = {};
};

ControlView makeControlView(const Control &control, Dialogo61 &dialogo);
