#pragma once

#include <QString>

/// The program folder: what the program reads and writes while it runs. It belongs to the user.
class Folders {
public:
    explicit Folders(const QString &programFolder);

    QString program() const { return m_program; }
    /// A file or folder in the program folder, found whatever its capitals:
    /// path(u"Zvs/Zelvatronic.Zvm"_s).
    QString path(const QString &name) const;

private:
    QString m_program;
};

/// The user's program folder, or the one that ZVD_FOLDER names.
QString defaultProgramFolder();

/// Makes the program folder where it is missing and copies into it what the installation holds.
/// Files that the user put there or has changed stay as they are; the others follow the
/// installation when that is a newer one. Answers the path that could not be written, or an empty
/// text.
[[nodiscard]] QString fillProgramFolder(const QString &programFolder, const QString &installedData);
