#pragma once

#include "dialogs/framework/value_limits.h"

#include <QStringList>

#include <functional>

enum class Tipocontrol {
    TXT, ///< a line of text
    CMB, ///< a drop-down list
    CHK, ///< a check box
    OPT, ///< an option button
    LBL, ///< a text to read
    VLR, ///< a whole number with arrows
    LST, ///< a name that is chosen in a menu
    ORD, ///< a button on the page
    CMD, ///< a button beside "Aceptar"
    GRD, ///< a table to read and to click on
    DSP  ///< the characters of a display
};

/// What a grid shows. Rows and columns count from 0; the headings are no row.
struct GridContent {
    QStringList headings;
    QList<int> widths = {};       ///< the share of each column
    QList<QStringList> rows = {}; ///< cells that are left out are empty
    int fixedColumns = 0;         ///< so many at the left only name their row
    bool operator==(const GridContent &) const = default;
};

/// What a display shows, while the user composes it.
struct CharacterCells {
    struct Cell {
        QString text = {}; ///< one character at most
        bool inField = false, endsGroup = false;
        bool operator==(const Cell &) const = default;
    };
    QList<Cell> cells = {};
    int perLine = 1; ///< never less
    int current = 0;
    bool sevenSegments = false;
    bool operator==(const CharacterCells &) const = default;
};

/// A key on the current cell: one that prints, Left, Right, Backspace or Delete.
struct CellKey {
    Qt::Key key = Qt::Key_unknown;
    bool withControl = false;
    QString text = {}; ///< what it prints
};

/// One control of a page: what it shows, and what its edits do.
struct Control {
    using Action = std::function<void()>;

    // --- For descriptions; they chain.

    /// Runs after each edit, when the member has the new value.
    Control &then(Action action) { return with(afterEdit, std::move(action)); }
    /// Of a text: runs when the user has typed and presses Enter or leaves the field.
    Control &whenTyped(Action action) { return with(afterTyping, std::move(action)); }
    /// Of a list field: what Delete and Backspace do.
    Control &whenCleared(Action action) { return with(clear, std::move(action)); }
    /// Stands on the line of the control before it.
    Control &beside() { return with(sharesLine, true); }
    /// A text to the right of the field: a unit, a result, a character's name.
    Control &note(int argument, const QString &shown) {
        return with(noteIndex, argument).with(noteText, shown);
    }
    Control &enabled(bool on) { return with(isEnabled, on); }
    Control &readOnly() { return with(isReadOnly, true); }
    /// The caption is only spoken, and a text is its own tool tip.
    Control &unlabelled() { return with(isLabelled, false); }
    /// Of a value row: it has no switch between "Dec" and "Hex".
    Control &decimalOnly() { return with(hasBase, false); }

    // --- What it shows

    Tipocontrol kind = Tipocontrol::LBL;
    int index = 0;
    QString caption = {}; ///< its label and its spoken name
    QString text = {};    ///< TXT, CMB, LST
    int number = 0;       ///< CMB: position, -1 for none; CHK, OPT: 1 when on; VLR: the value
    QStringList items = {};
    ValueLimits limits = {};
    GridContent grid = {};
    CharacterCells display = {};
    int noteIndex = -1;
    QString noteText = {};
    bool sharesLine = false, isEnabled = true, isReadOnly = false, isLabelled = true;
    bool hasBase = true;

    // --- What it does

    std::function<void(const QString &)> takeText = {};
    std::function<void(int)> takeNumber = {};
    std::function<void(int row, int column)> pressCell = {};
    std::function<void(const CellKey &)> takeKey = {};
    Action press = {}, clear = {}, afterEdit = {}, afterTyping = {};

    /// "Combodlg_1": by it the window and the tests know the control.
    QString name() const;

private:
    template<class Value>
    Control &with(Value &member, Value value) {
        member = std::move(value);
        return *this;
    }
};
