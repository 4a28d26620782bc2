#include "shell/help_window.h"

#include "editor/configgrid/frminterfaz.h"
#include "editor/documents/frmdesarrollo.h"
#include "editor/documents/frmdoc61.h"
#include "editor/plot/frmplot61.h"
#include "editor/sheet/frmtarea.h"
#include "editor/states/frmwizzard61.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "shell/device_help.h"
#include "widgets/twips.h"
#include "widgets/window_size.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QRegularExpression>
#include <QSplitter>
#include <QTextBrowser>
#include <QTextTable>
#include <QVBoxLayout>

#include <algorithm>

namespace {

const QString devicesFile = u"dispositivos.md"_s;

struct Page {
    int context;
    QString title, file;
};

/// Listed by the name that the explorer gives it, indented below the page on all of them.
Page ofGrid(QStringView key, const QString &name, const QString &file) {
    return {frmInterfaz::helpPageOf(key), u"    "_s + name, u"pagina_%1.md"_s.arg(file)};
}

const Page pages[]{
    {HelpWindow::contents, u"Primeros pasos"_s, u"primeros_pasos.md"_s},
    {1020, u"La ventana principal"_s, u"ventana.md"_s},
    {1025, u"El explorador"_s, u"explorador.md"_s},
    {1028, u"Operandos y nombres"_s, u"operandos.md"_s},
    {frmTarea::helpPage, u"Dibujar"_s, u"dibujar.md"_s},
    {1110, u"Los dispositivos"_s, devicesFile},
    {1029, u"Buscar"_s, u"buscar.md"_s},
    {1030, u"Programas"_s, u"programas.md"_s},
    {1610, u"Tareas e interrupciones"_s, u"tareas.md"_s},
    {frmWizzard61::helpPage, u"Secuencias y estados"_s, u"secuencias.md"_s},
    {2100, u"Componentes y librerías"_s, u"componentes.md"_s},
    {1040, u"Plantillas y versiones"_s, u"plantillas_y_versiones.md"_s},
    {frmDoc61::helpPage, u"Documentos y textos"_s, u"documentos.md"_s},
    {frmDesarrollo::helpPage, u"El registro del desarrollo"_s, u"desarrollo.md"_s},
    {1047, u"Rutinas y dispositivos en assembler"_s, u"rutinas.md"_s},
    {1050, u"Generar ASM y HEX"_s, u"generar.md"_s},
    {frmDoc61::assemblyHelpPage, u"Paquete en Assembler"_s, u"assembler.md"_s},
    {1810, u"Los diálogos"_s, u"dialogos.md"_s},
    {1820, u"Banderas, entradas y salidas"_s, u"entradas_y_salidas.md"_s},
    {1822, u"Relojes y pulsos"_s, u"relojes_y_pulsos.md"_s},
    {1824, u"Los temporizadores"_s, u"temporizadores.md"_s},
    {1826, u"Entradas análogas"_s, u"entradas_analogas.md"_s},
    {1802, u"Propiedades de un dispositivo"_s, u"propiedades.md"_s},
    {1803, u"Configuraciones generales"_s, u"configuraciones.md"_s},
    {1804, u"Ajustes de producción"_s, u"ajustes.md"_s},
    {1800, u"El display"_s, u"display.md"_s},
    {1830, u"El teclado"_s, u"teclado.md"_s},
    {1891, u"Datos en la flash"_s, u"datos_en_flash.md"_s},
    {1892, u"Reloj y protecciones"_s, u"reloj_y_protecciones.md"_s},
    {1872, u"Puerto serial"_s, u"puerto_serial.md"_s},
    {1873, u"Tramas del puerto serial"_s, u"tramas_seriales.md"_s},
    {1874, u"Puerto SPI"_s, u"spi.md"_s},
    {1876, u"Bus I2C"_s, u"i2c.md"_s},
    {1878, u"Línea serial NRZ"_s, u"nrz.md"_s},
    {1801, u"Generador de funciones"_s, u"funciones.md"_s},
    {1090, u"Grabar el microcontrolador"_s, u"grabar.md"_s},
    {1091, u"Ver los valores en la hoja"_s, u"trazado.md"_s},
    {1092, u"Trazador gráfico y graficador serial"_s, u"graficas.md"_s},
    {frmPlot61::terminalHelp, u"El terminal serial"_s, u"terminal.md"_s},
    {1070, u"Importar segmentos"_s, u"importar.md"_s},
    {1085, u"Tutoriales"_s, u"tutoriales.md"_s},
    {1080, u"Teclas"_s, u"teclas.md"_s},
    {frmInterfaz::helpPage, u"Las páginas de configuración"_s, u"configuracion.md"_s},
    ofGrid(u"X1", u"Opciones_del_Entorno"_s, u"entorno"_s),
    ofGrid(u"B1", u"Esquema"_s, u"esquema"_s),
    ofGrid(u"B2", u"Eventos"_s, u"eventos"_s),
    ofGrid(u"E1", u"Numérico"_s, u"numerico"_s),
    ofGrid(u"E6", u"E/S_Digital"_s, u"digital"_s),
    ofGrid(u"E5", u"Análogo"_s, u"analogo"_s),
    ofGrid(u"E2", u"Display"_s, u"display"_s),
    ofGrid(u"E3", u"Teclado"_s, u"teclado"_s),
    ofGrid(u"E4", u"Serial_SCI"_s, u"serial_sci"_s),
    ofGrid(u"E7", u"Serial_SPI"_s, u"serial_spi"_s),
    ofGrid(u"E11", u"Serial_I2C"_s, u"serial_i2c"_s),
    ofGrid(u"E12", u"Serial_SC2"_s, u"serial_sc2"_s),
    ofGrid(u"E10", u"Serial_USB"_s, u"serial_usb"_s),
    ofGrid(u"E9", u"Ondulador"_s, u"ondulador"_s),
    ofGrid(u"E8", u"Especiales"_s, u"especiales"_s),
    ofGrid(u"C2", u"Estructura"_s, u"estructura"_s),
    ofGrid(u"C1", u"Recursos"_s, u"recursos"_s),
    ofGrid(u"C3", u"Estados"_s, u"estados"_s),
    ofGrid(u"C4", u"Tareas"_s, u"tareas"_s),
    ofGrid(u"C5", u"Funcionales"_s, u"funcionales"_s),
    ofGrid(u"G1", u"Editables"_s, u"editables"_s),
    ofGrid(u"C6", u"Ajustes"_s, u"ajustes"_s),
    ofGrid(u"D2", u"Constantes_A y Constantes_B"_s, u"constantes"_s),
    ofGrid(u"D1", u"Ram_Directa"_s, u"ram_directa"_s),
    ofGrid(u"D3", u"Booleanos"_s, u"booleanos"_s),
    ofGrid(u"D4", u"Ram_Vectores"_s, u"ram_vectores"_s),
    ofGrid(u"G3", u"Definiciones"_s, u"definiciones"_s),
    ofGrid(u"F2", u"T_Fijas_A, T_Fijas_B y T_Fijas_C"_s, u"tablas"_s),
    ofGrid(u"F3", u"Formatos"_s, u"formatos"_s),
    ofGrid(u"F7", u"Planillas"_s, u"planillas"_s),
    ofGrid(u"F4", u"T_Flash_A y T_Flash_B"_s, u"flash"_s),
    ofGrid(u"G4", u"Información"_s, u"informacion"_s),
    ofGrid(u"G2", u"Tramas_NRZ"_s, u"tramas_nrz"_s),
};

QUrl addressOf(const QString &file) {
    return QUrl(u"qrc:/help/"_s + file);
}

QString writtenPage(const QString &file, const Componentes62 &componentes) {
    const QString text = QString::fromUtf8(readFile(u":/help/"_s + file).value_or(QByteArray()));
    return file == devicesFile ? text + deviceLinks(componentes) : text;
}

/// Makes the pages and pictures of the devices when they are asked for.
class PageBrowser : public QTextBrowser {
public:
    explicit PageBrowser(const Componentes62 &componentes) : m_componentes(componentes) {}

