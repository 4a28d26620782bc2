#include "dialogs/program/registrodialogo.h"

#include "components/component_work.h"
#include "dialogs/framework/dialogo61.h"
#include "platform/numbers.h"
#include "workbench/component_commands.h"
#include "workbench/workbench.h"

bool Registrodialogo::load() {
    const ComponentWork &work = *workbench().component;
    if (!work.file.Configobjetos.contains(work.Objconfig))
        return false;
    m_before = work.file.Configobjetos[work.Objconfig];
    m_choices = choicesOf(m_before);
    m_name = m_before.value;
    m_comment = m_before.comment;
    m_type = m_choices.types.first();
    m_mode = m_choices.modes.first();
    m_kind = m_before.kind;
    m_reference = m_choices.references.first();
    m_field = m_choices.fields.value(0, m_before.field);
    return true;
}

void Registrodialogo::describe(Dialogo61 &dialogo) {
    DialogPage &page = dialogo.page(u"Configura <%1> del Componente %2"_s.arg(
        zeroPadded(m_before.number, Registroconfiguracion::numberDigits),
        Nombreobjeto(workbench())));
    page.text(0, u"Nombre:"_s, m_name);
    page.text(2, u"Comentario:"_s, m_comment);
    page.combo(0, u"Tipo:"_s, m_choices.types, m_type);
    page.combo(1, u"Comportamiento:"_s, m_choices.modes, m_mode);
    page.combo(2, u"Grupo:"_s, {m_kind}, m_kind);
    page.combo(3, u"Referencia:"_s, m_choices.references, m_reference);
    if (m_choices.fields.isEmpty())
        page.text(1, u"Argumento:"_s, m_field);
    else
        page.combo(4, u"Argumento:"_s, m_choices.fields, m_field);
}

bool Registrodialogo::store() {
    using Record = Registroconfiguracion;
    const QString field = trim(cellText(m_field));
    if (!isFieldOf(m_before, field)) {
        prompts().message({.text = u"El Argumento Debe Ser un Número de Hasta Cinco Cifras"_s});
        return false;
    }
    Record edited = m_before;
    edited.type = Record::Type(m_type.front().unicode());
    edited.mode = Record::Mode(m_mode.front().unicode());
    if (m_reference == Record::noReference)
        edited.reference.reset();
    edited.field = field.rightJustified(Record::fieldLength, u'0');
    edited.value = cellText(m_name);
    edited.comment = cellText(m_comment);
    storeEdited(workbench().component->file, m_before, Objetopropiedades(m_before, edited));
    return true;
}
