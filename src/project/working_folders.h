#pragma once

#include "platform/text.h"
#include "project/servicios61.h"

/// Where the user keeps one kind of file.
struct WorkingFolder {
    QString Servicios61::*path;
    QString setting;  ///< remembers it from one run to the next
    QString standard; ///< its name in the program folder, and among the user's documents
};

namespace workingFolder {

inline const WorkingFolder assembly{&Servicios61::Dirasm, u"Zelvatronic Dirasm"_s, u"Asm"_s};
inline const WorkingFolder programs{&Servicios61::Dirzvd, u"Zelvatronic Dirzvd"_s, u"Zvd"_s};
inline const WorkingFolder imports{&Servicios61::Dirimp, u"Zelvatronic Dirimp"_s, u"Zvd"_s};
inline const WorkingFolder templates{&Servicios61::Dirzvp, u"Zelvatronic Dirzvp"_s, u"Zvp"_s};
inline const WorkingFolder components{&Servicios61::Dirobjeto, u"Zelvatronic Dirobjeto"_s,
                                      u"Zvo"_s};

inline const WorkingFolder *const all[]{&assembly, &programs, &imports, &templates, &components};

} // namespace workingFolder
