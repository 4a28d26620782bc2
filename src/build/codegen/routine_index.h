#pragma once

#include "build/codegen/result_places.h"
#include "platform/text.h"

#include <QHash>
#include <QString>

#include <optional>

/// The routines of a library section, found by their keys. An entry is a line that holds the keys,
/// the routine, and a line of asterisks behind an apostrophe:
///
///     BA[MXFFNNNN_]BA[MXFGNNNN_]
///     the routine
///     '******************************************
class RoutineIndex {
public:
    struct Routine {
        ResultPlaces outputs = {}; ///< the two letters in front of the key
        QStringView body = {};     ///< holds as long as the section is not changed
    };

    /// Of the entry that is plain assembly: the subroutines that the code of blocks calls.
    static inline const QString sharedKey = u"[RUTINAS__]"_s;

    /// Costs next to nothing when the section is the one that is there already.
    void read(const QString &section);
    std::optional<Routine> find(const QString &key) const;

private:
    QString m_section;
    QHash<QStringView, qsizetype> m_keys; ///< the first place of each key counts
};
