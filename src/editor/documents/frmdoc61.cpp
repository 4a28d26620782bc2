#include "editor/documents/frmdoc61.h"

#include "documents/document.h"
#include "editor/documents/text_box.h"
#include "editor/documents/title_label.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <QCloseEvent>
#include <QVBoxLayout>

#include <utility>

frmDoc61::frmDoc61(Workbench &workbench)
    : m_workbench(workbench),
      m_title(new TitleLabel(u"Labeldoc"_s)),
      m_box(new TextBox),
      m_keys(workbench, *m_box),
      m_document(documentOfType(workbench, {})) {
    setObjectName(u"frmDoc61"_s);
    setWindowTitle(u"Documentación"_s);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(m_title);
    layout->addWidget(m_box);
    setFocusProxy(m_box);

    connect(m_box, &TextBox::changed, this, &frmDoc61::noteChange);
    connect(m_box, &TextBox::keyPressed, this, [this](EditorKey key) {
        m_keys.run(key);
        emit m_workbench.servicios.changed(); // the menu may search again now
    });
    connect(m_box, &TextBox::menuRequested, this, &frmDoc61::exchangeWithLibrary);
    const Servicios61 *servicios = &workbench.servicios;
    connect(servicios, &Servicios61::aboutToRead, this, &frmDoc61::Guardapendientes);
    connect(servicios, &Servicios61::aboutToLeave, this, &frmDoc61::leave);
    connect(servicios, &Servicios61::changed, this, &frmDoc61::followSource);
    connect(&workbench.busy, &Busy::changed, this, &frmDoc61::followSource);
}

frmDoc61::~frmDoc61() = default;

// --- Opening

void frmDoc61::Frmopendoc(const Place &place) {
    if (!leave())
        return;
    std::unique_ptr<Document> next = documentOfType(m_workbench, place.caption);
    const RichText loaded = next->Cargatexto();
    m_document = std::move(next);
    m_place = place;
    m_entered = true;
    m_title->setText(m_document->Titulo);
    m_box->setContent(loaded, m_document->look);
    m_box->leaveMenuToOwner(shows(documentType::devices));
    setTreeKey(place.key);
}

void frmDoc61::Editaassembler() {
    setWindowTitle(u"Entorno Ensamblador"_s);
    m_title->hide();
    Frmopendoc({Place::Kind::Document, {}, documentType::assemblyMode});
}

QString frmDoc61::text() const {
    return m_box->content().text();
}

void frmDoc61::selectFirst(const QString &text) {
    const QString all = m_box->text();
    const qsizetype found =
        all.indexOf(text, 0, all.contains(text) ? Qt::CaseSensitive : Qt::CaseInsensitive);
    if (found >= 0)
        m_box->select({found, text.size()});
}

void frmDoc61::selectLine(int line) {
    m_box->selectLine(line);
    setFocus();
}

QString frmDoc61::placeName() const {
    return m_document->Titulo;
}

int frmDoc61::helpContext() const {
    return shows(documentType::assemblyMode) ? assemblyHelpPage : helpPage;
}

// --- Storing

void frmDoc61::noteChange() {
    const bool isFirst = !std::exchange(Guardar, true);
    m_entered = true;
    setTreeKey(m_place.key);
    if (shows(documentType::assemblyMode))
        edited(m_workbench, Edit::AssemblyText);
    else if (isFirst)
        emit m_workbench.servicios.changed(); // there is something to save
}

void frmDoc61::Guardapendientes() {
    if (Guardar && !m_document->asksToStore())
        store();
}

/// The flag falls first: storing tells a change, and that may lead back here.
bool frmDoc61::store() {
    Guardar = false;
    Guardar = !m_document->Descargatexto(m_box->content());
    return !Guardar;
}

bool frmDoc61::leave() {
    const bool entered = std::exchange(m_entered, false);
    if (Guardar && !store())
        return false;
    if (entered)
        m_document->userLeaves();
    if (entered && m_document->isHeld())
        reload();
    return true;
}

void frmDoc61::deactivate() {
    setTreeKey({});
    if (!m_document->asksToStore()) {
        leave();
        return;
    }
    // Not in the middle of the click that has led elsewhere.
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (Guardar && m_document->asksToStore())
                leave();
        },
        Qt::QueuedConnection);
}

/// A closed window lives on for a moment, when another program may be open already.
void frmDoc61::closeEvent(QCloseEvent *event) {
    event->setAccepted(leave());
    if (!event->isAccepted())
        return;
    disconnect(&m_workbench.servicios, nullptr, this, nullptr);
    disconnect(&m_workbench.busy, nullptr, this, nullptr);
}

// --- Changes of others

void frmDoc61::followSource() {
    if (!Guardar && !m_workbench.busy.held() && m_document->isOutdated())
        reload();
}

void frmDoc61::reload() {
    if (const RichText loaded = m_document->Cargatexto(); loaded != m_box->content())
        m_box->updateContent(loaded);
}

void frmDoc61::exchangeWithLibrary() {
    if (!exchangeDevices(m_workbench, text()))
        return;
    Guardar = false;
    reload();
}
