#include "model/configuration/sistema61.h"

#include "platform/aplicacion.h"
#include "platform/numbers.h"

namespace {

constexpr int optionCount = 396;
constexpr int optionsPerRow = 4;
constexpr Cell firstOption{36, 1};
constexpr int displayOption = 232;

constexpr Cell optionCell(int option) {
    if (option < 0 || option >= optionCount)
        return {-1, -1};
    return {firstOption.cell + option % optionsPerRow, firstOption.row + option / optionsPerRow};
}

} // namespace

QString Sistema61::Params(int option) const {
    const QString &text = (*this)[optionCell(option)];
    return option == displayOption && number(text) == 0 ? u"1"_s : text;
}

void Sistema61::Params(int option, const QString &text) {
    set(optionCell(option), text);
}

const TextTable &Sistema61::Arrambiente() {
    Ambiente(0, 0, Aplicacion::version);
    return m_ambiente;
}
