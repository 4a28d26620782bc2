#pragma once

#include <QHash>
#include <QList>
#include <QString>

/// The tabs of the explorer, from the left. The root of the tree belongs to none and heads each.
enum class Tab { None, Desarrollo, Configura, Programa, Documenta, Depura };

enum class NodeType {
    None,
    Group,   ///< has no window of its own; the two plotters count as such, too
    Page,    ///< of the configuration grid, or a step of the development record
    Segment, ///< a task sheet, or the text that tells what the operating system does there
    Text     ///< a document, or the terminal
};

enum class NodeImage {
    Page = 1,
    Sheet,
    Document,
    Terminal,
    Root,
    PageGroup,
    DocumentGroup,
    Plotter,
    Options,
    SheetGroup,
    Modules,
    System,
    Sequence = 14,
    States,
    DebugGroup,
    RecordGroup,
    RecordStep
};

/// A place that the user can go to.
struct Nodoarbol {
    static constexpr int noSegment = -1;

    QString Llave = {};    ///< its key, "U3"
    QString Relativo = {}; ///< the key of its parent
    /// Title of its window, by which that window is known: "004=Nivel", "Rutinas_ASM".
    QString caption = {};
    QString target = {}; ///< where choosing a group leads, be there such a node or not
    Tab tab = Tab::None;
    NodeType type = NodeType::None;
    NodeImage Imagen = NodeImage::Page;
    int segment = noSegment; ///< that its sheet shows
    QString name = {};       ///< of a task, state, routine or module, as the program spells it

    bool exists() const { return !Llave.isEmpty(); }
    bool isSheet() const { return segment != noSegment; }
    bool isSystemText() const { return type == NodeType::Segment && !isSheet(); }
    QString Texto() const; ///< what the explorer shows
    bool Negrita() const;

    bool operator==(const Nodoarbol &) const = default;
};

/// The project tree: all places of the program as it was at the last build, each behind its parent.
class Nodosarbol {
public:
    void add(const Nodoarbol &node);
    const QList<Nodoarbol> &nodes() const { return m_nodes; }

    /// The node of a key; one that does not exist when there is none.
    Nodoarbol Consultanodo(const QString &key) const;
    /// The node that choosing a key opens: that of a group's target, else its own.
    Nodoarbol destination(const QString &key) const;

    /// Of the first node that shows it; empty: none.
    QString keyOfSegment(int segment) const;

    bool operator==(const Nodosarbol &other) const { return m_nodes == other.m_nodes; }

private:
    QList<Nodoarbol> m_nodes;
    QHash<QString, qsizetype> m_places;
};
