#include "model/configuration/sequence_links.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(SequenceLinks, JoinPairsOfOneName) {
    const struct {
        QStringList names;
        QList<int> links;
    } cases[] = {
        {{u"M_SEC_1"_s, u"M_SEC_2"_s, u"M_SEC_3"_s, u"M_SEC_4"_s}, {0, 2}},
        {{u"M"_s, u"M_SEC_2"_s}, {0}},
        {{u"A"_s, u"M_SEC_2"_s, u"M_SEC_3"_s}, {1}},
        {{u"M_SEC_1"_s, u"M_SEC_1"_s}, {}}, // not its own suffix
        {{u"_SEC_1"_s, u"_SEC_2"_s}, {}},
        {{u"A"_s, u""_s, u"M_SEC_3"_s, u"M_SEC_4"_s}, {}},
    };
    for (const auto &c : cases) {
        Sistema61 sistema;
        sistema.Enlace(7, 1);
        for (int sequence = 0; sequence < c.names.size(); ++sequence)
            sistema.Interfaz(group::sequences + sequence, row::fastGroup, c.names[sequence]);
        updateSequenceLinks(sistema);
        for (int sequence = 0; sequence < 8; ++sequence)
            EXPECT_EQ(sistema.Enlace(sequence), c.links.contains(sequence) ? 1 : 0)
                << c.names.join(u' ') << ", " << sequence;
    }
}

} // namespace
