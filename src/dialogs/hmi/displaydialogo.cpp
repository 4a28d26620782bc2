#include "dialogs/hmi/displaydialogo.h"

#include "build/resources/display.h"
#include "dialogs/framework/optional_choice.h"
#include "dialogs/hmi/display_pin_rows.h"
#include "dialogs/hmi/display_resource_pages.h"
#include "dialogs/operands/scan_group_row.h"
#include "model/configuration/defaults.h"
#include "names/flags.h"
#include "names/routines.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

namespace {

const QStringList displayKinds =
    u"Ninguno,LCD Textual,Serial SPI,Serial SCI,Salida a Variable,Siete Segmentos,"
    "Decodifica 7 Seg.,Serial 7 Seg.,Doble Serial 7 Seg.,Rutina exclusiva, Esk_Ult, Esk_Spi,"
    " Esk_Onewire"_s.split(u',');

} // namespace

bool Displaydialogo::load() {
    m_cells.forget();
    m_display = Calculadisplay(sistema());
    if (m_display.kind == Tipodisplay::Variable && m_display.wiring.variable.isEmpty()) {
        tell(u"Debe Asignar La Variable de RAM"_s);
        sistema().set(ChosenDisplay::lengthCell(DisplayType::Variable), {});
        m_display.kind = Tipodisplay::None;
    }
    showGeometry(formatOfCursor());
    return true;
}

int Displaydialogo::formatOfCursor() const {
    const Programa61 &programa = workbench().open.programa;
    const int row = workbench().cursor.Puntero;
    if (programa.Main(Programa61::Instruction, row) != u"VSBONNNN_")
        return 0;
    const int format = formatOfOperand(programa.Main(Programa61::OperandValue + 1, row));
    return format >= 0 && format < formatCount ? format : 0;
}

bool Displaydialogo::store() {
    if (m_display.kind != Tipodisplay::None)
        tellIfStaysOff(workbench(), group::display, m_display.group);
    m_formats.store();
    m_storedGeometry = m_display.geometry = typedGeometry();
    writeDisplay(sistema(), m_display);
    m_cells.store();
    Pordefecto(sistema(), workbench().libraries);
    return true;
}

void Displaydialogo::afterAccepting() {
    emit workbench().servicios.releaseAtCursor();
}

void Displaydialogo::describe(Dialogo61 &dialogo) {
    const auto page = [&dialogo](const QString &tab, int applyButton = 0) -> DialogPage & {
        DialogPage &added = dialogo.page(tab, u"Configuración de Recursos de Visualización"_s);
        if (applyButton > 0)
            added.command(applyButton, u"Aplicar"_s, [&dialogo] { dialogo.Aplicar(); });
        return added;
    };
    describeGeneral(page(u"General"_s, 4));
    m_formats.describe(page(u"Formatos"_s), [&dialogo] { dialogo.Aplicar(); });
    describeDisplayResources(page(u"Recursos"_s, 3), sistema(), m_cells);
    describeDisplayEffects(page(u"Efectos"_s, 3), sistema(), m_cells);
    describeDecimalPoints(page(u"Puntos"_s), m_cells, Sietesegmentos(m_display.kind));
}

void Displaydialogo::describeGeneral(DialogPage &page) {
    scanGroupRow(page, workbench(), u"Velocidad de Barrido"_s, m_display.group);
    page.combo(1, u"Tipo de Display"_s, displayKinds,
               Bound<int>(int(m_display.kind),
                          [this](int kind) { chooseKind(Tipodisplay(std::max(0, kind))); }));
    const auto size = [&](int index, const QString &caption, QString &typed) {
        page.text(index, caption, typed).then([this] { limitTypedSize(); }).whenTyped([this] {
            Actualizadisplay();
        });
    };
    size(1, u"Cantidad de Líneas"_s, m_lines);
    size(0, u"Cantidad Caracteres / Línea"_s, m_perLine);

    page.frame();
    DisplayWiring &wiring = m_display.wiring;
    const bool hasBacklight = m_display.kind == Tipodisplay::EskSpi;
    if (!hasBacklight)
        page.combo(2, u"Rutina de Salida"_s, orNone(Listarutinas(sistema())), wiring.routine);
    page.combo(3, hasBacklight ? u"Bandera Backlight Lcd"_s : u"Bandera Cambio Rutina"_s,
               orNone(Listabanderas(sistema())), wiring.routineFlag);

    Interfazdisplay(page, sistema(), m_display.kind, wiring);
}

void Displaydialogo::chooseKind(Tipodisplay kind) {
    m_wirings[m_display.kind] = m_display.wiring;
    m_display.wiring = m_wirings.contains(kind) ? m_wirings[kind] : firstWiring(kind);
    m_display.kind = kind;
    m_display.geometry = typedGeometry();
    if (m_storedGeometry && m_display.geometry == Calculadisplay(sistema()).geometry)
        m_display.geometry = *m_storedGeometry; // of which the last kind may have had less
    showGeometry(0);
}

DisplayWiring Displaydialogo::firstWiring(Tipodisplay kind) const {
    DisplayWiring wiring = readDisplayWiring(sistema());
    wiring.routine = m_display.wiring.routine;
    wiring.routineFlag = m_display.wiring.routineFlag;
    if (!offersNegation(kind))
        wiring.negatesData = wiring.negatesScan = false;
    if (kind == Tipodisplay::EskUlt) {
        wiring.clockPin = pinText(u"B0"_s);
        wiring.dataPin = pinText(u"B1"_s);
    }
    return wiring;
}

void Displaydialogo::limitTypedSize() {
    constexpr int mostCharacters = 100;
    if (number(m_lines) * number(m_perLine) > mostCharacters) {
        m_lines = u"2"_s;
        m_perLine = u"16"_s;
        Actualizadisplay();
    }
}

DisplayGeometry Displaydialogo::typedGeometry() const {
    return DisplayGeometry::within(wholeNumber(m_lines), wholeNumber(m_perLine));
}

void Displaydialogo::Actualizadisplay() {
    m_display.geometry = typedGeometry();
    showGeometry(0);
}

void Displaydialogo::showGeometry(int format) {
    m_lines = decimal(m_display.geometry.Cantidadlineas);
    m_perLine = decimal(m_display.geometry.Caracteresporlinea);
    m_formats.build(m_display.geometry, Sietesegmentos(m_display.kind), format);
}
