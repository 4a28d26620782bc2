#include "build/templates/template_server.h"

#include "build/templates/chunk_reader.h"
#include "build/templates/macro_arguments.h"

TemplateServer::TemplateServer(BuildContext &context) : m_context(context) {}

void TemplateServer::start(const QString &text, const QString &storedProcedures) {
    m_text = TemplateText(text);
    m_procedures = StoredProcedures(storedProcedures);
    m_message.clear();
}

QString TemplateServer::Rsistema(const QString &inserted) {
    if (!m_message.isEmpty())
        return m_message;
    const QString macro = takeMacroArguments(m_context.prepared.Argumentosmacro, inserted);
    const QString chunk = ChunkReader(m_context, m_text, m_procedures).read(macro);
    if (chunk.startsWith(message))
        m_message = chunk;
    return chunk;
}
