#include "build/templates/template_server.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

TEST(TemplateStart, EachBuildReadsTheChipsTemplateAnew) {
    TestWorkbench test;
    test.useChip(u"[SISTEMA OPERATIVO]\n"
                 "A[<$3247>]\n"
                 ";INCLUDE CODE_STORED=SUMA\n"
                 "TRAZA_:\tTZ.B\t1\n"
                 "'******************************************\n"
                 "' end\n"
                 "[PROCEDIMIENTOS REUBICABLES]\n"
                 "=[SUMA]\n"
                 "\tADD\n"
                 "'******************************************\n"
                 "' end\n"
                 "[OTRA]\n"_s);
    BuildContext &context = test.workbench.build;
    context.sistema.Interfaz(18, 47, u"3"_s);
    context.sistema.Interfaz(20, 47, u"1"_s);
    TemplateServer server(context);
    for (int build = 0; build < 2; ++build) {
        server.start();
        EXPECT_EQ(server.Rsistema(), u"A3\r\n\tADD\r\nTRAZA_:\tDS.B\t1\r\n");
        EXPECT_EQ(server.Rsistema(), TemplateServer::endMarker);
        EXPECT_EQ(context.prepared.trace.count, 1);
    }
}

} // namespace
