#pragma once

#include "build/resources/build_context.h"
#include "build/templates/inclusions.h"
#include "build/templates/template_text.h"

#include <QString>

/// Answers the chip's operating-system template one chunk at a time, its directives obeyed.
///
/// A chunk is made of generated lines, each closed by CR LF, up to a line of asterisks. It ends
/// earlier with a directive that asks for the program's code (";INCLUDE CODE_MAP=3"), without a
/// line end behind it. A ";MESSAGE:" of the template comes alone, and so does the end marker.
class TemplateServer {
public:
    static constexpr QStringView endMarker = u"#_FINAL_DE_LIBRERIA_DEL_SISTEMA_OPERATIVO_#";
    static constexpr QStringView message = u";MESSAGE:";

    explicit TemplateServer(BuildContext &context);

    /// Prepares the configuration and starts at the first line of the chip library's template.
    void start();
    /// Starts at the first line of this template.
    void start(const QString &text, const QString &storedProcedures);

    /// The next chunk. Or, while the template waits, what the lines of a macro become by its rules;
    /// the first one may name the macro's arguments.
    QString Rsistema(const QString &macro = {});

private:
    BuildContext &m_context;
    TemplateText m_text;
    StoredProcedures m_procedures;
    QString m_message; ///< what stopped the template; every later chunk is the same
};
