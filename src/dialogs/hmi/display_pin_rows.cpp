#include "dialogs/hmi/display_pin_rows.h"

#include "dialogs/framework/dialog_page.h"
#include "dialogs/framework/optional_choice.h"
#include "names/memory.h"
#include "names/pins.h"

namespace {

const QString scanCaption = u"Puerto y Bits de Barrido"_s;
const QString negateScanCaption = u"Negar Puerto Barrido"_s;

class PinRows {
public:
    PinRows(DialogPage &page, const Sistema61 &sistema, DisplayWiring &wiring)
        : m_page(page), m_sistema(sistema), m_wiring(wiring) {}

    void lcd() {
        pin(u"Pin de Selección ENA"_s, m_wiring.selectPin);
        pin(u"Pin de Modo RS"_s, m_wiring.modePin);
        port(u"Puerto y Bits de Datos"_s, m_wiring.dataPort);
        QString &bits = m_wiring.dataBits;
        const Bound<QString> dashed(QString(bits).replace(u',', u'-'),
                                    [&bits](QString chosen) { bits = chosen.replace(u'-', u','); });
        m_page.combo(17, u"Bits de Datos"_s, {u"0-1-2-3"_s, u"3-4-5-6"_s, u"4-5-6-7"_s}, dashed)
            .unlabelled()
            .beside();
        boxes(u"Negar Salida de Datos"_s, u"Refrescar Display"_s, m_wiring.refreshes);
    }

    void clocked() {
        pin(u"Pin de Datos Seriales"_s, m_wiring.dataPin);
        pin(u"Pin de Reloj Serial"_s, m_wiring.clockPin);
    }

    void segments() {
        port(u"Puerto y Bits de Segmentos"_s, m_wiring.dataPort);
        m_page.text(2, u"Bits de Segmentos"_s, m_wiring.dataBits).unlabelled().beside();
        scan(3);
        boxes(u"Negar Puerto Segmentos"_s, negateScanCaption, m_wiring.negatesScan);
    }

    void shiftRegisters(bool two) {
        pin(u"Pin de Reloj SCK"_s, m_wiring.clockPin);
        pin(u"Pin de Datos SDT"_s, m_wiring.dataPin);
        list(u"Pin de Activación SEN"_s, orNone(Listapines(m_sistema)), m_wiring.enablePin);
        if (two)
            m_page.text(16, u"Orden de Ubicación de Dígitos"_s, m_wiring.scanBits);
        else
            scan(2);
        boxes(u"Negar Datos Seriales"_s, negateScanCaption, m_wiring.negatesScan);
    }

    void pin(const QString &caption, QString &text) { list(caption, Listapines(m_sistema), text); }
    void list(const QString &caption, const QStringList &items, QString &text) {
        m_page.combo(m_nextList++, caption, items, text);
    }
    void boxes(const QString &negateData, const QString &caption, bool &second) {
        m_page.check(0, negateData, m_wiring.negatesData);
        m_page.check(1, caption, second).beside();
    }

private:
    void port(const QString &caption, QString &name) {
        list(caption, Listapuertosbus(m_sistema), name);
    }
    void scan(int textBox) {
        port(scanCaption, m_wiring.scanPort);
        m_page.text(textBox, u"Bits de Barrido"_s, m_wiring.scanBits).unlabelled().beside();
    }

    DialogPage &m_page;
    const Sistema61 &m_sistema;
    DisplayWiring &m_wiring;
    int m_nextList = 4;
};

} // namespace

void Interfazdisplay(DialogPage &page, const Sistema61 &sistema, Tipodisplay kind,
                     DisplayWiring &wiring) {
    using enum Tipodisplay;
    if (kind != None && kind != Routine)
        page.frame();
    PinRows rows(page, sistema, wiring);
    switch (kind) {
    case Lcd:
        return rows.lcd();
    case Spi:
        rows.clocked();
        return rows.boxes(u"Negar Puerto Datos"_s, u"Negar Puerto Reloj"_s, wiring.negatesScan);
    case Sci:
        return rows.pin(u"Pin de Comunicación SCI"_s, wiring.dataPin);
    case Variable:
        return rows.list(u"Variable de Salida Display"_s, Listavariables(sistema), wiring.variable);
    case Segments:
    case Decoder:
        return rows.segments();
    case SerialSegments:
    case DoubleSerialSegments:
        return rows.shiftRegisters(kind == DoubleSerialSegments);
    case EskUlt:
        return rows.clocked();
    case EskSpi:
        rows.clocked();
        return rows.pin(u"Pin de Activación SEN"_s, wiring.selectPin);
    case EskOnewire:
        return rows.pin(u"Pin de Comunicación Serial"_s, wiring.dataPin);
    case None:
    case Routine:
        return;
    }
}
