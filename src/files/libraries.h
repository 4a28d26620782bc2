#pragma once

#include "files/section.h"

#include <QMap>
#include <QString>

#include <optional>
#include <utility>

class Folders;
class Prompts;

enum class Library { Chip, Routines };

/// The two libraries that programs are built from, kept in memory from one load to the next: the
/// chip library, which describes one microcontroller, and the routine library, which holds the code
/// of the blocks. They come from the folder "Zvs" of the program folder.
class Libraries {
public:
    Libraries(const Folders &folders, Prompts &prompts);

    /// Loads a chip library by its name, "ZVP32SYS". A library that cannot be loaded leaves the one
    /// in memory; the user hears of it only when there is none.
    bool loadChip(const QString &name);
    /// Name of the chip library in use, in capitals; of the one asked for when there is none.
    const QString &Mculib() const { return m_chip; }
    bool hasChip() const { return !Cachesistema.text.isEmpty(); }
    bool loadRoutines(); ///< the same for the one routine library
    void clear();

    /// A section of a library by its title, brackets included; empty when there is none. Asking
    /// again costs next to nothing.
    QString Recuperalibreria(Library library, const QString &title,
                             TitleLine titleLine = TitleLine::Kept);
    /// The section that names the user's variables.
    QString Variablesap();

private:
    struct Cache {
        QString text;
        QMap<std::pair<QString, TitleLine>, QString> sections; ///< those asked for so far
    };

    bool load(Cache &cache, const std::optional<QString> &text, const QString &complaint);

    const Folders &m_folders;
    Prompts &m_prompts;
    QString m_chip;
    Cache Cachesistema;  ///< the chip library
    Cache Cachelibreria; ///< the routine library
};
