#include "dialogs/operands/sampler_menu.h"

#include "dialogs/operands/configuration_change.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/name_marks.h"
#include "names/pins.h"
#include "names/routines.h"
#include "names/scan_groups.h"
#include "platform/numbers.h"
#include "tasks/sampler.h"
#include "workbench/workbench.h"

namespace {

/// Finds out what a sampler works with. Each step answers nothing when the user gives up.
class SamplerQuestions {
public:
    SamplerQuestions(Workbench &workbench, Sampler sampler)
        : m_sistema(workbench.open.sistema), m_prompts(workbench.prompts), m_sampler(sampler) {}

    std::optional<SamplerChoice> ask() const {
        switch (m_sampler) {
        case Sampler::Overflow:
            return oneOf(channelsOfTimer(m_sistema, 2) > 0,
                         u"Digite el Temporizador a Utilizar   1, 2"_s, {u"1"_s, u"2"_s});
        case Sampler::CompareTimer1:
        case Sampler::CompareTimer2:
            return oneOf(channelsOfTimer(m_sistema, m_sampler == Sampler::CompareTimer1 ? 1 : 2)
                             > 1,
                         u"Digite el Canal del Temporizador   0, 1"_s, {u"0"_s, u"1"_s});
        case Sampler::RisingEdge:
        case Sampler::FallingEdge:
            return listed(Listapines(m_sistema, PinsListed::WithIrq), pinOf);
        case Sampler::Device:
            return listed(Listadispositivos(m_sistema), firstWordOf);
        case Sampler::BusDelay:
            if (const std::optional<QString> cycles = askBusCycles(m_prompts))
                return SamplerChoice{m_sampler, *cycles};
            return {};
        case Sampler::Subroutine:
            return listed(Listarutinas(m_sistema, RoutinesListed::WithAssembler),
                          Propfunciones::presasig);
        case Sampler::TimeBase:
            return listed(Listafrecuencias(m_sistema), firstWordOf);
        default:
            return SamplerChoice{m_sampler};
        }
    }

private:
    static QString pinOf(const QString &entry) {
        return entry == u"PORT_IRQ" ? u"IRQ"_s : right(entry, 2);
    }
    static QString firstWordOf(const QString &entry) { return entry.section(u' ', 0, 0); }

    /// Any other answer leaves the group the sampler that it has.
    std::optional<SamplerChoice> oneOf(bool hasChoice, const QString &prompt,
                                       const QStringList &answers) const {
        if (!hasChoice)
            return SamplerChoice{m_sampler};
        const std::optional<QString> answer = m_prompts.input({.prompt = prompt});
        if (!answer || !answers.contains(trim(*answer)))
            return {};
        return SamplerChoice{m_sampler, trim(*answer)};
    }

    std::optional<SamplerChoice> listed(const QStringList &entries,
                                        QString (*argumentOf)(const QString &)) const {
        std::optional<SamplerChoice> choice;
        QList<Prompts::Item> items;
        for (int i = 0; i < entries.size(); ++i)
            items.append({entries[i], [&, i] {
                              choice = SamplerChoice{m_sampler, argumentOf(entries[i]), i};
                          }});
        m_prompts.menu(items);
        return choice;
    }

    const Sistema61 &m_sistema;
    Prompts &m_prompts;
    Sampler m_sampler;
};

bool hasEntriesFor(const Sistema61 &sistema, Sampler sampler) {
    if (sampler == Sampler::Device)
        return !Listadispositivos(sistema).isEmpty();
    if (sampler == Sampler::Subroutine)
        return !Listarutinas(sistema, RoutinesListed::WithAssembler).isEmpty();
    return sampler != Sampler::TimeBase || !Listafrecuencias(sistema).isEmpty();
}

Prompts::Item samplerItem(Workbench &workbench, Sampler sampler) {
    Sistema61 &sistema = workbench.open.sistema;
    const bool asks = sampler != Sampler::None && sampler != Sampler::VariableTimer1
                      && sampler != Sampler::VariableTimer2;
    Prompts::Item item = changingItem(
        workbench, samplerName(sampler) + (asks ? u" ..."_s : QString()), [&, sampler] {
            if (const auto choice = SamplerQuestions(workbench, sampler).ask();
                choice && !setSampler(sistema, *choice))
                workbench.prompts.message({.text = samplersTimerInUse.toString()});
        });
    item.enabled = hasEntriesFor(sistema, sampler);
    item.checked = sampler == presentSampler(sistema);
    return item;
}

} // namespace

std::optional<QString> askBusCycles(Prompts &prompts) {
    constexpr double tooMany = 200'001;
    const std::optional<QString> answer =
        prompts.input({.prompt = u"Digite la Cantidad de Ciclos de Bus del Retardo"_s});
    const double cycles = number(answer.value_or(QString()));
    return cycles > 0 && cycles < tooMany ? std::optional(decimal(cycles)) : std::nullopt;
}

Prompts::Item samplerMenu(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    Prompts::Item menu{.text = u"Muestreo: "_s + samplerCaption(sistema)};
    for (const Sampler sampler : offeredSamplers(sistema))
        menu.items += samplerItem(workbench, sampler);
    return menu;
}
