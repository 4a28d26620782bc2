#pragma once

#include "build/templates/conditions.h"
#include "build/templates/inclusions.h"
#include "build/templates/template_text.h"

#include <QString>

/// Reads one chunk of a template: obeys its conditions, loops, cell assignments and inclusions, and
/// writes out its other lines. Conditions and loops that are still open end with the chunk.
class ChunkReader {
public:
    ChunkReader(BuildContext &context, TemplateText &text, const StoredProcedures &procedures);

    /// The next chunk, in one of the forms that TemplateServer promises.
    QString read();
    /// What the lines of a text of its own become by the rules of the template.
    QString readMacro(const QString &text);

private:
    enum class Next { Line, Answer }; ///< read on, or answer what there is

    struct Directive {
        QStringView beginning;
        Next (ChunkReader::*obey)(const QString &line);
    };
    static const Directive directives[];

    Next take(const QString &rawLine);
    Next stop(); ///< this template does not end

    Next beginLoop(const QString &line);
    Next endLoopEarly(const QString &line);
    Next closePass(const QString &line);
    Next setCell(const QString &line);
    Next showMessage(const QString &line);
    Next drop(const QString &line);
    Next handOver(const QString &line);
    Next handOverBlock(const QString &line);

    void replaceLoopFields(QString &line) const;

    struct Loop {
        qint64 value = 0, end = 0, step = 0;
        TemplateText::Place body;
    };

    BuildContext &m_context;
    TemplateText &m_text;
    const StoredProcedures &m_procedures;

    QString m_rawLine; ///< the line in work as it stands in the template
    QString m_chunk;
    Conditions m_conditions;
    Loop m_loop;
    int m_linesRead = 0;
};
