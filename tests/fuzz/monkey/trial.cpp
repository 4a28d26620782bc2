#include "trial.h"

#include "build/assembler/assembler_run.h"
#include "build/assembler/listing.h"
#include "build/codegen/linked_conditions.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "chip/test_chip.h"
#include "files/text_file.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "platform/whole_file.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

#include <QRandomGenerator>

namespace {

constexpr int firstDrawn = 2; ///< a new program has a block, which does nothing
using Addresses = QHash<QString, int>;

// --- What the user may have meant

/// A register that sets up the chip; the levels of the pins do no harm.
bool isControlRegister(int address) {
    constexpr int ports = 4, portE = 8, registers = 0x40, systemRegisters = 0xFE00;
    return (address >= ports && address < registers && address != portE)
           || address >= systemRegisters;
}

/// The block can reach any place of the memory, since he gave it one, or counts up to it.
bool reachesAnything(const Workbench &workbench, const Addresses &addresses, int row) {
    const Programa61 &programa = workbench.open.programa;
    const AliasTable &aliases = workbench.prepared.aliases;
    const QString instruction = programa.Main(Programa61::Instruction, row);
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const OperandUse use = OperandUse::of(programa, row, operand);
        const auto part = OperandPart::of(programa.Main(Programa61::OperandValue + operand, row));
        if (use.isIndirect || part.isIndexed)
            return true;
        const QString real = Aliastoreal(aliases, part.name).text;
        const QString place = real.section(u',', -1);
        if (use.writes && isControlRegister(addresses.value(place, wholeNumber(place))))
            return true;
        // A routine that is no segment stands in his assembly.
        if (instruction.startsWith(u"LL") && use.kind == u'M'
            && workbench.open.programa.Rutinas.contains(real + u':'))
            return true;
    }
    return false;
}

bool mayMeanAnything(const Workbench &workbench, const Addresses &addresses) {
    const Programa61 &programa = workbench.open.programa;
    for (int row = firstDrawn; row <= programa.Cantidadmain(); ++row)
        if (hasUsersCode(programa, row) || reachesAnything(workbench, addresses, row))
            return true;
    return false;
}

// --- What he cannot have meant

/// The assembler's own words, for a line that he did not write.
QString assemblersComplaint(const Workbench &workbench, const BuildFailure &failure) {
    using Place = BuildFailure::Place;
    const QString report =
        Recuperacadena(workbench.folders.path(u"X.Err"_s)).value_or(QString()).section(u": "_s, 1);
    const QString words = report.section(lineEnd, 0, 0);
    const bool isHis =
        failure.place == Place::Routine
        || (failure.place == Place::Block && hasUsersCode(workbench.open.programa, failure.where));
    if (isHis || words.isEmpty() || !failure.message.contains(words))
        return {};
    return u"the assembler complains: "_s + failure.message;
}

/// Every block leaves a label at its end, but for linked conditions, which become one block.
QString missingBlock(const Workbench &workbench, const Addresses &addresses) {
    const ProgramFlow flow =
        flowOf(workbench.open.sistema, workbench.open.programa, workbench.prepared.aliases);
    QStringList missing;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(workbench.open.programa, segment))
            if (row >= firstDrawn && !isIdleTask(segment, flow[std::size_t(segment)])
                && !isLinked(workbench.open.programa, row)
                && !addresses.contains(localLabel(row, u'9')))
                missing += u"%1 of segment %2 (%3)"_s.arg(row).arg(segment).arg(
                    workbench.open.programa.Main(Programa61::Instruction, row));
    return missing.isEmpty() ? QString() : u"no code for block "_s + missing.join(u", ");
}

QString faultOf(const Workbench &workbench, const Addresses &addresses) {
    constexpr auto start = 300ms, moment = 20ms;
    constexpr int moments = 50;
    constexpr gp32::Drive levels[]{gp32::Drive::PullUp, gp32::Drive::PullDown};
    constexpr int pinsOfPort = 8;

    QRandomGenerator random(1);
    QString fault;
    TestChip chip(readFile(imageFile(workbench.folders)).value_or(QByteArray()));
    chip.setNames(addresses);
    chip.setCrystal(number(workbench.open.sistema[cell::crystal]));
    chip.reportFaultsTo([&](gp32::Fault, const QString &message) {
        if (fault.isEmpty())
            fault = message;
    });
    const auto failed = [&] { return !fault.isEmpty(); };
    (void)chip.runUntil(failed, start);
    for (int passed = 0; passed < moments && !failed(); ++passed) {
        const QString name =
            QChar(u'A' + random.bounded(5)) + QString::number(random.bounded(pinsOfPort));
        if (gp32::Pin *pin = chip.findPin(random.bounded(10) == 0 ? u"IRQ"_s : name))
            pin->set(levels[random.bounded(2)]);
        (void)chip.runUntil(failed, moment);
    }
    return fault;
}

} // namespace

Trial buildAndRun(Workbench &workbench) {
    if (const auto failure = Generarcodhex(workbench))
        return {.finding = assemblersComplaint(workbench, *failure)};

    const Addresses addresses =
        readListing(Recuperacadena(workbench.folders.path(u"X.Lst"_s)).value_or(QString()))
            .addresses;
    if (const QString missing = missingBlock(workbench, addresses); !missing.isEmpty())
        return {.builds = true, .finding = missing};
    const QString fault = faultOf(workbench, addresses);
    return {.builds = true,
            .runs = fault.isEmpty(),
            .finding = mayMeanAnything(workbench, addresses) ? QString() : fault};
}
