#pragma once

#include <QString>
#include <QStringView>

// Paths as they come from the user, from documents and from libraries: with either separator, and
// with names in any capitals.

/// The folder of a path without its closing separator; empty when the path names none.
QString folderOf(QStringView path);
/// The name behind the last separator, extension included.
QString fileNameOf(QStringView path);
/// The name up to its first point: "motor" of "C:\Prog\motor.b.Zvd".
QString baseNameOf(QStringView path);

/// Folder and name as one path of this system; the name may hold folders of its own.
QString joined(const QString &folder, const QString &name);

/// The path as it stands on the disk, whatever the capitals of its names; the path itself when
/// there is no such file or folder.
QString findPath(const QString &path);

/// Where a name that comes from outside lies in a folder, links followed; empty when it would lie
/// outside of it.
QString pathInside(const QString &folder, const QString &name);

/// The document that the command line names: quotes taken off, shortened names such as "PROGRA~1"
/// put in full. Empty when there is none.
QString Resolverutacomando(const QString &argument);
