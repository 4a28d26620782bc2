#pragma once

#include <QString>
#include <QStringView>

enum class TitleLine { Kept, Dropped };

/// Where a section of a library ends: before the next line that begins with "[".
inline constexpr QStringView nextTitle = u"\r\n[";

/// The part of a text from the first place where the title stands to the end marker behind it, or
/// to the end of the text. Empty when the title stands nowhere. The title is found within a line
/// too, and a section of a single line has no title line to drop.
QString sectionOf(QStringView text, QStringView title, TitleLine titleLine = TitleLine::Kept,
                  QStringView endMarker = nextTitle);
