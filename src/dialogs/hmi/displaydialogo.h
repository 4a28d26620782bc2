#pragma once

#include "dialogs/framework/dialog.h"
#include "dialogs/hmi/format_page.h"

#include <QMap>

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
    /// Of a kind that is chosen for the first time.
    DisplayWiring firstWiring(Tipodisplay kind) const;
    void limitTypedSize();
    void Actualizadisplay();
    void showGeometry(int format);
    DisplayGeometry typedGeometry() const;
    int formatOfCursor() const;

    DisplaySettings m_display;
    /// The table has only the pins of the stored kind; those of the others come back from here.
    QMap<Tipodisplay, DisplayWiring> m_wirings;
    QString m_lines, m_perLine;                      ///< as they are typed
    std::optional<DisplayGeometry> m_storedGeometry; ///< by "Aplicar", as it was typed
    FormatPage m_formats{sistema(), prompts()};
    CellDraft m_cells{sistema()};
};
