#pragma once

#include "dialogs/framework/dialog.h"
#include "model/configuration/sistema61.h"
#include "platform/character_names.h"

/// A dialog with one row of every kind, over cells of the first serial port. Under the code
/// "NEGADO" it refuses to open, and it cannot be stored without a rate.
class EveryRowDialog : public Dialog {
public:
    using Dialog::Dialog;
    static QList<DialogEntry> codes() {
        return {{u"FILAS"_s, makeDialog<EveryRowDialog>},
                {u"TABLA"_s, makeDialog<EveryRowDialog>, u"Tabla"_s, 1800},
                {u"NEGADO"_s, makeDialog<EveryRowDialog>}};
    }

    bool load() override {
        m_cells.forget();
        return code() != u"NEGADO";
    }

    void describe(Dialogo61 &dialogo) override {
        DialogPage &page = dialogo.page(u"Filas"_s, u"Una Fila de Cada Clase"_s);
        page.text(0, u"Baudios"_s, m_cells[cell::serialRate])
            .whenTyped([this] { m_error = m_cells[cell::serialRate] + u" %"_s; })
            .note(0, m_error);
        page.combo(0, u"Constante"_s, {u"(UNO) = 1"_s, u"(DOS) = 2"_s}, m_cells[cell::serialCheck]);
        page.list(0, u"Variable"_s, m_name, [this] { m_name = u"ELEGIDA"_s; }).whenCleared([this] {
            m_name.clear();
        });

        page.frame(u"Protocolo"_s);
        page.check(0, u"Con XON"_s, asFlag(m_cells[cell::serialDuplex]));
        page.button(0, u"Abrir Tabla"_s, [this] { driver().Abredialogo(u"TABLA"_s); }).beside();
        if (m_cells[cell::serialDuplex] == u"1") {
            const Bound<int> xon = asNumber(m_cells[cell::serialXon], u" {ASCII}"_s);
            page.value(0, u"Caracter XON"_s, {0, 255}, xon).note(1, Chrc(xon.value));
        }
        page.option(0, u"Par"_s, m_parity, 0);
        page.option(1, u"Impar"_s, m_parity, 1).beside();

        page.frame();
        page.display(
            0, u"Formato"_s, m_display, [this](int at) { m_display.current = at; },
            [this](const CellKey &key) { m_display.cells[m_display.current].text = key.text; });
        page.apply();

        DialogPage &table = dialogo.page(u"Tabla"_s, u"Una Tabla"_s);
        table.label(0, u"Fila %1"_s.arg(m_row));
        table.grid(0, u"Valores"_s,
                   {.headings = {u"#"_s, u"Nombre de la Constante"_s},
                    .widths = {1, 99},
                    .rows = QList<QStringList>(40, {u"10"_s, u"DIEZ"_s}),
                    .fixedColumns = 1},
                   [this](int row, int) { m_row = row; });
    }

    bool store() override {
        m_cells.store(); // before it objects, as a dialog may
        return !m_cells[cell::serialRate].isEmpty();
    }

private:
    CellDraft m_cells{sistema()};
    QString m_error, m_name;
    CharacterCells m_display{
        .cells = {{u"T"_s}, {}, {u"0"_s, true}, {u"0"_s, true, true}, {u"#"_s, true}, {}, {}, {}},
        .perLine = 8};
    int m_parity = 0, m_row = -1;
};
