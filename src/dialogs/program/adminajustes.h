#pragma once

#include "platform/deferred_event.h"

class Dialogo61;

/// Gives the dialog window to the production adjustments whenever they are shown and no other
/// dialog has it: when a program has been opened, and when a dialog has closed.
class Adminajustes : public QObject {
public:
    /// Lives as long as `dialogo`.
    explicit Adminajustes(Dialogo61 &dialogo);

private:
    void reviewSoon();
    void review();

    Dialogo61 &m_dialogo;
    DeferredEvent m_review; ///< what follows a dialog, or an opening, comes first
};
