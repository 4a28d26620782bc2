#pragma once

#include "project/place.h"
#include "widgets/child_window.h"

#include <memory>
#include <vector>

class Document;
class FormattedBox;
class QStackedLayout;
class RecordGrid;
struct Workbench;

/// The development record: a grid for each of its three steps with columns, and for the basic
/// definition two sections of the documentation, which are stored as the document editor does it.
class frmDesarrollo : public ChildWindow {
    Q_OBJECT
public:
    static constexpr int helpPage = 1046;

    explicit frmDesarrollo(Workbench &workbench);
    ~frmDesarrollo() override;

    void Frmopendev(const Place &place);
    bool hasUnstoredText() const;

    int helpContext() const override { return helpPage; }
    void deactivate() override;

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    struct Section {
        FormattedBox *box;
        std::unique_ptr<Document> document;
        bool typedIn = false;
    };

    QWidget *buildTexts();
    void loadTexts();
    void noteChange(Section &section);
    void Guardapendientes();
    void followSources();

    Workbench &m_workbench;
    RecordGrid *m_grid;
    QStackedLayout *m_steps;
    std::vector<Section> m_sections;
    bool Editando = false; ///< the texts were opened or typed in since the user last left
};
