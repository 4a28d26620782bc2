#include "model/configuration/pin_nature.h"

#include "platform/text.h"

namespace {

constexpr int inputNames = 3; ///< level, rising edge, falling edge
constexpr int outputName = 4;
constexpr int codeColumn = 5; ///< of the page of the pins, whose columns 1 to 4 are the names

constexpr QStringView unused = u"";
constexpr QStringView input = u"0 ENTRA";
constexpr QStringView inputWithPullUp = u"1 ENTRA PULL";
constexpr QStringView both = u"2 ENT/SAL";
constexpr QStringView bothWithPullUp = u"3 E / S PULL";
constexpr QStringView output = u"4 SALIDA";

enum class Edit { OutputNamed, OutputRemoved, InputNamed, InputRemoved };

struct Change {
    Edit edit;
    QStringView from, to;
};

constexpr Change changes[] = {
    {Edit::OutputNamed, unused, output},
    {Edit::OutputNamed, input, both},
    {Edit::OutputNamed, inputWithPullUp, bothWithPullUp},
    {Edit::OutputRemoved, output, unused},
    {Edit::OutputRemoved, both, input},
    {Edit::OutputRemoved, bothWithPullUp, inputWithPullUp},
    {Edit::InputNamed, unused, input},
    {Edit::InputNamed, output, both},
    {Edit::InputRemoved, input, unused},
    {Edit::InputRemoved, both, output},
    {Edit::InputRemoved, bothWithPullUp, output},
};

Edit editOf(int name, const QString &text) {
    if (name == outputName)
        return text.isEmpty() ? Edit::OutputRemoved : Edit::OutputNamed;
    return text.isEmpty() ? Edit::InputRemoved : Edit::InputNamed;
}

bool hasOtherInputName(const GridPage &page, int row, int name) {
    for (int other = 1; other <= inputNames; ++other)
        if (other != name && !page.text(row, other).isEmpty())
            return true;
    return false;
}

} // namespace

QString Naturalezapin(bool isInput, bool isOutput, bool pullUp) {
    if (!isInput)
        return (isOutput ? output : unused).toString();
    if (isOutput)
        return (pullUp ? bothWithPullUp : both).toString();
    return (pullUp ? inputWithPullUp : input).toString();
}

QString Ajustanatura(int name, const QString &text, const QString &nature, GridPage *page,
                     int row) {
    if (name > outputName)
        return nature;
    const Edit edit = editOf(name, text);
    if (page && edit == Edit::InputRemoved && hasOtherInputName(*page, row, name))
        return nature;
    for (const Change &change : changes) {
        if (change.edit != edit || change.from != nature)
            continue;
        if (page && change.to == unused)
            page->set(row, codeColumn, {});
        return change.to.toString();
    }
    return nature;
}
