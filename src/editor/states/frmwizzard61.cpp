#include "editor/states/frmwizzard61.h"

#include "editor/states/state_picture.h"
#include "platform/numbers.h"
#include "platform/settings.h"
#include "tasks/sequences.h"
#include "widgets/twips.h"
#include "workbench/workbench.h"

#include <QAction>
#include <QClipboard>
#include <QGuiApplication>
#include <QScrollArea>
#include <QVBoxLayout>

namespace {

QString diagramSettingKey(QStringView measure) {
    return u"Zelvatronic Wizzard_%1"_s.arg(measure);
}

} // namespace

frmWizzard61::frmWizzard61(Workbench &workbench)
    : m_workbench(workbench), m_picture(new StatePicture) {
    setObjectName(u"frmWizzard61"_s);
    setWindowTitle(u"Asistente"_s);

    auto *view = new QScrollArea;
    view->setAccessibleName(u"Diagrama de estados"_s);
    view->setFrameShape(QFrame::NoFrame);
    view->setWidgetResizable(true);
    view->setWidget(m_picture);
    setFocusProxy(view);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(view);

    setContextMenuPolicy(Qt::ActionsContextMenu);
    addAction(u"Copiar Imagen"_s, this, [this] {
        QGuiApplication::clipboard()->setImage(m_picture->image());
    })->setObjectName(u"Copiarimagen"_s);

    connect(&workbench.servicios, &Servicios61::sheetChanged, this, &frmWizzard61::Dibujagrupos);
}

void frmWizzard61::Iniciamenu(const QString &key) {
    m_sequence = sequenceOfKey(key).value_or(m_sequence);
    Dibujagrupos();
}

void frmWizzard61::Dibujagrupos() {
    const ProgramDocument &open = m_workbench.open;
    m_picture->setSequence(nameOfSequence(open.sistema, m_sequence),
                           Recogeestados(open.sistema, open.programa, m_sequence));
}

QRect frmWizzard61::storedPlace() const {
    const auto stored = [this](QStringView measure, int twips) {
        return pixels(
            wholeNumber(setting(m_workbench.settings, diagramSettingKey(measure), decimal(twips))));
    };
    return {stored(u"Left", 1000), stored(u"Top", 1000), stored(u"Width", 12000),
            stored(u"Height", 8000)};
}

void frmWizzard61::closeEvent(QCloseEvent *event) {
    const auto store = [this](QStringView measure, int length) {
        storeSetting(m_workbench.settings, diagramSettingKey(measure),
                     decimal(length * twipsPerPixel));
    };
    if (const QWidget *frame = parentWidget();
        frame && !frame->isMinimized() && !frame->isMaximized()) {
        store(u"Left", frame->x());
        store(u"Top", frame->y());
        store(u"Width", frame->width());
        store(u"Height", frame->height());
    }
    ChildWindow::closeEvent(event);
}
