#pragma once

#include "platform/rich_text.h"

#include <QString>

#include <array>
#include <optional>

class Prompts;

/// A stored program as text: the tables and texts of the program, section by section, and its
/// documentation.
struct StoredProgram {
    QString body;
    RichText documentation; ///< empty: the file has none
};

/// Writes both parts as one rich-text file. A failure is shown to the user and leaves the old file
/// whole.
bool Guardartf(const QString &path, const StoredProgram &program, Prompts &prompts);

/// Reads such a file, or a plain text that holds only the body. Nothing when it cannot be read to
/// its end, which is shown to the user.
std::optional<StoredProgram> Recuperartf(const QString &path, Prompts &prompts);

namespace document {

inline constexpr QStringView environment = u"[AMBIENTE]";
inline constexpr QStringView documentation = u"[DOCUMENTO]";
inline constexpr QStringView configuration = u"[CONFIGURA]";
inline constexpr QStringView map = u"[MAPA]";
inline constexpr QStringView program = u"[PROGRAMA]";
inline constexpr QStringView routines = u"[RUTINAS]";
inline constexpr QStringView devices = u"[DISPOSITIVOS]";
inline constexpr QStringView objects = u"[OBJETOS]";
inline constexpr QStringView end = u"[FIN PROGRAMA]";

/// In the order in which they are written.
inline constexpr std::array titles{environment, documentation, configuration, map, program,
                                   routines,    devices,       objects,       end};

/// A text of the user's as a section can hold it: a line that would pass for a header gets a blank
/// in front.
QString asSectionText(QString text);

/// One section of a body: the number in its header line, and the text up to the next header.
struct Section {
    bool present = false;
    int count = 0;
    QStringView text;
};

/// The sections of a body, found in the order in which they are written. A title that stands in a
/// comment or an operand of the program is no header.
class Sections {
public:
    explicit Sections(QStringView body);
    const Section &operator[](QStringView title) const;
    /// The body was written to its end.
    bool complete() const { return (*this)[end].present; }
    /// This very version wrote it.
    bool isCurrent() const;

private:
    std::array<Section, titles.size()> m_sections;
};

} // namespace document
