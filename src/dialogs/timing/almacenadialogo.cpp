#include "dialogs/timing/almacenadialogo.h"

#include "build/resources/flash_plan.h"
#include "dialogs/operands/scan_group_row.h"
#include "platform/numbers.h"

bool Almacenadialogo::load() {
    m_flash = readFlashSettings(sistema());
    return true;
}

bool Almacenadialogo::store() {
    if (!m_array.store())
        return false;
    storeService();
    return true;
}

void Almacenadialogo::describe(Dialogo61 &dialogo) {
    const QString caption = u"Configuración de los Recursos de Flash"_s;
    describeService(dialogo.page(u"General"_s, caption));
    describeArrays(dialogo.page(u"Arreglos"_s, caption));
}

// --- The service

void Almacenadialogo::describeService(DialogPage &page) {
    scanGroupRow(page, workbench(), u"Velocidad de Barrido"_s, m_flash.group);
    page.combo(0, u"Modo de Operación"_s, flashModeNames, m_flash.mode);

    page.frame();
    page.text(0, u"Bandera Fin de Borrado"_s, m_flash.erasedFlag);
    page.value(0, u"Ciclos de Borrado"_s, {0, 32}, m_flash.eraseCycles);

    page.frame();
    page.text(1, u"Bandera Fin de Escritura"_s, m_flash.writtenFlag);
    page.value(1, u"Ciclos de Escritura"_s, {0, 64}, m_flash.writeCycles);

    describeReserve(page);
    page.apply([this] {
        storeService();
        load();
    });
}

void Almacenadialogo::storeService() {
    if (m_flash.mode > 0)
        tellIfStaysOff(workbench(), group::flash, m_flash.group);
    writeFlashSettings(sistema(), m_flash);
}

void Almacenadialogo::describeReserve(DialogPage &page) {
    constexpr int mostPages = 32;
    const QString pageLength = sistema()[cell::flashPageLength];
    QList<int> lengths;
    for (int pages = 0; pages <= mostPages; ++pages)
        lengths += rounded(pages * number(pageLength));

    QString &reserved = m_flash.reservedLength;
    page.frame();
    page.check(0,
               u"Memoria Flash Al Principio del Mapa.             Paginas de %1 Bytes"_s.arg(
                   pageLength),
               m_flash.reserves)
        .then([this, &reserved, pageLength] {
            tell(u"Debe Quemar el Microcontrolador en Modo Monitor Para que el Cambio Tenga "
                 "Efecto"_s);
            if (reserved.isEmpty())
                reserved = pageLength;
        });
    page.value(2, u"Longitud de la Memoria"_s, ValueLimits::oneOf(lengths),
               {wholeNumber(reserved), [&reserved](int bytes) { reserved = decimal(bytes); }});
}

// --- The arrays

bool Almacenadialogo::ArrayFields::hasData() const {
    return !content.isEmpty();
}

QString Almacenadialogo::ArrayFields::data() const {
    constexpr int usualLength = 16;
    return flashVectorData(length == 0 && content.isEmpty() ? usualLength : length, content);
}

void Almacenadialogo::ArrayFields::show(const FlashEntry &entry) {
    content = entry.content;
    length = wholeNumber(entry.length);
}

void Almacenadialogo::describeArrays(DialogPage &page) {
    page.combo(1, u"Arreglos de Memoria Flash"_s,
               Listamemoria(sistema(), MemoryListed::FlashVectors), m_array.listed)
        .then([this] { m_array.showListed(); });
    page.text(2, u"Nombre del Arreglo"_s, m_array.name).whenTyped([this] { m_array.finishName(); });
    page.text(3, u"Datos Iniciales del Arreglo"_s, m_array.content);
    page.value(3, u"Longitud del Arreglo"_s, {0, 16384}, m_array.length);
    page.button(0, u"Agregar Arreglo a la Memoria Flash"_s, [this] { m_array.add(); });
    page.apply([this] { m_array.store(); });
}
