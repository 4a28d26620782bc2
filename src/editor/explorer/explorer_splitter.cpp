#include "editor/explorer/explorer_splitter.h"

#include "editor/explorer/frmwork61.h"
#include "platform/numbers.h"
#include "platform/settings.h"
#include "widgets/twips.h"
#include "workbench/workbench.h"

#include <QShortcut>

#include <algorithm>

namespace {

const QString separatorSetting = u"Posicion Separador"_s;

// Widths of the explorer, in twips.
constexpr int narrowestDragged = 2750, narrowestLaidOut = 3000;
/// When it leaves less than `leastRoom` to the child windows, they get `lastRoom`.
constexpr int leastRoom = 3000, lastRoom = 1500;

} // namespace

ExplorerSplitter::ExplorerSplitter(Workbench &workbench, QWidget *childWindows)
    : m_settings(workbench.settings),
      m_explorer(new FrmWork61(workbench)),
      m_wanted(wholeNumber(setting(m_settings, separatorSetting))) {
    setObjectName(u"Separador"_s);
    setChildrenCollapsible(false);
    m_explorer->setMinimumWidth(pixels(narrowestDragged));
    addWidget(m_explorer);
    addWidget(childWindows);
    setStretchFactor(indexOf(childWindows), 1);
    if (m_wanted <= 0)
        m_wanted = twipsOf(m_explorer->sizeHint().width());

    connect(this, &QSplitter::splitterMoved, this, &ExplorerSplitter::keepWidth);
    connect(new QShortcut(Qt::Key_F6, this), &QShortcut::activated, m_explorer,
            &FrmWork61::Frmopenwrk);
}

void ExplorerSplitter::resizeEvent(QResizeEvent *event) {
    QSplitter::resizeEvent(event);
    m_wanted = std::max(m_wanted, narrowestLaidOut);
    Ajustaformatos();
}

void ExplorerSplitter::keepWidth(int position) {
    m_wanted = twipsOf(position);
    storeSetting(m_settings, separatorSetting, decimal(m_wanted));
    Ajustaformatos();
}

void ExplorerSplitter::Ajustaformatos() {
    const int whole = twipsOf(width()); // what the palette leaves
    const int shown = pixels(m_wanted > whole - leastRoom ? whole - lastRoom : m_wanted);
    setSizes({shown, width() - handleWidth() - shown});
}