    QVariant loadResource(int type, const QUrl &address) override {
        static const QRegularExpression ofDevice(uR"(^dispositivo_(\d+)(?:_(\d+))?)"_s);
        const QString file = address.fileName();
        const QRegularExpressionMatch match = ofDevice.match(file);
        const int device = wholeNumber(match.captured(1)), form = wholeNumber(match.captured(2));
        if (type == QTextDocument::MarkdownResource)
            return device > 0 ? devicePage(m_componentes, device)
                              : writtenPage(file, m_componentes);
        return device > 0 ? QVariant(deviceFormPicture(m_componentes, device, form, *this))
                          : QTextBrowser::loadResource(type, address);
    }

private:
    const Componentes62 &m_componentes;
};

/// Markdown cannot ask for it.
void shapeTables(const QTextBrowser &browser) {
    constexpr qreal padding = 4, margin = 8;
    for (QTextFrame *frame : browser.document()->rootFrame()->childFrames())
        if (auto *table = qobject_cast<QTextTable *>(frame)) {
            QTextTableFormat format = table->format();
            format.setBorderCollapse(true);
            format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
            format.setBorderBrush(browser.palette().brush(QPalette::Disabled, QPalette::Text));
            format.setCellPadding(padding);
            format.setTopMargin(margin);
            format.setBottomMargin(margin);
            table->setFormat(format);
        }
}

/// Every word of the search stands somewhere in the text.
bool matches(const QString &text, const QStringList &words) {
    return std::all_of(words.begin(), words.end(), [&](const QString &word) {
        return text.contains(word, Qt::CaseInsensitive);
    });
}

} // namespace

