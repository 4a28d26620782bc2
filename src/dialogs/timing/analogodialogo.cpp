#include "dialogs/timing/analogodialogo.h"

#include "build/resources/converter.h"
#include "dialogs/framework/optional_choice.h"
#include "dialogs/operands/byte_field.h"
#include "dialogs/operands/scan_group_row.h"
#include "names/flags.h"
#include "names/memory.h"
#include "tasks/tareabarrido.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <utility>

namespace {

const QStringList conversionFormats{u"0 No_signado de 8 bits"_s, u"1 Signado de 8 bits"_s,
                                    u"2 No_signado de 16 bits"_s, u"3 Signado de 16 bits"_s};

QString channelTab(int number) {
    return u"Canal ADC-%1"_s.arg(number);
}

void describeScalePoint(DialogPage &page, const QString &title, int index, QString &measured,
                        QString &presented) {
    page.frame(title);
    page.text(index, u"Valor Medido"_s, measured);
    page.text(8 + index, u"Valor a Presentar"_s, presented).beside();
}

} // namespace

bool Analogodialogo::load() {
    m_converter = readConverter(sistema(), workbench().releasedMeasures);
    if (m_converter.channels.isEmpty()) {
        tell(u"El Microcontrolador No Tiene Entradas Análogo - Digitales"_s);
        return false;
    }
    for (ConverterChannel &channel : m_converter.channels)
        if (!channel.variable.isEmpty())
            channel.format = storedItem(conversionFormats, channel.format);
    return true;
}

bool Analogodialogo::store() {
    const bool wasOff = Tareabarrido::buscar(sistema(), group::converter) == noGroup;
    const auto isUsed = [](const ConverterChannel &channel) { return !channel.variable.isEmpty(); };
    const bool isOff = m_converter.group == noGroup;
    if (isOff && wasOff && std::ranges::any_of(m_converter.channels, isUsed)) {
        tell(u"Debe Asignar la Velocidad de Barrido"_s);
        return false;
    }
    for (int number = 0; !isOff && number < m_converter.channels.size(); ++number) {
        const QString objection = objectionToScale(sistema(), m_converter.channels[number]);
        if (!objection.isEmpty()) {
            tell(channelTab(number) + u": "_s + objection);
            return false;
        }
    }
    tellCuts(prompts(), writeConverter(sistema(), m_converter));
    ConverterScales &released = workbench().releasedMeasures;
    released = m_converter.scales;
    for (const ConverterChannel &channel : std::as_const(m_converter.channels))
        released.remove(channel.variable);
    return true;
}

void Analogodialogo::describe(Dialogo61 &dialogo) {
    for (int number = 0; number < m_converter.channels.size(); ++number) {
        DialogPage &page = dialogo.page(channelTab(number), u"Entradas Análogo - Digitales"_s);
        describeCommon(page);
        describeChannel(page, number);
        page.apply();
    }
}

void Analogodialogo::describeCommon(DialogPage &page) {
    for (int number = 0; number < converterChannelCount; ++number)
        page.shown(32 + number, channelTab(number), converterChannel(sistema(), number).variable)
            .sharesLine = number % 2 == 1;
    page.combo(24, u"Bandera Escalamiento"_s, orNone(Listabanderas(sistema())),
               m_converter.scalingFlag);
    scanGroupRow(page, workbench(), u"Velocidad de Barrido del ADC"_s, m_converter.group);
}

void Analogodialogo::describeChannel(DialogPage &page, int number) {
    ConverterChannel &channel = m_converter.channels[number];
    page.frame();
    byteField(page, workbench(), 1 + number,
              u"Variable de Destino de la Conversión ADC   ==>  PT"_s
                  + pinOfConverterChannel(sistema(), number),
              {channel.variable, [this, number](const QString &chosen) {
                   chooseConverterVariable(sistema(), workbench().open.programa, m_converter,
                                           number, chosen);
               }});
    if (converterChannel(sistema(), number).variable.isEmpty())
        return;
    page.combo(8 + number, u"Formato de Conversión Análogo - Digital"_s, conversionFormats,
               channel.format);
    page.combo(16 + number, u"Campo de Flash para Escalamiento Análogo - Digital"_s,
               orNone(Listamemoria(sistema(), MemoryListed::FlashVectors)), channel.flashField);
    page.value(number, u"Cantidad de Ciclos de Integración Análogo - Digital"_s, {1, 31},
               asNumber(channel.integrations));
    describeScalePoint(page, u"Valores del Punto Alto para el Escalamiento"_s, number,
                       channel.measuredHigh, channel.presentedHigh);
    describeScalePoint(page, u"Valores del Punto Bajo para el Escalamiento"_s, 16 + number,
                       channel.measuredLow, channel.presentedLow);
}
