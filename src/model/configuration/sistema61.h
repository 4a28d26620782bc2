#pragma once

#include "model/configuration/cells.h"
#include "platform/table.h"

#include <QString>

/// Everything the user configures about the target: the chip, its peripherals, and the names of
/// pins, variables, tasks and states.
///
/// All tables are addressed (cell, row). Reads outside a table answer an empty text or 0, writes
/// outside are ignored. Whole tables travel as copies.
class Sistema61 {
public:
    static constexpr int Items = 40;
    static constexpr int Entradas = 124;
    static constexpr int sequenceCount = 8;

    /// The configuration table.
    QString Interfaz(int cell, int row) const { return m_interfaz(cell, row); }
    void Interfaz(int cell, int row, const QString &text) { m_interfaz.set(cell, row, text); }
    QString operator[](Cell place) const { return Interfaz(place.cell, place.row); }
    void set(Cell place, const QString &text) { Interfaz(place.cell, place.row, text); }
    const TextTable &Arrinterfaz() const { return m_interfaz; }
    void Arrinterfaz(const TextTable &table) { m_interfaz.assign(table); }

    /// The states of the eight sequences, one sequence a row.
    QString Interface(int cell, int row) const { return m_interface(cell, row); }
    void Interface(int cell, int row, const QString &text) { m_interface.set(cell, row, text); }

    /// The option store: options 0 to 395, kept in the last cells of the configuration table.
    QString Params(int option) const;
    void Params(int option, const QString &text);

    /// Operating parameters of the chip library in use; not stored with the program.
    QString Parametros(int item) const { return m_parametros(item, 0); }
    void Parametros(int item, const QString &text) { m_parametros.set(item, 0, text); }

    /// The environment table: the version that saved the program, and the development record.
    QString Ambiente(int cell, int row) const { return m_ambiente(cell, row); }
    void Ambiente(int cell, int row, const QString &text) { m_ambiente.set(cell, row, text); }
    const TextTable &Arrambiente(); ///< stamped with this program's version
    void Arrambiente(const TextTable &table) { m_ambiente.assign(table); }

    /// Captions of the configuration pages, one category a row.
    QString Variables(int cell, int category) const { return m_variables(cell, category); }
    void Variables(int cell, int category, const QString &text) {
        m_variables.set(cell, category, text);
    }
    void clearCaptions() { m_variables.clear(); }

    /// Names of the port pins, such as "A0".
    QString Puertos(int item) const { return m_puertos(item, 0); }
    void Puertos(int item, const QString &text) { m_puertos.set(item, 0, text); }

    /// 1 for a sequence that the next one continues.
    int Enlace(int sequence) const { return m_enlace(sequence, 0); }
    void Enlace(int sequence, int value) { m_enlace.set(sequence, 0, value); }
    void Borraenlace() { m_enlace.clear(); }

    bool operator==(const Sistema61 &) const = default;

private:
    TextTable m_interfaz{Items, Entradas};
    TextTable m_interface{Items, 9};
    TextTable m_parametros{100, 1};
    TextTable m_ambiente{32, 128};
    TextTable m_variables{Items, 29};
    TextTable m_puertos{48, 1};
    NumberTable m_enlace{sequenceCount, 1};
};
