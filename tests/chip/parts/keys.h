#pragma once

#include "chip/part.h"

#include <bitset>

namespace gp32 {

/// Keys between rows and columns, whose contacts bounce. They bring no resistors. Two that join
/// rows of different levels are reported as a short.
class Keys : public Part {
public:
    /// The number of a key is 4 * row + column; with only one column, its row.
    Keys(std::vector<Pin *> rows, std::vector<Pin *> columns);

    bool invertedRows = false;   ///< a gate stands between each row and its keys
    std::optional<Drive> diodes; ///< each key has one, which lets only this level through

    void press(int key) { move(key, true); }
    void release(int key) { move(key, false); }
    int count() const { return int(m_rows.size()) * keysInRow(); }

private:
    int keysInRow() const { return m_columns.size() == 1 ? 1 : 4; }
    void move(int key, bool down);
    void wake() override;
    void driveChanged(Pin &) override { connect(); }
    void connect();

    std::vector<Pin *> m_rows, m_columns;
    std::bitset<32> m_down, m_bouncing;
    int m_bounces = 0; ///< that are still to come
};

} // namespace gp32
