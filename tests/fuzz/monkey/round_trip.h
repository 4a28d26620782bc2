#pragma once

#include <QStringList>

struct Workbench;

struct RoundTrip {
    bool builds = false;     ///< so the images were compared too
    QStringList differences; ///< between the program that was saved and the one that was opened
};

/// Builds the open program and saves it under `path`. A second run of the program opens that file
/// and builds it.
RoundTrip saveAndOpenAgain(Workbench &workbench, const QString &path);
