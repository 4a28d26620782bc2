#include "menus/grid_pickers.h"

#include "build/resources/own_clock.h"
#include "build/resources/serial.h"
#include "build/resources/state_machines.h"
#include "build/resources/trace_map.h"
#include "dialogs/operands/traceable_names.h"
#include "grid/cell_pickers.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "grid/reference_paste.h"
#include "menus/grid_sampler.h"
#include "menus/grid_sources.h"
#include "model/configuration/letter_lists.h"
#include "model/program/pin_options.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "target/programmer/firmware_type.h"
#include "workbench/grid_editing.h"
#include "workbench/workbench.h"

#include <QMap>

namespace {

/// Menus whose items are the values themselves; an empty one clears the cell.
const QMap<Picker, QStringList> plainChoices{
    {Picker::OnlineProgramming,
     {u"0 Sin programación en Línea"_s, u"1 Programa Pin Exclusivo"_s, u"2 Programa Pin Salida"_s,
      u"3 Programa Exclusivo pull_Up"_s, u"4 Programa Salida Pull_Up"_s,
      u"5 Programa Serial Directo"_s}},
    {Picker::ConverterFormat,
     {u"0 No_signado de 8 bits"_s, u"1 Signado de 8 bits"_s, u"2 No_signado de 16 bits"_s,
      u"3 Signado de 16 bits"_s}},
    {Picker::PinCode,
     {u"0 (0 / P / P)"_s, u"1 (0 / P / N)"_s, u"2 (0 / N / P)"_s, u"3 (0 / N / N)"_s,
      u"4 (1 / P / P)"_s, u"5 (1 / P / N)"_s, u"6 (1 / N / P)"_s, u"7 (1 / N / N)"_s, u""_s}},
    {Picker::PinNature,
     {u"0 Entra"_s, u"1 Entra Pull"_s, u"2 Ent/Sal"_s, u"3 E / S Pull "_s, u"4 Salida"_s, u""_s}},
    {Picker::I2cAddressing,
     {u"0 RAM CORTA / DIR CORTA"_s, u"1 RAM CORTA / DIR EXTENSA"_s, u"2 RAM EXTENSA / DIR CORTA"_s,
      u"3 RAM EXTENSA / DIR EXTENSA"_s}},
    {Picker::TerminalFormat, {u"Ascii"_s, u"Combinado"_s, u"Binario"_s, u"Hexadecimal"_s}},
    {Picker::Firmware, Listafirmware()},
};

/// The pickers of the current cell.
class CellPickers {
public:
    explicit CellPickers(Workbench &workbench)
        : m_workbench(workbench),
          m_sistema(workbench.open.sistema),
          m_page(*workbench.page),
          m_prompts(workbench.prompts) {}

    void open(Picker picker) {
        const QString text = m_page.current();
        switch (picker) {
        case Picker::None:
            return;
        case Picker::Slots:
            m_page.editing = false;
            return;
        case Picker::TracedVariable:
            return pickTracedVariable();
        case Picker::Ports:
            return put(Armapuertos(m_prompts, m_sistema, text, PortsOffered::Ports));
        case Picker::InputPorts:
            return put(Armapuertos(m_prompts, m_sistema, text, PortsOffered::WithLowVoltage));
        case Picker::SerialPorts:
            Organizaseriales(m_sistema);
            return put(Armaseriales(m_prompts, m_sistema, m_sistema[currentTableCell(m_page)]));
        case Picker::StateForms:
            return pickStateForms();
        case Picker::Character:
            return convertCell(m_workbench, CellValue::CharacterCode);
        case Picker::DataSheet:
            return clickDataSheet(m_workbench);
        case Picker::Sampler:
            return popUp(Tipomuestreador(m_workbench));
        case Picker::Timing:
            return popUp(Tipotimer());
        case Picker::Display:
            return popUp(Tipovismenu());
        case Picker::Flash:
            return popUp(Tipoflash());
        case Picker::ConstantForm:
            m_page.moveTo(m_page.Fila, m_page.Columna - 1);
            return popUp(Tipovalor());
        case Picker::FrameItem: // it may be typed as well
            m_prompts.menu(Formatocom());
            return;
        default:
            return popUp(valueItems(plainChoices[picker]));
        }
    }

private:
    using Items = QList<Prompts::Item>;

    void popUp(const Items &items) {
        m_page.editing = false;
        emit m_workbench.servicios.changed();
        m_prompts.menu(items);
    }

    void put(const std::optional<QString> &value) {
        if (value)
            putValue(m_workbench, *value);
    }

    Items valueItems(const QStringList &values) {
        Items items;
        for (const QString &value : values)
            items.append({.text = value,
                          .action = [=, this] { put(value); },
                          .checked = !value.isEmpty()
                                     && upper(trim(value)) == upper(trim(m_page.current()))});
        return items;
    }

    // --- Page of the system

    void pickTracedVariable() {
        m_page.editing = false;
        const std::optional<QStringList> names = Listatrazables(m_workbench);
        if (!names)
            return;
        const int picked = m_prompts.pickFrom(
            {QStringList{u"   ==>  Borrar la Casilla"_s} + *names, ListBox::Client::Traceables});
        if (picked >= 0)
            changePage(m_workbench, [&] {
                m_page.setCurrent(names->value(picked - 1));
                Evaluatrazado(m_sistema, m_workbench.prepared.trace, m_page);
            });
    }

    void pickStateForms() {
        m_page.editing = false;
        if (const std::optional<QString> forms = Armaprocesos(m_prompts, m_page.current()))
            changePage(m_workbench, [&] {
                m_sistema.set(cell::stateForms, *forms);
                markMissingSequences(m_sistema);
                m_page.setCurrent(m_sistema[cell::stateForms]);
            });
    }

