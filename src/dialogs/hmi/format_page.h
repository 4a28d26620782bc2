#pragma once

#include "dialogs/hmi/formatovisualizacion.h"
#include "peripherals/display_settings.h"

#include <QHash>

#include <functional>

class DialogPage;
class Prompts;

/// The page of the display's dialog on which its formats are composed, one at a time.
class FormatPage {
public:
    FormatPage(Sistema61 &sistema, Prompts &prompts) : m_sistema(sistema), m_prompts(prompts) {}

    /// Makes the cells anew and shows a format in them.
    void build(const DisplayGeometry &geometry, bool sevenSegments, int format);
    /// What is composed for another display than the stored one is stored together with its own.
    void describe(DialogPage &page, const std::function<void()> &storeDisplay);
    /// Keeps the format that is shown, unless that would only cut it short, and carries the others
    /// over to the display that was built.
    void store();

private:
    /// A text, and the display that it has its lines on.
    struct Composed {
        QString text;
        DisplayGeometry geometry;
    };

    void describeKinds(DialogPage &page);
    void show(int format);
    Composed carriedOver(int format) const;
    void Asignaformatos(int format, const QString &text);
    void add();
    bool fitsStoredDisplay() const;
    bool isAnotherOne() const;
    QString composed() const;

    Sistema61 &m_sistema;
    Prompts &m_prompts;
    Formatovisualizacion m_editor;
    DisplayGeometry m_geometry;
    int Plantilla = 0;
    bool m_isErased = false;          ///< by the user, to begin with another text
    std::optional<QString> m_cutText; ///< what the cells took of a format that is too long
    /// Those that were composed here, or had no room on the display that was stored.
    QHash<int, Composed> m_composed;
};
