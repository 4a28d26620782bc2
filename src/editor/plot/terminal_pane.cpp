#include "editor/plot/terminal_pane.h"

#include "editor/plot/plot_controls.h"
#include "editor/plot/terminal_text.h"
#include "menus/terminal_menu.h"
#include "target/trace/terminal.h"
#include "target/trace/terminal_frames.h"
#include "workbench/workbench.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QTableWidget>

TerminalPane::TerminalPane(Workbench &workbench, Terminal &terminal)
    : m_workbench(workbench), m_terminal(terminal), Textterm(new TerminalText) {
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(buildFrameList());
    layout->addWidget(Textterm, 1);
    setFocusProxy(Textterm);

    connect(&terminal, &Terminal::received, Textterm, &TerminalText::add);
    connect(Textterm, &TerminalText::typed, &terminal, [&terminal](char byte) {
        terminal.send({1, byte});
    });
    connect(Textterm, &QWidget::customContextMenuRequested, this,
            [this] { Tipoterminal(m_workbench, [this] { clear(); }); });
}

void TerminalPane::clear() {
    Textterm->clear();
    Textterm->setFocus();
}

QWidget *TerminalPane::buildFrameList() {
    constexpr int listDigits = 24;
    const Sistema61 &sistema = m_workbench.open.sistema;
    auto *Gridterm = namedControl<QTableWidget>(u"Gridterm"_s, u"Tramas para enviar"_s);
    Gridterm->setColumnCount(1);
    Gridterm->setRowCount(listLength);
    Gridterm->setHorizontalHeaderLabels({u"TRAMAS NRZ"_s});
    Gridterm->setToolTip(u"Pulse Click Para Enviar Tramas"_s);
    for (int frame = 0; frame < listLength; ++frame) {
        auto *item = new QTableWidgetItem(sistema.Interfaz(frame, row::terminalFrames));
        const QString comment = sistema.Interfaz(frame, row::terminalComments);
        item->setToolTip(comment.isEmpty() ? Gridterm->toolTip() : comment);
        Gridterm->setItem(frame, 0, item);
    }
    Gridterm->horizontalHeader()->setStretchLastSection(true);
    Gridterm->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft);
    Gridterm->verticalHeader()->hide();
    Gridterm->verticalHeader()->setDefaultSectionSize(fontMetrics().height());
    Gridterm->setEditTriggers(QAbstractItemView::NoEditTriggers);
    Gridterm->setSelectionMode(QAbstractItemView::SingleSelection);
    Gridterm->setFocusPolicy(Qt::NoFocus); // the keys stay the terminal's
    Gridterm->setFixedWidth(widthOfDigits(*this, listDigits));
    const auto send = [this](const QTableWidgetItem *item) {
        m_terminal.send(Tramaserial(item->text(), m_workbench.clock()));
    };
    connect(Gridterm, &QTableWidget::itemClicked, this, send);
    connect(Gridterm, &QTableWidget::itemDoubleClicked, this, send); // the second of two clicks
    return Gridterm;
}
