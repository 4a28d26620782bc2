#pragma once

#include <QString>

class Folders;
class Prompts;
class QSettings;

// The recorded tutorials, and the index beside them that says which one explains what. A line of it
// is "[key] file".

/// The path of the tutorial that the index names for a key; empty: there is none. An entry without
/// a file is told to the user.
QString Buscatema(const QString &key, const Folders &folders, const QSettings &settings,
                  Prompts &prompts);

/// The title of a tutorial: the name of its file.
QString Nombretema(const QString &path);

/// Lets the user pick a tutorial: among his own, or else among those delivered. Empty: cancelled.
QString pickTutorial(const Folders &folders, const QString &documents, Prompts &prompts);

/// Tells that a tutorial is not there, and where to get it when the settings know.
void showMissingTutorial(const QSettings &settings, Prompts &prompts);
