#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "names/memory.h"
#include "platform/numbers.h"

namespace {

/// What a block writes into the memory of an I2C device.
struct Stored {
    QString source, device, place;
    int first = 0, end = 0;
    bool isSeveral = false; ///< variables, or items of an array

    bool mayContain(const Stored &part) const {
        return isSeveral && part.first >= first && part.end <= end;
    }

    /// Who stores several variables at once may also store one of them.
    bool clashesWith(const Stored &other) const {
        const bool overlap = first < other.end && other.first < end;
        const bool isPart = first != other.first && (mayContain(other) || other.mayContain(*this));
        return device == other.device && place != other.place && source != other.source && overlap
               && !isPart;
    }
};

std::optional<Stored> storedBy(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    constexpr int device = 2, place = 3;
    const int first = hasEnabler(survey.programa, block.row) ? 1 : 0;
    if (block.operation != u"WR" || block.operands.size() <= first + place)
        return {};
    const QString &name = block.operands[first + place];
    const QString clock = u"[RTC_DSXX]"_s; // of whose registers a block may set any part
    if (survey.real(block.operands[first + device]) == survey.real(clock))
        return {};
    if (!Listamemoria(survey.sistema, MemoryListed::ExternalAddresses).contains(name))
        return {};
    const int address = wholeNumber(readFlashEntry(survey.sistema, name).length);
    const int bytes = bytesUsed(survey.programa, survey.prepared.aliases, block.row, first);
    const NamedThing source = thingNamed(survey.prepared, block.operands[first]);
    return Stored{.source = block.operands[first],
                  .device = block.operands[first + device],
                  .place = name,
                  .first = address,
                  .end = address + bytes,
                  .isSeveral = source.thing != Thing::Variable || bytes > source.room};
}

} // namespace

QList<BuildRemark> findSharedPlace(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    QList<Stored> earlier;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const std::optional<Stored> stored = storedBy(survey, block);
            if (!stored || sheet.runners == 0)
                continue;
            for (const Stored &other : std::as_const(earlier))
                if (stored->clashesWith(other))
                    remarks += BuildRemark{
                        u"%1 y %2 Ocupan los Mismos Bytes del Dispositivo Externo: lo que Este "
                        "Dispositivo Guarda Borra al Otro. Déles Direcciones que Disten lo que "
                        "Ocupan"_s.arg(other.place, stored->place),
                        block.row};
            earlier += *stored;
        }
    return remarks;
}

QList<BuildRemark> findUnsentPlace(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    constexpr int device = 2;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const int first = hasEnabler(survey.programa, block.row) ? 1 : 0;
            if (!QStringView(u"RD WR").contains(block.operation) || sheet.runners == 0
                || !isNegated(survey.programa, block.row, first + device))
                continue;
            for (const QString &name : block.operands)
                if (wholeNumber(readFlashEntry(survey.sistema, name).length) != 0
                    && Listamemoria(survey.sistema, MemoryListed::ExternalAddresses).contains(name))
                    remarks += BuildRemark{
                        u"Este Dispositivo No Manda la Dirección %1: se la Quita la Casilla \"Bus "
                        "Extendido\" de sus Propiedades, que es para Expansores. El Bus de una "
                        "Memoria Grande se Elige en la Configuración del Bus I2C"_s.arg(name),
                        block.row};
        }
    return remarks;
}
