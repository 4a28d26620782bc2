#pragma once

#include <QString>
#include <QStringView>

// Paths as they come from the user, from documents and from libraries: with either separator, and
// with names in any capitals.

constexpr bool isSeparator(QChar character) {
    return character == u'/' || character == u'\\';
}

/// The folder of a path without its closing separator; empty when the path names none.
QString folderOf(QStringView path);
/// The name behind the last separator, extension included.
QString fileNameOf(QStringView path);
/// The name without its extension: "Bomba v1.2" of "C:\Prog\Bomba v1.2.Zvd".
QString baseNameOf(QStringView path);

/// The path starts at a root or a drive, of whichever system.
bool isAbsolute(QStringView path);

/// Folder and name as one path of this system; the name may hold folders of its own.
QString joined(const QString &folder, const QString &name);

/// The path as it stands on the disk, whatever the capitals of its names. Names that are not there
/// stay as given, so a new file finds its folder too.
QString findPath(const QString &path);

/// Where a name that comes from outside lies in a folder, links followed; empty when it would lie
/// outside of it.
QString pathInside(const QString &folder, const QString &name);
