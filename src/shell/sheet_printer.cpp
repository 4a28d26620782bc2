#include "shell/sheet_printer.h"

#include "editor/painting/printing.h"
#include "platform/whole_file.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <QBuffer>
#include <QDialogButtonBox>
#include <QFile>
#include <QPdfWriter>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>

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

bool SheetPrinter::choosePrinter(const QString &title, const QString &accepting) {
    QPrintDialog dialog(&printer(), &m_window);
    dialog.setWindowTitle(title);
    dialog.setOptions(QPrintDialog::PrintToFile | QPrintDialog::PrintShowPageSize);
    // Where the system brings a dialog of its own, its buttons are not ours to name.
    if (const auto *buttons = dialog.findChild<QDialogButtonBox *>({}, Qt::FindDirectChildrenOnly))
        buttons->button(QDialogButtonBox::Ok)->setText(accepting);
    return dialog.exec() == QDialog::Accepted;
}

void SheetPrinter::Configurarimpresora() {
    choosePrinter(u"Configurar Impresora"_s, u"Aceptar"_s);
}

/// Without any printer the user can still name a file; that of an earlier sheet is not written over
/// unless he says so.
bool SheetPrinter::hasTarget() {
    const QString file = printer().outputFileName();
    return file.isEmpty() ? !printer().printerName().isEmpty() : !QFile::exists(file);
}

bool SheetPrinter::print(const Nodoarbol &sheet) {
    const QString title = u"Zelvatronic        "_s + sheet.caption;
    const QString file = printer().outputFileName();
    if (file.isEmpty()) {
        printer().setDocName(sheet.caption);
        return printSheet(printer(), m_workbench.open, sheet.segment, title);
    }
    // QPrinter doesn't tell when the disk is full.
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    QPdfWriter paper(&pdf);
    paper.setTitle(sheet.caption);
    paper.setResolution(printer().resolution());
    paper.setPageLayout(printer().pageLayout());
    return printSheet(paper, m_workbench.open, sheet.segment, title) && writeFile(file, pdf.data());
}

void SheetPrinter::Imprimir() {
    if (!hasTarget() && !choosePrinter(u"Imprimir"_s, u"Imprimir"_s))
        return;
    if (print(currentNode(m_workbench)))
        m_workbench.servicios.Mensaje(trim(u"HOJA IMPRESA  "_s + printer().outputFileName()));
    else
        m_workbench.prompts.message(
            {.text = u"No se Pudo Imprimir la Hoja"_s, .icon = Prompts::Icon::Exclamation});
}
