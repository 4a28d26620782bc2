#include "grid/environment_rules.h"

#include "platform/numbers.h"
#include "target/programmer/programmer_search.h"

#include <limits>

namespace {

const QString automaticOption = u"AUTO"_s;
constexpr double noLimit = std::numeric_limits<double>::infinity();

constexpr struct NumberOption {
    Cell option;
    int digits; ///< only the last ones count
    QStringView whenEmpty;
    double lowest = -noLimit, highest = noLimit;
    QStringView whenOutside = {};
} numberOptions[] = {
    {cell::linkTime, 4, u"200", -noLimit, 5000, u"5000"},
    {cell::monitorFrequency, 10, u"16000000", 1'000'000, 32'000'000, u"16000000"},
    {cell::powerOffTime, 6, u""},
    {cell::bootloaderRate, 5, u"19200", 14400, noLimit, u"19200"},
};

QString limitedNumber(const NumberOption &rule, const QString &typed) {
    if (typed.isEmpty())
        return rule.whenEmpty.toString();
    const double value = number(right(typed, rule.digits));
    return value < rule.lowest || value > rule.highest ? rule.whenOutside.toString()
                                                       : decimal(value);
}

QString oscillatorTrimText(const QString &typed, Board &board) {
    constexpr int digits = 3, highest = 255;
    const int value = wholeNumber(right(typed, digits));
    const bool automatic =
        typed.isEmpty() || typed == automaticOption || value < 0 || value > highest;
    board.trim = automatic ? Board().trim : value;
    return automatic ? automaticOption : decimal(value);
}

QString portNumberText(const QString &typed) {
    constexpr int lastPort = 16;
    if (typed == portChoice::none)
        return typed;
    return number(typed) >= 1 && number(typed) <= lastPort ? decimal(wholeNumber(typed))
                                                           : automaticOption;
}

} // namespace

QString acceptedOption(Cell option, const QString &typed, Board &board) {
    for (const NumberOption &rule : numberOptions)
        if (rule.option == option)
            return limitedNumber(rule, typed);
    if (option == cell::oscillatorTrim)
        return oscillatorTrimText(typed, board);
    if (option == cell::portNumber)
        return portNumberText(trim(typed));
    if (option == cell::terminalSettings && typed.isEmpty())
        return u"1200,N,8,2"_s;
    return typed;
}
