#include "tree/resource_needs.h"

#include "build/resources/scan_groups.h"
#include "model/program/programa61.h"
#include "platform/text.h"

namespace {

constexpr QStringView timingBlocks =
    u";NDBKTFBN_;NDBFTFBN_;FDBKTFBN_;FDBFTFBN_;PLBKTFBN_;PLBFTFBN_"
    u";OSFKTFBN_;OSFFTFBN_;SDBKTFBN_;SDBFTFBN_;NLBDTWBN_;NLBWTWBN_;";
constexpr QStringView displayBlocks = u";VSBONNNN_;VSFONNNN_;VSWONNNN_;";
constexpr QStringView flashBlocks = u";CLKMNNNN_;WRFKMNNN_;CLFMNNNN_;WRFFMNNN_;";
constexpr QStringView busBlocks = u";RDMKKWNN_;WRWKKMNN_;";

bool isAmong(QStringView blocks, const QString &instruction) {
    return blocks.contains(QString(u';' + instruction + u';'));
}

bool hasSoftwareBus(const Sistema61 &sistema) {
    return !sistema[cell::softwareI2cClock].isEmpty() && !sistema[cell::softwareI2cWrite].isEmpty()
           && !sistema[cell::softwareI2cRead].isEmpty();
}

} // namespace

QString dialogOfMissingResource(const Sistema61 &sistema, const QString &instruction) {
    const auto unscanned = [&](int resource) { return ofAllGroups(sistema, resource).isEmpty(); };
    if (isAmong(timingBlocks, instruction) && unscanned(group::timing))
        return u"TIEMPOREAL"_s;
    if (isAmong(displayBlocks, instruction) && unscanned(group::display))
        return u"DISPLAY"_s;
    if (isAmong(displayBlocks, instruction) && sistema[cell::firstDisplayFormat].isEmpty())
        return u"FORMATOS"_s;
    if (isAmong(flashBlocks, instruction) && unscanned(group::flash))
        return u"ALMACENA"_s;
    if (isAmong(busBlocks, instruction) && !hasSoftwareBus(sistema))
        return u"BUSIICSOFT"_s;
    return {};
}

bool lacksBusRoutine(const Programa61 &programa, const QString &instruction) {
    if (!isAmong(busBlocks, instruction))
        return false;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (programa.Main(Programa61::Instruction, row) == u"LLBMNNNN_"
            && programa.Main(Programa61::OperandValue + 1, row) == u"I2CDEVICE")
            return false;
    return true;
}
