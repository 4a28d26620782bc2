#include "dialogs/operands/operand_place.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int indexingDevices[] = {
    46,  47,  50,  51,  52,  53,  56,  58,  60,  61,  68,  69,  70,  71,  72,  73,  74,
    75,  76,  77,  80,  82,  86,  87,  94,  96,  97,  98,  99,  100, 101, 110, 112, 113,
    116, 117, 120, 123, 125, 144, 145, 148, 154, 155, 156, 157, 158, 159, 161, 163, 165,
    166, 172, 247, 276, 277, 280, 282, 296, 297, 298, 299, 310, 317, 323, 325};

constexpr int extendedDevices[] = {
    50,  51,  52,  53,  56,  58,  60,  61,  62,  63,  84,  86,  87,  88,  89,  90,  91,
    92,  93,  94,  95,  96,  97,  98,  99,  100, 101, 108, 109, 110, 111, 112, 114, 120,
    121, 122, 123, 125, 126, 127, 128, 129, 130, 131, 132, 133, 134, 135, 136, 137, 138,
    139, 140, 141, 142, 143, 148, 150, 151, 152, 153, 154, 155, 156, 157, 158, 159, 161,
    163, 165, 166, 167, 170, 171, 172, 173, 174, 175, 280, 281, 282, 283, 292, 293, 294,
    296, 297, 298, 299, 310, 311, 323, 325, 370, 371, 374, 375};

// These reach that far only when the configuration gives them a long pointer.
constexpr int displayDevices[] = {162, 164};
constexpr int busDevices[] = {168, 169, 368, 369};

} // namespace

bool OperandPlace::isExternalAddress() const {
    constexpr int lettersOfOperation = 2;
    // A block may have an enabler before its other operands.
    static const QRegularExpression codeUpToAddress(u"^(?:RD[BC]?|WR[BC]?[Ww]..)M"_s);
    const bool isByte =
        kind == Tipoasigna::Bytes || kind == Tipoasigna::Tablas || kind == Tipoasigna::Memflash;
    const auto match = codeUpToAddress.match(instruction);
    return isByte && match.hasMatch() && match.capturedLength() == lettersOfOperation + operand + 1;
}

bool Habilitaasignacion(const Sistema61 &sistema, const OperandPlace &place,
                        Addressing addressing) {
    const auto isAmong = [&](const auto &devices) {
        return std::ranges::find(devices, place.device) != std::end(devices);
    };
    if (addressing == Addressing::Indexed)
        return place.mayBeIndexed && isAmong(indexingDevices);
    return isAmong(extendedDevices)
           || (isAmong(displayDevices) && !sistema[cell::displayVectors].isEmpty())
           || (isAmong(busDevices) && number(sistema[cell::softwareI2cMode]) > 1);
}
