#pragma once

#include "platform/text.h"

#include <QList>
#include <QString>

#include <algorithm>
#include <type_traits>

/// A table of fixed size, addressed (column, row) from 0. Reads outside it answer an empty cell,
/// writes outside it are ignored. Copies share every row until one of them changes it, so that a
/// copy of a large table costs next to nothing.
template<typename Value>
class Table {
public:
    Table() = default;
    Table(int columns, int rows)
        : m_columns(columns), m_emptyRow(columns), m_rows(rows, m_emptyRow) {}

    int columns() const { return m_columns; }
    int rows() const { return int(m_rows.size()); }
    bool holds(int column, int row) const {
        return column >= 0 && column < m_columns && row >= 0 && row < rows();
    }

    /// A copy: a reference would not survive the next write to its row.
    Value operator()(int column, int row) const {
        return holds(column, row) ? m_rows.at(row).at(column) : Value{};
    }

    QList<Value> cellsOf(int row) const { return m_rows.value(row, m_emptyRow); }

    /// A text cell takes the text as cellText() gives it.
    void set(int column, int row, const Value &value) {
        if (!holds(column, row))
            return;
        if constexpr (std::is_same_v<Value, QString>)
            m_rows[row][column] = cellText(value);
        else
            m_rows[row][column] = value;
    }

    void clear() { m_rows.fill(m_emptyRow); }
    void clearRow(int row) {
        if (holds(0, row))
            m_rows[row] = m_emptyRow;
    }

    /// Opens an empty row before `row`; the last row of the table falls off.
    void insertRow(int row) {
        if (!holds(0, row))
            return;
        m_rows.removeLast();
        m_rows.insert(row, m_emptyRow);
    }

    /// Takes a row out; an empty one comes in at the end.
    void removeRow(int row) {
        if (!holds(0, row))
            return;
        m_rows.removeAt(row);
        m_rows.append(m_emptyRow);
    }

    /// Takes over the cells that both tables have; the others keep what they hold.
    void assign(const Table &other) {
        if (other.m_columns == m_columns && other.rows() == rows()) {
            m_rows = other.m_rows;
            return;
        }
        for (int row = 0; row < std::min(rows(), other.rows()); ++row)
            for (int column = 0; column < std::min(m_columns, other.m_columns); ++column)
                m_rows[row][column] = other(column, row);
    }

    bool operator==(const Table &) const = default;

private:
    int m_columns = 0;
    QList<Value> m_emptyRow;
    QList<QList<Value>> m_rows;
};

using TextTable = Table<QString>;
using NumberTable = Table<int>;
