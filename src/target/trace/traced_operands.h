#pragma once

#include "target/trace/sheet_trace.h"
#include "target/trace/traced_range.h"

#include <optional>

/// Finds the operands of a sheet in the frames of one build. It keeps what it needs of that build,
/// whatever is edited or compiled afterwards.
class TracedOperands {
public:
    TracedOperands(const Sistema61 &sistema, const Prepared &prepared);

    void match(const SheetTrace::Sides &operands);
    bool isEmpty() const { return m_inputs.isEmpty() && m_outputs.isEmpty(); }
    SheetTrace::Sides values(const QByteArray &frame) const;

private:
    struct Match {
        int offset = 0, kind = 0;
        int sequence = -1; ///< whose state it shows by name
        int y = 0;
    };
    enum class Side { Input, Output };

    QList<Match> matches(const QList<SheetTrace::Entry> &operands, Side side) const;
    std::optional<Match> find(const QString &name, Side side) const;
    QString text(const Match &match, const QByteArray &frame) const;
    QString stateText(const Match &match, const QByteArray &frame) const;

    Sistema61 m_sistema;
    TracedRange m_range;
    AliasTable m_aliases;
    QString m_states;
    QList<Match> m_inputs, m_outputs;
};
