#pragma once

#include <QList>
#include <QString>
#include <QStringList>

/// The routine of a block that up to five conditions were linked to.
struct LinkedConditions {
    QString codes; ///< a pattern, like those of the other routines
    QStringList body;
};

/// One for each way in which two to five conditions can be linked.
QList<LinkedConditions> linkedConditions();
