#include "build/templates/conditional_lines.h"

#include "build/templates/conditions.h"
#include "build/templates/template_text.h"

QString Recuperasignacion(BuildContext &context, const QString &title) {
    TemplateText section(
        context.libraries.Recuperalibreria(Library::Chip, title, TitleLine::Dropped));
    Conditions conditions;
    QString result;
    while (const std::optional<QString> line = section.next()) {
        conditions.obey(context, *line);
        if (conditions.hold() && line->startsWith(u';'))
            result += *line + lineEnd;
    }
    return result;
}
