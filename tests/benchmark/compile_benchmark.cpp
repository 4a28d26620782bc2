#include "build/codegen/test_program.h"

#include <QCoreApplication>
#include <QElapsedTimer>

#include <cstdio>
#include <cstdlib>

// What it takes to compile half a program and the largest one, with a routine library of the size
// of a real one.

namespace {

QString routineLibrary() {
    constexpr int keys = 1700, linesPerRoutine = 60;
    QString entries;
    for (int i = 0; i < keys; ++i)
        entries += u"BA[ZZ%1__]\n"_s.arg(i, 5, 10, QChar(u'0'))
                   + u"\t\tLDA\t<.1.>\n"_s.repeated(linesPerRoutine) + u"<_9_>:\nSEP\n"_s;
    return entries + uR"(BA[MXFFNNNN_]BA[MXBFFNNN_]
;DEVICE_TRIM
HAB(1,9):		BRCLR	<.1.>,<_9_>
ALA(2,M)		LDA	<.2.>
STB(3,G)		COMA
ASA(3,A)		STA	<.3.>
;IFNST(1,"0,FLAG0_")
		BSET	0,FLAG0_
;ENDIF
;DEVICE_OUT=BAX
<_9_>:
SEP
)"_s;
}

bool compile(const QString &routines, int rows) {
    TestProgram program;
    program.useTemplate(u";INCLUDE CODE_MAP=1\nSEP\n;INCLUDE TAB_SELECT\nSEP\n"_s);
    program.useRoutines(routines);
    const QList<TestBlock> line = {
        {u"MXFFNNNN_"_s, {u"FE CONT"_s, u"FS TOTAL"_s}},
        {u"MXBFFNNN_"_s, {u"BH [[ BIT ]]"_s, u"FE CONT"_s, u"FS TOTAL"_s}, 10, u"HED__"_s}};
    for (int row = 1; row <= rows; ++row)
        program.add(1, {line[(row - 1) % 2]});

    QElapsedTimer timer;
    timer.start();
    const CompileResult first = program.compiler.compile();
    const double withLibrary = double(timer.nsecsElapsed()) / 1e6;
    timer.start();
    const CompileResult second = program.compiler.compile();
    std::printf("%d rows: %.0f ms, the first time %.0f ms; %lld characters of code\n", rows,
                double(timer.nsecsElapsed()) / 1e6, withLibrary,
                qlonglong(program.compiler.code().size()));
    return first.succeeded && second.succeeded;
}

} // namespace

int main(int argc, char **argv) {
    const QCoreApplication application(argc, argv);
    const QString routines = routineLibrary();
    const bool done = compile(routines, 2000) && compile(routines, Programa61::Entradas - 1);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
