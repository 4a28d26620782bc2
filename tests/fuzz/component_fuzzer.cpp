#include "build/resources/pins.h"
#include "components/component_builder.h"
#include "components/component_paste.h"
#include "components/module_library.h"
#include "model/program/alambrado61.h"
#include "model/program/rows.h"
#include "platform/boxes.h"
#include "platform/codepage.h"
#include "platform/silent_prompts.h"
#include "project/documentation.h"
#include "project/program_document.h"

#include <cstdint>
#include <cstdlib>

// A component, or a library of them, is read, written, pasted twice and added to. The first byte
// decides what the user answers.

namespace {

class CapriciousUser : public SilentPrompts {
public:
    explicit CapriciousUser(unsigned seed) : m_state(seed) {}

    Answer message(const Message &message) override {
        return message.buttons == Buttons::OkCancel ? Answer::Ok
               : next(2)                            ? Answer::Yes
                                                    : Answer::No;
    }
    std::optional<QString> input(const Input &input) override {
        const std::optional<QString> answers[] = {{}, input.proposal, u"otro"_s, u"7"_s};
        return answers[next(4)];
    }
    int pickFrom(const ListBox &list) override { return next(int(list.items.size()) + 1) - 1; }

private:
    int next(int choices) {
        m_state = m_state * 1103515245 + 12345;
        return int((m_state >> 16) % unsigned(choices));
    }

    unsigned m_state;
};

ProgramDocument smallProgram() {
    ProgramDocument program{.sistema = {}, .programa = {}, .documentacion = defaultDocumentation()};
    program.sistema.set(cell::scanFrequency, u"1000"_s);
    program.sistema.Interfaz(group::frequency, row::normalGroup, u"100"_s);
    program.sistema.set(cell::portSuffixes, u"B"_s);
    program.sistema.set(cell::portBits, u"0_B0,1_B1,2_B2,3_B3"_s);
    Conformapuertos(program.sistema);
    addRows(program.programa, segment::initialization, 1);
    program.programa.Tarea = segment::normalTasks;
    return program;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size) {
    static const ProgramDocument start = smallProgram();
    if (size == 0)
        return 0;
    QString text = fromCodePage({reinterpret_cast<const char *>(data + 1), qsizetype(size - 1)});
    if (const QStringList modules = modulesIn(text); !modules.isEmpty())
        text = moduleText(withModule(text, u"X"_s, componentEnd), modules.first()).value_or(text);
    const std::optional<Archivocomponente> component = Archivocomponente::parse(text);
    if (!component)
        return 0;
    Archivocomponente::parse(component->text());

    ProgramDocument program = start;
    CapriciousUser user(data[0]);
    for (int copy = 0; copy < 2; ++copy)
        Pegaobjetos(*component, u"X"_s, program, data[0], user);
    if (program.programa.Cantidadmain() >= Programa61::Entradas)
        std::abort();
    const Alambrado61 wiring(program.programa);

    Archivocomponente edited = *component;
    ComponentBuilder builder(edited, program, user);
    builder.Agregasecuencia(0);
    builder.Agregarutina(routineName(0));
    builder.Agregatarea(segment::normalTasks, false);
    return 0;
}
