#include "shell/sheet_printer.h"

#include "editor/painting/printing.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <QPrintDialog>
#include <QPrinter>

SheetPrinter::SheetPrinter(Workbench &workbench, QWidget &window)
    : QObject(&window), m_workbench(workbench), m_window(window) {}

SheetPrinter::~SheetPrinter() = default;

QPrinter &SheetPrinter::printer() {
    constexpr qreal margin = 15;
    if (!m_printer) {
        m_printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        m_printer->setColorMode(QPrinter::Color);
        m_printer->setPageMargins({margin, margin, margin, margin}, QPageLayout::Millimeter);
    }
    return *m_printer;
}

bool SheetPrinter::Configurarimpresora() {
    QPrintDialog dialog(&printer(), &m_window);
    dialog.setWindowTitle(u"Configurar Impresora"_s);
    dialog.setOptions(QPrintDialog::PrintToFile | QPrintDialog::PrintShowPageSize);
    return dialog.exec() == QDialog::Accepted;
}

void SheetPrinter::Imprimir() {
    // Without any printer the user can still name a file.
    if (printer().printerName().isEmpty() && printer().outputFileName().isEmpty()
        && !Configurarimpresora())
        return;
    const Nodoarbol node = currentNode(m_workbench);
    printer().setDocName(node.caption);
    if (printSheet(printer(), m_workbench.open, node.segment,
                   u"Zelvatronic        "_s + node.caption))
        m_workbench.servicios.Mensaje(trim(u"HOJA IMPRESA  "_s + printer().outputFileName()));
    else
        m_workbench.prompts.message(
            {.text = u"No se Pudo Imprimir la Hoja"_s, .icon = Prompts::Icon::Exclamation});
}