HelpWindow::HelpWindow(const Componentes62 &componentes, QWidget *parent)
    : QWidget(parent, Qt::Window),
      m_componentes(componentes),
      m_search(new QLineEdit),
      m_pages(new QListWidget),
      m_text(new PageBrowser(componentes)) {
    setObjectName(u"Ayudaenlinea"_s);
    setWindowTitle(u"Ayuda de Zelvatronic"_s);
    m_search->setObjectName(u"Busquedaayuda"_s);
    m_search->setPlaceholderText(u"Buscar en la ayuda"_s);
    m_search->setClearButtonEnabled(true);
    m_search->setAccessibleName(m_search->placeholderText());
    m_pages->setObjectName(u"Indiceayuda"_s);
    m_pages->setAccessibleName(u"Páginas de la ayuda"_s);
    m_pages->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // a long title is shortened
    m_text->setObjectName(u"Textoayuda"_s);
    m_text->setAccessibleName(u"Texto de la ayuda"_s);
    constexpr qreal textMargin = 16;
    m_text->document()->setDocumentMargin(textMargin);
    for (const Page &page : pages)
        m_pages->addItem(page.title);

    auto *index = new QWidget;
    auto *column = new QVBoxLayout(index);
    column->setContentsMargins({});
    column->addWidget(m_search);
    column->addWidget(m_pages);
    auto *both = new QSplitter;
    both->addWidget(index);
    both->addWidget(m_text);
    both->setStretchFactor(1, 1);
    auto *all = new QVBoxLayout(this);
    all->addWidget(both);

    constexpr int width = 13500, height = 9000, indexWidth = 3600;
    resizeOnScreen(*this, {pixels(width), pixels(height)});
    both->setSizes({pixels(indexWidth), pixels(width - indexWidth)});

    connect(m_search, &QLineEdit::textChanged, this, &HelpWindow::listMatches);
    connect(m_pages, &QListWidget::currentRowChanged, this, &HelpWindow::openListed);
    connect(m_text, &QTextBrowser::sourceChanged, this, &HelpWindow::select);
    connect(m_text, &QTextBrowser::sourceChanged, this, [this] { shapeTables(*m_text); });
    m_pages->setCurrentRow(0);
}

void HelpWindow::showPage(int context) {
    const auto *page = std::find_if(std::begin(pages), std::end(pages),
                                    [=](const Page &p) { return p.context == context; });
    const int device = deviceOfContext(context);
    m_text->setSource(addressOf(device > 0                ? devicePageName(device)
                                : page == std::end(pages) ? pages[0].file
                                                          : page->file));
    bringUp();
    m_text->setFocus();
}

void HelpWindow::showIndex() {
    m_search->clear();
    bringUp();
    m_pages->setFocus();
}

void HelpWindow::showSearch() {
    bringUp();
    m_search->setFocus();
    m_search->selectAll();
}

void HelpWindow::keyPressEvent(QKeyEvent *event) {
    if (event->key() == Qt::Key_Escape)
        close();
    else
        QWidget::keyPressEvent(event);
}

void HelpWindow::bringUp() {
    show();
    raise();
    activateWindow();
}

void HelpWindow::listMatches(const QString &typed) {
    const QStringList words = typed.split(u' ', Qt::SkipEmptyParts);
    int first = -1;
    for (int row = m_pages->count() - 1; row >= 0; --row) {
        const bool listed = matches(writtenPage(pages[row].file, m_componentes), words);
        m_pages->item(row)->setHidden(!listed);
        if (listed)
            first = row;
    }
    if (first >= 0 && !words.isEmpty()
        && (!m_pages->currentItem() || m_pages->currentItem()->isHidden()))
        m_pages->setCurrentRow(first);
}

void HelpWindow::openListed(int row) {
    if (row >= 0 && m_text->source() != addressOf(pages[row].file))
        m_text->setSource(addressOf(pages[row].file));
}

void HelpWindow::select(const QUrl &shown) {
    const QSignalBlocker silent(m_pages);
    const auto *page = std::ranges::find(pages, shown.fileName(), &Page::file);
    m_pages->setCurrentRow(page == std::end(pages) ? -1 : int(page - pages)); // none lists a device
}
