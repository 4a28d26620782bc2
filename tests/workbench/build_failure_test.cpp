#include "build/resources/scan_groups.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "support/dialog_driver.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"
#include "workbench/failure_text.h"

/// What a user reads when a block that he placed does not build.
TEST(BuildFailure, SpeaksOfWhatTheUserDrew) {
    constexpr int block = 2, condition = 33, selector = 32, call = 36, copy = 55, constant = 80;
    const struct {
        int device;
        QStringList values; ///< that he gave
        QString failure;    ///< what the answer begins with
    } cases[] = {
        {copy, {u"[PULSO_1.6SEG]"_s, u"FAROL"_s}, u"ERROR A:0002 NO EXISTE EL NOMBRE FAROL"_s},
        {copy, {u"[PULSO]"_s, u"LUZ"_s}, u"ERROR A:0002 NO EXISTE EL NOMBRE [PULSO]"_s},
        {condition,
         {u"[PULSO_1.6SEG]"_s},
         u"ERROR S:0000 ERROR: FALTA EL FIN DE UN BLOQUE CONDICIONAL"_s},
        {constant,
         {u"300"_s, u"[REGTMP1]"_s},
         u"ERROR S:0000 ERROR: LA CONSTANTE 300 NO CABE EN UN BYTE: EL MAXIMO ES 255"_s},
        {constant,
         {u"{{:[REGTMP1]:} * !150}"_s, u"[REGTMP1]"_s},
         u"ERROR A:0002 LA DIRECCION DE [REGTMP1] NO CABE EN UN BYTE"_s},
        {call, {}, u"ERROR S:0000 ERROR: FALTA ELEGIR LA RUTINA QUE SE LLAMA"_s},
        {selector, {}, u"ERROR S:0000 ERROR: FALTA ELEGIR UN PROCESO QUE EXISTA"_s},
    };
    for (const auto &[device, values, failure] : cases) {
        TestWorkbench bench;
        Workbench &workbench = bench.workbench;
        ASSERT_EQ(fillProgramFolder(bench.folder.path(), QStringLiteral(ZVD_DATA)), QString());
        workbench.assembler = QStringLiteral(ZVD_AHC08);
        ASSERT_TRUE(Abrirprograma(workbench, bench.folder.filePath(u"Zvd/01_Parpadeo.Zvd"_s)));

        Programa61 &programa = workbench.open.programa;
        Sistema61 &sistema = workbench.open.sistema;
        programa.Tarea = segment::normalTasks;
        ASSERT_TRUE(
            Pega(programa, sistema, workbench.componentes, device, block, level::first).changed);
        for (int i = 0; i < values.size(); ++i)
            programa.Main(Programa61::OperandValue + i, block, values[i]);
        EXPECT_FALSE(Armacondicionales(programa, sistema, programa.Tarea));
        const QString result = failureText(Generarcodhex(workbench).value());
        EXPECT_TRUE(result.startsWith(failure)) << result.toStdString();
    }
}

/// The user has moved the scan of a port to a faster group, and finds the blocks of its inputs.
TEST(BuildFailure, TellsWhatAnInputIsCalledInItsNewGroup) {
    DialogDriver user;
    user.open("ENTRADAS");
    user.choose("Combodlg_0", "PORTD0_D0");
    user.type("Nombre de la Entrada por Nivel", "BOTON");
    user.accept();
    Programa61 &programa = user.workbench.open.programa;
    constexpr int block = 2;
    programa.Main(Programa61::OperandValue, block, u"BOTON_N"_s);
    ASSERT_FALSE(Generarcodhex(user.workbench));

    user.open("ENTRADAS");
    user.choose("Combodlg_0", "PORTD0_D0");
    user.set("Barrido del Puerto D en la Tarea de 100 Hertz (Normal)", false);
    user.set("Barrido del Puerto D en la Tarea de 1000 Hertz (Rápida)", true);
    user.accept();
    EXPECT_EQ(Generarcodhex(user.workbench).value().message,
              u"NO EXISTE EL NOMBRE BOTON_N. OTRO GRUPO BARRE SU PUERTO: AHORA ES BOTON_R");

    user.open("ENTRADAS");
    user.choose("Combodlg_0", "PORTD0_D0");
    user.set("Barrido del Puerto D en la Tarea de 1000 Hertz (Rápida)", false);
    user.accept();
    EXPECT_EQ(Generarcodhex(user.workbench).value().message,
              u"NO EXISTE EL NOMBRE BOTON_N. NINGUN GRUPO BARRE EL PUERTO DE BOTON");
}

/// The assembler only knows that a label is missing.
TEST(BuildFailure, NamesTheOperandWhoseServiceIsOff) {
    for (const QString &timeBase : {QString(), u"0 SIN PULSOS"_s}) {
        TestWorkbench bench;
        Workbench &workbench = bench.workbench;
        ASSERT_EQ(fillProgramFolder(bench.folder.path(), QStringLiteral(ZVD_DATA)), QString());
        workbench.assembler = QStringLiteral(ZVD_AHC08);
        ASSERT_TRUE(Abrirprograma(workbench, bench.folder.filePath(u"Zvd/01_Parpadeo.Zvd"_s)));
        for (const int group : scanGroups)
            workbench.open.sistema.Interfaz(group::timing, group, {});
        workbench.open.sistema.Interfaz(group::timing, row::normalGroup, timeBase);
        workbench.open.programa.marks.Compilable = true;
        EXPECT_EQ(failureText(Generarcodhex(workbench).value()),
                  u"ERROR A:0002 EL RECURSO DE [PULSO_1.6SEG] ESTA DESACTIVADO");
    }
}
