#pragma once

#include "dialogs/framework/dialog.h"
#include "dialogs/hmi/format_page.h"

/// Sets the display up: its kind, size and pins, its formats and its effects.
class Displaydialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;
    void afterAccepting() override;

private:
    void describeGeneral(DialogPage &page);
    void chooseKind(Tipodisplay kind);
    void limitTypedSize();
    void Actualizadisplay();
    void showGeometry(int format);
    DisplayGeometry typedGeometry() const;
    int formatOfCursor() const;

    DisplaySettings m_display;
    QString m_lines, m_perLine; ///< as they are typed
    FormatPage m_formats{sistema(), prompts()};
    CellDraft m_cells{sistema()};
};
