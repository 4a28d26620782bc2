#pragma once

#include "components/archivocomponente.h"

#include <QSet>

class Sistema61;
struct ProgramDocument;

/// Gives a component the records for what a program has declared, each with all that it needs in
/// turn. The functions answer the number of the record, which may have been there already.
class RecordWriter {
public:
    using Record = Registroconfiguracion;

    RecordWriter(Archivocomponente &component, const ProgramDocument &source);

    /// The name in a cell: of a variable, a flag, a pin, a table, a routine ... Nothing: the cell
    /// is empty, or of no kind that a paste can declare. `readingGroup`: of an input, the row of
    /// the scan group in which it is used.
    std::optional<int> nameIn(Cell place, std::optional<int> readingGroup = {});
    int literal(const QString &text, Record::Mode mode = Record::Mode::Plain);
    /// A record that needs no other, found by its kind and its value.
    int Registraargumento(RecordFamily family, const Record &record);
    /// The same, but always a new one.
    int add(RecordFamily family, Record record);

    std::optional<int> find(const QString &kind, const QString &value,
                            std::optional<int> reference = {}) const;
    std::optional<int> findRoutine(const QString &name) const; ///< or module, by its bare name
    std::optional<int> findSequence(int sequence) const;
    /// Of a name that ends with that of a sequence: "[INICIO_".
    int prefix(const QString &text, int sequenceRecord);
    /// What names formats as tables has the places of their records among those of formats.
    QString withFormatRecords(const QString &text);

    /// A family has run out of numbers: the component is of no use as it is now.
    bool overflowed() const { return m_overflowed; }
    /// Names that the component had with other blocks, or another value, length or pin, as of
    /// another program.
    const QStringList &differing() const { return m_differing; }
    void differs(const QStringList &names) { m_differing += names; }
    /// They hold states of a sequence that the component has not got.
    const QStringList &tablesOfStrangeStates() const { return m_tablesOfStrangeStates; }

private:
    int declared(RecordFamily family, const QString &kind, const QString &name,
                 const QString &field, const QString &companion = {});
    int variable(Cell place);
    int constant(const QString &name, const QString &value);
    QString valuesOfTable(const QString &name, int row);
    void bringNamesIn(const QString &value);
    int flag(Cell place);
    int format(Cell place);
    int pinName(Cell place, std::optional<int> readingGroup);
    int pinNameIn(int readingGroup, int listed, Cell place);
    int pin(Cell name, std::optional<int> readingGroup);
    int boardOf(Cell pinName) const;
    int shared(int listed, const QString &field, const QString &companion = {});

    Archivocomponente &m_component;
    const Sistema61 &m_sistema;
    const QList<bool> m_joinedVariables;
    bool m_overflowed = false;
    QStringList m_differing;
    QSet<QString> m_followedConstants; ///< they may lead back to themselves
    QHash<QString, QString> m_valuesOfTables;
    QStringList m_tablesOfStrangeStates;
};

/// The values of a table of the user's, with commas between them.
QString Datostabla(const Sistema61 &sistema, int row);
