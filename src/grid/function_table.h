#pragma once

#include <QString>

#include <optional>

/// The first three take degrees.
enum class TableFunction { Sine, Cosine, Tangent, Inverse, Line };

/// `count` values of factor × function(start + i × step). All but the step count as whole numbers.
struct FunctionTable {
    TableFunction function = TableFunction::Sine;
    double count = 0, start = 0, step = 0, factor = 0;
    int bytes = 1; ///< the low ones of each value, the higher one first
};

/// The table as a cell holds it: "3:\00\64\00". Nothing: a number does not fit 32 bits, or the
/// table does not fit the address space.
std::optional<QString> functionTableText(const FunctionTable &table);
