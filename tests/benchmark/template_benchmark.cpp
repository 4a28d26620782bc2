#include "best_time.h"
#include "build/templates/expression.h"
#include "build/templates/template_server.h"
#include "platform/numbers.h"
#include "support/test_workbench.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

// What it takes to read a long template with a macro for each row of the largest program, and to
// work out one expression. Twice the lines have to take twice the time.

namespace {

constexpr int repetitions = 5;
constexpr int programRows = 4000;

const QString separator = u'\'' + QString(42, u'*') + u"\r\n"_s;

/// Groups of 20 lines: 12 of assembly, two of them with an expression, the others directives.
QString longTemplate(int groups) {
    const QString group = u"; comment\r\n"
                          ";IF <$1245> == \"S\" && ( <#1345> > 3 )\r\n"
                          "\t\tLDA\t#[<#1345> * 2]\r\n"
                          "\t\tSTA\tPORTA_\r\n"
                          "\t\tBSET\t3,PORTA_\r\n"
                          ";ELSE\r\n"
                          "\t\tCLR\tPORTA_\r\n"
                          ";ENDIF\r\n"
                          ";FOR(0,0,1)\r\n"
                          "DAT\\00HH\\_:\tDS.B\t[<#1345>]\r\n"
                          ";NEXT\r\n"
                          ";INCLUDE CODE_STORED=SUMA\r\n"_s
                          + u"\t\tNOP\r\n"_s.repeated(7) + separator;
    return group.repeated(groups);
}

} // namespace

int main() {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    context.sistema.Interfaz(12, 45, u"S"_s);
    context.sistema.Interfaz(13, 45, u"12: CONT"_s);

    const QString procedures = u"=[SUMA]\r\n\t\tADD\tACUM0_\r\n"_s + separator;
    const QString macro = u"[[_MACRO_FUNCTION_]]\tDAT00_\t\r\n\t\tLDA\t[<ARG1>]\r\n"_s + separator;
    qsizetype written = 0;
    for (const int groups : {1250, 2500, 5000}) {
        const QString text = longTemplate(groups);
        const double time = bestMilliseconds(repetitions, [&] {
            TemplateServer server(context);
            server.start(text, procedures);
            for (int row = 0; row < programRows; ++row)
                written += server.Rsistema(macro).size();
            for (QString chunk; chunk != TemplateServer::endMarker; written += chunk.size())
                chunk = server.Rsistema();
        });
        std::printf("%6d lines and %d macros: %.1f ms\n", groups * 20, programRows, time);
    }

    constexpr int evaluations = 100'000;
    int held = 0;
    const QString expression = u"<$1245> == \"S\" && ( <#1345> > 3 )"_s;
    const double time = bestMilliseconds(repetitions, [&] {
        for (int i = 0; i < evaluations; ++i)
            held += Evaluacion(context, expression).holds();
    });
    std::printf("one expression of seven parts: %.2f microseconds\n", time * 1000 / evaluations);
    return written > 0 && held == evaluations * repetitions ? EXIT_SUCCESS : EXIT_FAILURE;
}
