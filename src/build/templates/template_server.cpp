#include "build/templates/template_server.h"

#include "build/templates/chunk_reader.h"
#include "build/templates/macro_arguments.h"

TemplateServer::TemplateServer(BuildContext &context) : m_context(context) {}

void TemplateServer::start(const QString &text, const QString &storedProcedures) {
    m_text = TemplateText(text);
    m_procedures = StoredProcedures(storedProcedures);
    m_message.clear();
    m_context.prepared.templateWork = {};
}

QString TemplateServer::Rsistema(const QString &macro) {
    if (!m_message.isEmpty())
        return m_message;
    const QString chunk = macro.isEmpty()
                              ? ChunkReader(m_context, m_text, m_procedures).read()
                              : ChunkReader::readAssembly(
                                  m_context, m_procedures,
                                  {takeMacroArguments(m_context.prepared.Argumentosmacro, macro),
                                   Inclusion::Kind::CalledDevice});
    if (chunk.startsWith(message))
        m_message = chunk;
    return chunk;
}
