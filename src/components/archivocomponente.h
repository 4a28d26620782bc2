#pragma once

#include "components/numbering.h"
#include "components/registroconfiguracion.h"
#include "platform/table.h"

#include <QDateTime>
#include <QMap>
#include <QStringList>

/// The rows of one task, routine, module or state in a component.
struct ComponentBlock {
    static inline const QString task = u"SEGMENT"_s, routine = u"ROUTINE"_s;
    static inline const QString module = u"FUNCTION"_s, state = u"STATE"_s;

    QString kind;
    int number = 0;        ///< of the record that names it
    QString map = {};      ///< six numbers, of which only the count of the rows is read
    QStringList rows = {}; ///< each cell ends with a TAB

    bool isCallee() const { return kind == routine || kind == module; }
    int rowCount() const; ///< a damaged file has fewer rows than it says
    TextTable table() const;
    QList<QStringList> meaning() const; ///< two blocks of one component with the same work alike

    bool operator==(const ComponentBlock &) const = default;
};

/// A piece of a program that can be pasted into others, and its file.
struct Archivocomponente {
    QString Cabeceraobjeto;
    QString Ayudaobjetos = {};                 ///< shown before a paste
    QMap<int, QString> Comentariosobjeto = {}; ///< the documentation of the blocks, by number
    RecordCounters Numeracionobjeto = firstCounters();
    QMap<int, Registroconfiguracion> Configobjetos = {}; ///< by number
    QString Dispositivosobjeto = {};                     ///< as a program holds them
    QList<ComponentBlock> Objeto = {};

    /// One without content. `what`: the value of its own record.
    static Archivocomponente begun(const QDateTime &now, const QString &what);
    /// Nothing: the text is no component. Of a damaged one, what can be read.
    static std::optional<Archivocomponente> parse(const QString &text);
    QString text() const;

    bool hasRecords() const; ///< besides its own
    bool hasContent() const { return hasRecords() || !Objeto.isEmpty(); }
    const ComponentBlock *block(int number) const;
    bool keepsVariables() const; ///< a reset does, in all programs that its blocks come from
    void keepsVariables(bool);
    /// ".Zvo" when it has a task for the place of the cursor, else ".Zvn".
    QString extension() const;

    bool operator==(const Archivocomponente &) const = default;
};

/// The lines of a text, whichever way they end.
QStringList linesOfText(const QString &text);

inline const QString componentEnd = u"[CLASS_END]"_s;
/// Begins the title of a module in a library of them.
inline const QString moduleTitleMark = u"[[_MODULO_FUNCIONAL_]]"_s;
