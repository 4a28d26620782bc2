#include "build/codegen/full_pulses.h"

#include "build/codegen/registers_set_up.h"
#include "platform/numbers.h"

#include <algorithm>
#include <array>

void markFullPulses(BuildContext &context) {
    constexpr QChar maximum = u'0';
    const std::array controls{u"T1SC0_"_s, u"T1SC1_"_s, u"T2SC0_"_s, u"T2SC1_"_s};
    const RegistersSetUp setUp(context);
    const bool isUsers = std::ranges::any_of(
        controls, [&](const QString &control) { return setUp.contains(control, maximum); });
    context.prepared.figures.insert(u"fullPulses"_s, decimal(int(!isUsers)));
}
