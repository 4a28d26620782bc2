#include "editor/documents/frmdesarrollo.h"

#include "documents/document.h"
#include "editor/documents/formatted_box.h"
#include "editor/documents/record_grid.h"
#include "editor/documents/title_label.h"
#include "project/development_record.h"
#include "widgets/twips.h"
#include "workbench/workbench.h"

#include <QStackedLayout>
#include <QVBoxLayout>

#include <algorithm>
#include <utility>

frmDesarrollo::frmDesarrollo(Workbench &workbench)
    : m_workbench(workbench), m_grid(new RecordGrid(workbench)), m_steps(new QStackedLayout(this)) {
    constexpr int leastWidth = 2000; // twips
    setObjectName(u"frmDesarrollo"_s);
    setMinimumWidth(pixels(leastWidth));
    m_sections.push_back(
        {new FormattedBox(u"RichTextaut"_s, u"Equipo desarrollador"_s), developersText(workbench)});
    m_sections.push_back({new FormattedBox(u"RichTextdev"_s, u"Requerimiento básico"_s),
                          requirementText(workbench)});
    m_steps->addWidget(m_grid);
    m_steps->addWidget(buildTexts());

    for (Section &section : m_sections)
        connect(section.box, &QTextEdit::textChanged, this, [&, this] { noteChange(section); });
    const Servicios61 *servicios = &workbench.servicios;
    connect(servicios, &Servicios61::aboutToRead, this, &frmDesarrollo::Guardapendientes);
    connect(servicios, &Servicios61::aboutToLeave, this, &frmDesarrollo::deactivate);
    connect(servicios, &Servicios61::changed, this, &frmDesarrollo::followSources);
}

frmDesarrollo::~frmDesarrollo() = default;

QWidget *frmDesarrollo::buildTexts() {
    constexpr int teamHeight = 1695; // twips
    auto *texts = new QWidget;
    auto *layout = new QVBoxLayout(texts);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    for (const Section &section : m_sections) {
        layout->addWidget(
            new TitleLabel(u"Label"_s + section.box->objectName(), section.box->accessibleName()));
        layout->addWidget(section.box);
    }
    m_sections.front().box->setFixedHeight(pixels(teamHeight));
    texts->setFocusProxy(m_sections.front().box);
    return texts;
}

void frmDesarrollo::Frmopendev(const Place &place) {
    deactivate();
    setWindowTitle(u"Desarrollo   [ "_s + place.caption + u" ]"_s);
    const RecordStep *step = recordStep(place.key);
    if (step)
        m_grid->showStep(*step);
    else
        loadTexts();
    m_steps->setCurrentIndex(step ? 0 : 1);
    setFocusProxy(m_steps->currentWidget());
    setTreeKey(place.key);
}

// --- The two texts

void frmDesarrollo::loadTexts() {
    Editando = true;
    for (const Section &section : m_sections)
        section.box->setContent(section.document->Cargatexto());
}

void frmDesarrollo::noteChange(Section &section) {
    Editando = true;
    if (!std::exchange(section.typedIn, true))
        emit m_workbench.servicios.changed(); // there is something to save
}

bool frmDesarrollo::hasUnstoredText() const {
    return std::ranges::any_of(m_sections, &Section::typedIn);
}

void frmDesarrollo::Guardapendientes() {
    m_grid->storeTyped();
    for (Section &section : m_sections)
        if (std::exchange(section.typedIn, false))
            section.document->Descargatexto(section.box->content());
}

void frmDesarrollo::deactivate() {
    Guardapendientes();
    if (std::exchange(Editando, false))
        for (const Section &section : m_sections)
            section.document->userLeaves();
}

/// A closed window lives on for a moment, when another program may be open already.
void frmDesarrollo::closeEvent(QCloseEvent *) {
    deactivate();
    disconnect(&m_workbench.servicios, nullptr, this, nullptr);
}

void frmDesarrollo::followSources() {
    for (const Section &section : m_sections)
        if (!section.typedIn && section.document->isOutdated())
            section.box->setContent(section.document->Cargatexto());
}
