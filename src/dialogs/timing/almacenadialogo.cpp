#include "dialogs/timing/almacenadialogo.h"

#include "build/resources/flash_plan.h"
#include "dialogs/operands/scan_group_row.h"
#include "dialogs/operands/typed_flash_entry.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

bool Almacenadialogo::load() {
    m_flash = readFlashSettings(sistema());
    return true;
}

bool Almacenadialogo::store() {
    if (!storeArray())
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

void Almacenadialogo::describeArrays(DialogPage &page) {
    page.combo(1, u"Arreglos de Memoria Flash"_s,
               Listamemoria(sistema(), MemoryListed::FlashVectors), m_array.listed)
        .then([this] { showListedArray(); });
    page.text(2, u"Nombre del Arreglo"_s, m_array.name).then([this] { changeName(); });
    page.text(3, u"Datos Iniciales del Arreglo"_s, m_array.content);
    page.value(3, u"Longitud del Arreglo"_s, {0, 16384}, m_array.length);
    page.button(0, u"Agregar Arreglo a la Memoria Flash"_s, [this] { beginArray(); });
    page.apply([this] { storeArray(); });
}

void Almacenadialogo::showListedArray() {
    const FlashEntry entry = readFlashEntry(sistema(), m_array.listed);
    m_array.name = m_array.listed;
    m_array.content = entry.content;
    if (!entry.length.isEmpty())
        m_array.length = wholeNumber(entry.length);
}

bool Almacenadialogo::isStored(const QString &name) {
    return Listamemoria(sistema(), MemoryListed::FlashVectors).contains(upper(name.trimmed()));
}

QString Almacenadialogo::askForName() {
    return upper(prompts().input({u"Digite el Nombre del Nuevo Arreglo"_s}).value_or(QString()));
}

/// Another name is another array: what was typed for the one before stays with that.
void Almacenadialogo::changeName() {
    const QString name = upper(m_array.name.trimmed());
    if (m_array.listed.isEmpty() || name == m_array.listed)
        return;
    m_array.name = m_array.listed;
    if (storeArray())
        m_array.name = name;
}

/// The fields show it then, and its data may follow.
void Almacenadialogo::beginArray() {
    QString name = upper(m_array.name.trimmed());
    if (name.isEmpty() || name == m_array.listed) {
        if (!name.isEmpty() && !storeArray())
            return;
        name = askForName();
        if (name.isEmpty())
            return;
        m_array.name = name;
    }
    if ((isStored(name) && m_array.content.isEmpty()) || storeArray()) {
        m_array.listed = name;
        showListedArray();
    }
}

/// Empties the fields. False: the user has been told why not, and they stay.
bool Almacenadialogo::storeArray() {
    constexpr int usualLength = 16;
    if (m_array.name.isEmpty() && !m_array.content.isEmpty()) {
        m_array.name = askForName();
        if (m_array.name.isEmpty())
            return false;
    }
    if (m_array.length == 0 && m_array.content.isEmpty()) {
        if (m_array.listed.isEmpty() && isStored(m_array.name)) { // it was only named
            m_array = {};
            return true;
        }
        m_array.length = usualLength;
    }
    if (!storeTypedFlashEntry(workbench(), MemoryListed::FlashVectors, m_array.name,
                              flashVectorData(m_array.length, m_array.content)))
        return false;
    m_array = {};
    return true;
}
