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

    /// What the user's assembly becomes: his routines, or a device. It may use the language of the
    /// template; what is no part of it is left to the assembler, or refused at its line.
    static QString readAssembly(BuildContext &context, const StoredProcedures &procedures,
                                const Inclusion &assembly);

private:
    enum class Next { Line, Answer }; ///< read on, or answer what there is

    struct Directive {
        QStringView beginning;
        Next (ChunkReader::*obey)(const QString &line);
    };
    static const Directive directives[];

    Next take(const QString &rawLine);
    Next stop(); ///< this template does not end
    Next include(const Inclusion &inclusion);

    QString readAll(const QString &assembly);
    WrittenBy author() const { return m_assembly ? WrittenBy::User : WrittenBy::Template; }
    /// Whether a line of the user's is one for the template, which finds it without its indent.
    /// Deals with it when it is not.
    bool isForTemplate(QString &line);
    void writeAssembly(const QString &line);
    void noteOpenedCondition();
    /// `behindEnd`: the rest of a device that has ended at an empty line.
    void refuseOpenParts(QStringView behindEnd);
    /// `complaint` says what is wrong with the line "%1".
    struct PlacedLine {
        QString text;
        int place = 0; ///< in the user's routines, from 1; 0: it stands elsewhere
    };
    void refuse(const QString &complaint, const PlacedLine &line);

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
        bool isOpen() const { return body.source > 0; }
    };

    BuildContext &m_context;
    TemplateText &m_text;
    const StoredProcedures &m_procedures;

    QString m_rawLine; ///< the line in work as it stands in the template
    QString m_chunk;
    Conditions m_conditions;
    Loop m_loop;

    // Only of the user's assembly:
    std::optional<Inclusion::Kind> m_assembly; ///< nothing: this is the template
    int m_firstSource = 0;
    PlacedLine m_line; ///< in work
    PlacedLine m_loopLine;
    PlacedLine m_likeOpening; ///< the last remark that looks as if it began a condition or a loop
    QList<PlacedLine> m_conditionLines; ///< of the conditions that are open
};
