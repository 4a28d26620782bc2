#include "shell/status_bar.h"

#include "platform/numbers.h"
#include "shell/child_area.h"
#include "shell/desk.h"
#include "widgets/child_window.h"
#include "widgets/labels.h"
#include "widgets/twips.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <QLabel>
#include <QProgressBar>

#include <utility>

namespace {

/// The panels of the status bar, from the left.
enum Panel { Mode, Pending, Position, Message, Window };
const struct {
    QString hint;
    QString room; ///< a text as wide as the panel is at least
} panels[]{
    {u"Modo de Operacion del Programa"_s, u"ASSEMBLER"_s},
    {u"Guardar  /  Compilar ( Ensamblar )  /  Insertar"_s, u"**  /  **  /  S"_s},
    {u"Dispositivo seleccionado  /  Cantidad total"_s, u"D = 000  /  000  /  00"_s},
    {u"Mensajes del programa"_s, {}},
    {u"Ventana Actual"_s, u"CONFIGURACION"_s},
};

/// What is still to be done: save, compile, assemble. An assembler text is not compiled.
QString pendingWork(const Marks &marks, bool assemblyMode) {
    const QString none = u"**"_s;
    return (marks.Modificado ? u"G"_s : none) + u"  /  "_s
           + (marks.Compilable && !assemblyMode ? u"C"_s
              : marks.Ensamblable               ? u"E"_s
                                                : none);
}

QString windowInUse(const Workbench &workbench, const ChildWindow *child) {
    switch (workbench.servicios.portOwner()) {
    case PortOwner::Plotter:
        return u"TRAZADOR GRAFICO"_s;
    case PortOwner::Grapher:
        return u"GRAFICADOR SERIAL"_s;
    case PortOwner::Terminal:
        return u"TERMINAL SERIAL"_s;
    default:
        break;
    }
    // One window shows all pages of the configuration, and one all steps of the record.
    const Nodoarbol node = currentNode(workbench);
    return upper(node.type == NodeType::Page ? node.caption
                 : child                     ? child->placeName()
                                             : QString());
}

} // namespace

StatusBar::StatusBar(QWidget *parent) : QStatusBar(parent), m_progress(new QProgressBar) {
    constexpr int margin = 90, progressWidth = 2100; // twips
    setObjectName(u"StatusBar1"_s);
    setContentsMargins(pixels(margin), 0, pixels(margin), 0);
    for (std::size_t i = 0; i < m_panels.size(); ++i) {
        const auto &[hint, room] = panels[i];
        m_panels[i] = i == Message ? new ShortenedLabel : new QLabel;
        m_panels[i]->setObjectName(u"StatusBar1_"_s + decimal(int(i) + 1));
        m_panels[i]->setTextFormat(Qt::PlainText);
        m_panels[i]->setToolTip(hint);
        m_panels[i]->setMinimumWidth(fontMetrics().horizontalAdvance(room)
                                     + fontMetrics().height());
        addWidget(m_panels[i], i == Message ? 1 : 0);
    }
    m_panels[Window]->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_panels[Window]->setIndent(fontMetrics().height());
    m_progress->setObjectName(u"Progreso"_s);
    m_progress->setMaximumWidth(pixels(progressWidth));
    m_progress->hide();
    addPermanentWidget(m_progress);
}

void StatusBar::refresh(const Desk &desk) {
    const Workbench &workbench = desk.workbench;
    const Programa61 &programa = workbench.open.programa;
    const auto *child = qobject_cast<const ChildWindow *>(desk.area.activeChild());
    const bool assemblyMode = workbench.servicios.assemblyMode;
    m_panels[Mode]->setText(assemblyMode ? u"ASSEMBLER"_s : u"BLOQUES"_s);
    m_panels[Pending]->setText(pendingWork(programa.marks, assemblyMode)
                               + (workbench.servicios.Inserta ? u"  /  I"_s : u"  /  S"_s));
    m_panels[Position]->setText(u"D = %1  /  %2  /  %3"_s.arg(workbench.cursor.Puntero)
                                    .arg(programa.Cantidadmain())
                                    .arg(workbench.undo.size()));
    m_panels[Message]->setText(workbench.servicios.Mensaje());
    if (!workbench.servicios.Mensaje().isEmpty()) // a long one has no room
        m_panels[Message]->setToolTip(Qt::convertFromPlainText(workbench.servicios.Mensaje()));
    m_panels[Window]->setText(windowInUse(workbench, child));
}

void StatusBar::keepMessage() {
    if (std::exchange(m_showsFrames, false) || !m_reading.hasExpired())
        m_reading.setRemainingTime(std::chrono::seconds(5));
}

void StatusBar::showFrame(const QString &bytes) {
    if (!m_reading.hasExpired())
        return;
    m_panels[Message]->setText(bytes);
    m_showsFrames = true;
}

void StatusBar::showProgress(int done, int total) {
    m_progress->setRange(0, total);
    m_progress->setValue(done);
    m_progress->show();
}

void StatusBar::endProgress() {
    m_progress->hide();
}
