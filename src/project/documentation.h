#pragma once

#include "platform/rich_text.h"
#include "platform/text.h"

// The documentation that travels with every program: a header line, titled sections, an end marker.
// A section's body reaches to the next "[[".

/// Names of the sections that every program has.
namespace section {

inline const QString developers = u"EQUIPO DESARROLLADOR"_s;
inline const QString requirement = u"REQUERIMIENTO_BASICO"_s;
inline const QString components = u"LOS COMPONENTES"_s;

} // namespace section

/// What a new program starts with.
RichText defaultDocumentation();

/// Gives the documentation of an older program, cut by lines of asterisks, its titled sections.
void convertDocumentation(RichText &documentation);

/// Puts back a missing header line or end marker.
void repairDocumentation(RichText &documentation);

/// The title line of the section with this name.
QString sectionTitle(const QString &name);
/// The same for the section of a window.
QString Obtienetitulo(const QString &windowTitle);

/// What the author tells others about his program, without the heading that every program has for
/// it. Empty until he writes something.
QString usageGuide(const RichText &documentation);

/// Body of the section under this title, with its formatting; what a new section holds when there
/// is none.
RichText Extraecomentarios(const RichText &documentation, const QString &title);

/// Replaces the body of a section, or adds the section. A blank parts the brackets of a "[[" in the
/// body, which would end it.
void storeSection(RichText &documentation, const QString &title, RichText body);

/// Puts another title over a section, unless there is one under that already.
void retitleSection(RichText &documentation, const QString &title, const QString &newTitle);

/// The requirement as the user is to write it: one that is too short to have its heading gets it.
RichText headedRequirement(const RichText &documentation);
