#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <unordered_map>

namespace ahc08 {

/// What an expression comes to.
struct Value {
    enum class Kind {
        Number,  ///< made of numbers alone
        Counted, ///< a place so many bytes from the line it stands on: * + 3
        Address  ///< made with labels, which follow when code moves
    };
    std::int64_t number = 0;
    Kind kind = Kind::Number;
    bool known = true;   ///< nothing in it is defined further down
    bool defined = true; ///< all names in it mean something
};

/// The names of a program. The source is read several times: until its line comes again, a name
/// keeps the value it had the time before.
class Names {
public:
    struct Name {
        Value value;
        std::size_t line = 0; ///< from 0
        int pass = 0;
    };

    void startPass();
    bool settled() const { return m_settled; }              ///< this pass changed no value
    std::size_t lastChange() const { return m_lastChange; } ///< line of the value that changed last

    /// False when an earlier line defines the name already; that definition stays.
    bool define(std::string_view name, const Value &value, std::size_t line);
    Value valueOf(std::string_view name) const;
    std::size_t lineOf(std::string_view name) const { return m_names.at(name).line; }

    const std::unordered_map<std::string_view, Name> &all() const { return m_names; }

private:
    std::unordered_map<std::string_view, Name> m_names;
    int m_pass = 0;
    bool m_settled = true;
    std::size_t m_lastChange = 0;
};

} // namespace ahc08
