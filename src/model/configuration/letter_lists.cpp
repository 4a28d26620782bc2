#include "model/configuration/letter_lists.h"

#include "model/configuration/sistema61.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

namespace {

struct OfferedLetter {
    QString letter, caption;
};

std::optional<QString> tickLetters(Prompts &prompts, const QString &caption,
                                   const QList<OfferedLetter> &offers, const QString &text) {
    OptionsBox box{.caption = caption, .frame = u"PUERTOS"_s};
    for (const OfferedLetter &offer : offers)
        box.lines.append({.caption = offer.caption, .state = text.contains(offer.letter)});
    if (!prompts.fill(box))
        return {};
    QStringList ticked;
    for (qsizetype line = 0; line < offers.size(); ++line)
        if (box.lines[line].state != 0)
            ticked.append(offers[line].letter);
    return ticked.join(u',');
}

/// The first letter of a form's name is the one that is stored.
OptionsBox::Line stateFormLine(int sequence, const QString &letter) {
    static const QStringList forms{u"Indexado Rts"_s, u"Relativo Rts"_s, u"Simple Jmp"_s,
                                   u"Corto Jmp"_s};
    OptionsBox::Line line{decimal(sequence + 1),
                          letter == u"N" ? QStringList{u"No existe"_s} : forms};
    for (int form = 0; form < line.states.size(); ++form)
        if (left(line.states[form], 1) == letter)
            line.state = form;
    return line;
}

} // namespace

std::optional<QString> Armapuertos(Prompts &prompts, const Sistema61 &sistema, const QString &text,
                                   PortsOffered offered) {
    QList<OfferedLetter> ports;
    for (int port = 0; port < portCount; ++port)
        if (const QString name = trim(sistema[inPairs(cell::portSuffixes, port)]); !name.isEmpty())
            ports.append({name, u"PUERTO "_s + name});
    if (offered == PortsOffered::WithLowVoltage && !sistema[cell::lowVoltageBit].isEmpty())
        ports.append({lowVoltagePort, u"BAJO VOLTAJE"_s});
    return tickLetters(prompts, u"Edición de Puertos"_s, ports, text);
}

std::optional<QString> Armaseriales(Prompts &prompts, const Sistema61 &sistema,
                                    const QString &text) {
    QList<OfferedLetter> modules;
    for (const QString &module : {u"I SERIAL_I2C"_s, u"C SERIAL_SCI"_s, u"S SERIAL_SPI"_s})
        if (sistema[cell::communicationPorts].contains(module.front()))
            modules.append({module.front(), module});
    return tickLetters(prompts, u"Edición de Seriales"_s, modules, text);
}

std::optional<QString> Armaprocesos(Prompts &prompts, const QString &text) {
    OptionsBox box{.caption = u"Formato de Estados"_s, .frame = u"PROCESOS"_s};
    for (int sequence = 0; sequence < Sistema61::sequenceCount; ++sequence)
        box.lines.append(stateFormLine(sequence, mid(trim(text), 2 * sequence + 1, 1)));
    if (!prompts.fill(box))
        return {};
    QString forms;
    for (const OptionsBox::Line &line : std::as_const(box.lines))
        forms += left(line.states[line.state], 1) + u',';
    return forms;
}
