#pragma once

#include "components/segment_copy.h"

class Prompts;

enum class ComponentPeripheral { Converter, SerialPort, Display, Keypad, Flash, I2c };

/// Adds parts of a program to a component. Each goes in whole or not at all. The functions answer
/// what the status bar has to say; what the user must not miss, he is told in a box.
class ComponentBuilder {
public:
    ComponentBuilder(Archivocomponente &component, const ProgramDocument &source, Prompts &prompts)
        : m_component(component), m_source(source), m_prompts(prompts) {}

    /// The name in a cell; of variables, `count` that follow each other.
    QString addNames(Cell first, int count = 1);
    QString Agregarutina(Cell name); ///< or module
    QString Agregasecuencia(int sequence);
    /// `atCursor`: it is pasted into whatever the user works on, and not as a task.
    QString Agregatarea(int segment, bool atCursor);
    QString Agregadispositivo(const QString &title);
    /// `group`: the row of the scan group that serves it.
    QString Agregaperiferico(ComponentPeripheral peripheral, int group);

    /// A copy of the component, and what writes into it.
    struct Draft {
        Draft(const Archivocomponente &original, const ProgramDocument &source);
        Q_DISABLE_COPY_MOVE(Draft)

        Archivocomponente component;
        RecordWriter writer;
        SegmentCopier copier;
    };

private:
    /// With those that are bound to it.
    QString addPart(int part, const QString &what, const QString &name);
    /// Answers the records of its segments.
    QMap<int, int> declare(Draft &draft, int part) const;
    QMap<int, int> declareSequence(Draft &draft, int sequence) const;
    /// Notes those that the component has under their names, but otherwise.
    void compareParts(Draft &draft, const QList<int> &parts) const;
    bool mayComeBeside(const QString &task, bool atCursor);
    bool wants(const QString &question);
    QString accept(const Draft &draft, const QString &report);
    /// What differs there, the user must not take for what he wanted to add.
    QString alreadyIn(const Draft &draft, const QString &part);
    QString refuse(const QString &why);
    void document(Draft &draft, int block, const QString &name) const;

    Archivocomponente &m_component;
    const ProgramDocument &m_source;
    Prompts &m_prompts;
};

/// The module whose name stands in a cell, as a library holds it: its documentation is its help.
/// Without content when it cannot be added.
Archivocomponente moduleComponent(const ProgramDocument &source, Cell name, const QDateTime &now,
                                  Prompts &prompts);