    // --- Services that one scan group has at most

    Prompts::Item serviceItem(const QString &text, bool isService) {
        return {text, [=, this] {
                    changePage(m_workbench, [&] {
                        for (int group = 1; group <= layoutOf(m_page.key).Ultimacolumna(); ++group)
                            m_page.set(m_page.Fila, group, {});
                        m_page.setCurrent(isService ? upper(text) : QString());
                    });
                }};
    }

    Items Tipotimer() {
        Items items{serviceItem(u"Temporizados Ausentes"_s, false),
                    serviceItem(u"0 Solo Bases de Tiempo"_s, true)};
        for (int clock = 0; clock < clockCount; ++clock) {
            const QString name = m_sistema[inRows(cell::firstClock, clock)];
            items += serviceItem(decimal(clock + 1) + pulsesFromClock + name, true);
            items.last().enabled = clock == 0 || !name.isEmpty();
        }
        return items;
    }

    Items Tipovismenu() {
        return {serviceItem(u"0 No Hay Visualizacion"_s, false),
                serviceItem(u"1 Visualizacion con Formatos"_s, true),
                serviceItem(u"2 Visualizacion con Planillas"_s, true), serviceItem({}, false)};
    }

    Items Tipoflash() {
        Items items{serviceItem(u"0 No Utiliza Flash"_s, false)};
        for (const QString &mode :
             {u"1 Flash en S. Operativo"_s, u"2 Flash en BIOS MCU"_s, u"3 Flash MCU Flags"_s,
              u"4 Rutinas BIOS MCU"_s, u"5 Rutinas MCU Flags"_s}) {
            items += serviceItem(mode, true);
            items.last().enabled = m_sistema[cell::flashModes].contains(mode.front());
        }
        return items;
    }

    // --- Values of constants

    Prompts::Item converterItem(const QString &text, CellValue kind) {
        return {text, [=, this] { convertCell(m_workbench, kind); }};
    }

    Prompts::Item operationItem(const QString &text, const QString &sign) {
        return sourceItem(m_workbench, text, pageKey::constants,
                          Pegaoperaciones(m_page.current(), sign));
    }

    Items Tipovalor() {
        Items operations{operationItem(u"("_s, u"OP("_s)};
        for (const QString &sign :
             {u" + "_s, u" - "_s, u" * "_s, u" / "_s, u" % "_s, u" & "_s, u" | "_s, u" ^ "_s})
            operations += operationItem(sign, sign);
        operations += {operationItem(u"Super"_s, u"SP("_s), operationItem(u"High"_s, u"HI("_s),
                       operationItem(u"Low"_s, u"LW("_s)};
        return {converterItem(u"Tiempo"_s, CellValue::Time),
                converterItem(u"Constante * 8"_s, CellValue::Byte),
                converterItem(u"Constante * 16"_s, CellValue::Word),
                sourceItem(m_workbench, u"Longitud Vectores"_s, pageKey::ramFields),
                sourceItem(m_workbench, u"Longitud Flash"_s, pageKey::flashFields),
                {.text = u"Operación"_s, .items = operations}};
    }

    // --- Items of a serial frame

    static constexpr int lastMovedRow = 31; ///< the entry behind it stays where it is

    /// `change` gets the texts from the current row to `lastRow`.
    Prompts::Item frameCommand(const QString &text, int lastRow, void (*change)(QStringList &)) {
        const auto run = [=, this] {
            QStringList texts;
            for (int row = m_page.Fila; row <= lastRow; ++row)
                texts += m_page.text(row, m_page.Columna);
            change(texts);
            for (int row = m_page.Fila; row <= lastRow; ++row)
                m_page.set(row, m_page.Columna, texts.value(row - m_page.Fila));
        };
        return {.text = text,
                .action = [=, this] { changePage(m_workbench, run); },
                .enabled = lastRow == listLength || m_page.Fila < lastMovedRow};
    }

    Items Formatocom() {
        return Items{sourceItem(m_workbench, u"Ubicar Puntero ..."_s, pageKey::variables),
                     converterItem(u"Ubicar Caracter ..."_s, CellValue::Character)}
               + valueItems({u"00 Identidad MCU"_s, u"01 Direccion RAM"_s, u"02 Caracter XON"_s,
                             u"03 Caracter XOFF"_s, u"04 Cantidad Datos"_s, u"05 Funcion RTX"_s,
                             u"06 Datos RTX"_s, u"07 Suma Chequeo"_s, u"FF Final de Trama"_s})
               + Items{frameCommand(u"Insertar Item"_s, lastMovedRow,
                                    [](QStringList &texts) { texts.prepend(QString()); }),
                       frameCommand(u"Suprimir Item"_s, lastMovedRow,
                                    [](QStringList &texts) { texts.removeFirst(); }),
                       frameCommand(u"Borrar Hacia Abajo"_s, listLength,
                                    [](QStringList &texts) { texts.clear(); })}
               + valueItems({QString()});
    }

    Workbench &m_workbench;
    Sistema61 &m_sistema;
    GridPage &m_page;
    Prompts &m_prompts;
};

} // namespace

void openCellPicker(Workbench &workbench) {
    const GridPage &page = *workbench.page;
    CellPickers(workbench).open(pickerOf(page.key, page.Fila, page.Columna));
}

void convertCell(Workbench &workbench, CellValue kind) {
    if (const auto text =
            adjustCell(workbench.prompts, workbench.open.sistema, kind, workbench.page->current()))
        putValue(workbench, *text);
}
