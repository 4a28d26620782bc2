#pragma once

#include "build/resources/build_context.h"

#include <QStringList>

/// What a build tells although it succeeds, and the block to show; row 0 when it is none's.
struct BuildRemark {
    QString text;
    int row = 0;
    QStringList names = {}; ///< of the things that it is about, when it is not just that block
};

/// Where a program that was built will do something else than its author expects, as far as its
/// blocks and settings show it.
QList<BuildRemark> remarksOn(const BuildContext &context);
