#pragma once

#include "project/program_document.h"

#include <QMap>
#include <QStringList>

/// A block, maybe still of another program.
struct BlockAt {
    const Programa61 *programa;
    int row;
    const Programa61 *user; ///< whose devices and assembler routines it uses
};

/// Blocks, and the parts of the program that they run.
QList<BlockAt> blocksAtWork(const ProgramDocument &program, const Programa61 &blocks,
                            const QList<int> &rows);
/// What these blocks of one program name, be it through the user's devices and routines.
QStringList operandsOf(const QList<BlockAt> &blocks);

/// What blocks rely on in the display, the keypad, the ports and the buses, of which a program has
/// only one. Blocks of another program find them as this one needs them.
struct ReliedServices {
    /// "el Código de Borrado del Teclado": what it is. Those of a service that is off are missing:
    /// the build tells that.
    QMap<QString, QString> settings;
    /// The names in these blocks that a service works with, too: what for.
    QMap<QString, QString> names;

    static ReliedServices of(const QList<BlockAt> &blocks, const Sistema61 &sistema);
    /// What the same blocks do not find in the other program, or find otherwise.
    QStringList changedIn(const ReliedServices &other) const;
};

/// What blocks that worked with another configuration, `other`, do not find here, or find
/// otherwise.
QStringList changedServices(const QList<BlockAt> &blocks, const Sistema61 &sistema,
                            const Sistema61 &other);
inline constexpr QStringView changedServicesTitle =
    u"Hay Dispositivos que Usan Esto, y Está Configurado de Otro Modo que Cuando se Dibujaron. "
    "Revise la Configuración, o esos Dispositivos";
