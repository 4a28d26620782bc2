#include "dialogs/program/ajustesdialogo.h"

#include "build/resources/whole_figures.h"
#include "model/configuration/adjustments.h"
#include "model/program/input_boxes.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

namespace {

constexpr int adjustedColumn = 4;

QStringList Muestraajuste(const Sistema61 &sistema, const Registroajuste &record) {
    static const QStringList types{u"CONST"_s, u"FLASH"_s, u"TABLA"_s};
    static const QStringList views{u"VALOR"_s, u"LISTA"_s, u"TABLA"_s};
    return {decimal(record.slot), types[int(record.type)], record.description,
            views[int(record.view)], record.value(sistema)};
}

/// Empty: all are bytes. An item without a number leaves its own as it is.
QString itemThatIsNoByte(const QString &list) {
    constexpr int largestByte = 255;
    for (const QString &each : list.split(u','))
        if (const QString item = trim(each);
            !item.isEmpty()
            && (!isWholeFigure(item) || number(item) < 0 || number(item) > largestByte))
            return item;
    return {};
}

} // namespace

void Ajustesdialogo::describe(Dialogo61 &dialogo) {
    const QList<Registroajuste> records = Controlajustes::listed(sistema());
    GridContent grid{
        .headings = {u"Nro"_s, u"Tipo"_s, u"Configuración"_s, u"Vista "_s, u"Valor a Ajustar"_s},
        .widths = {3, 6, 30, 6, 56},
        .fixedColumns = 1};
    for (const Registroajuste &record : records)
        grid.rows.append(Muestraajuste(sistema(), record));
    const QString caption = u"Ajustes de Producción"_s;
    dialogo.page(u"Configuraciones de la Aplicación"_s, caption)
        .grid(0, caption, grid, [this, records](int row, int column) {
            if (column == adjustedColumn && row >= 0 && row < records.size())
                edit(records[row]);
        });
}

bool Ajustesdialogo::mayClose() {
    if (!Controlajustes::areShown(sistema()))
        return true;
    tell(u"Debe Cambiar los Ajustes de Producción en Herramientas/Configuracione generales"_s);
    return false;
}

void Ajustesdialogo::edit(const Registroajuste &record) {
    if (record.view == Registroajuste::View::Value)
        return editValue(record);
    const bool isList = record.view == Registroajuste::View::List;
    const QString present = record.value(sistema());
    const QString typed = Inputstr(prompts(), sistema(), workbench().open.programa.marks,
                                   {.mode = InputMode::TXT,
                                    .prompt = isList ? u"Digite los Items de la Lista"_s
                                                     : u"Digite los Items de la Tabla"_s,
                                    .proposal = present})
                              .text;
    // A vector may hold characters too, which the list does not show.
    if (typed.isEmpty() || typed == present)
        return;
    if (!isList)
        record.setTable(sistema(), typed);
    else if (const QString item = itemThatIsNoByte(typed); !item.isEmpty())
        tell(u"%1 No es un Byte. Digite Números de 0 a 255, con Comas"_s.arg(item));
    else if (!record.setList(sistema(), typed))
        tell(u"En el Vector Solo Caben %1 Bytes"_s.arg(record.capacity(sistema())));
}

void Ajustesdialogo::editValue(const Registroajuste &record) {
    const InputQuestion question =
        constantQuestion(InputMode::CVL, u"Digite el Nombre de la Constante"_s, record.description,
                         sistema()[record.place]);
    const InputAnswer answer =
        Inputstr(prompts(), sistema(), workbench().open.programa.marks, question);
    if (!answer.text.isEmpty())
        sistema().set(record.place, storedConstant(question, answer));
}
