#pragma once

#include "dialogs/framework/dialog.h"

/// The connection assistant: which port leads to the programmer, and the options of burning. Its
/// buttons and four of its lists act at once; see link_actions.h.
class Conexiondialogo : public Dialog {
public:
    using Dialog::Dialog;

    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;
    bool mayClose() override;

private:
    enum class Trim { Automatic, Manual };

    void describeConnection(DialogPage &page);
    void describePortOptions(DialogPage &page);
    void describePort(DialogPage &page);
    void describeUserMode(DialogPage &page);
    void describeMonitorMode(DialogPage &page);
    /// What an action does finds the options as they are shown, and the pages show what it did.
    void act(const std::function<void()> &action);

    CellDraft m_cells{sistema()};
    bool m_rts = false, m_dtr = false, m_supplyByHand = false;
    bool m_savesForUserMode = false, m_savesForMonitorMode = false;
    Trim m_trimKind = Trim::Automatic;
    int m_trim = 0, m_offTime = 0;
};
