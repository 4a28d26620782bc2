#include "build/resources/caption_places.h"
#include "build/resources/chip_defaults.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

class ChipDefaults : public testing::Test, protected TestWorkbench {
protected:
    Sistema61 &sistema = workbench.open.sistema;
};

TEST_F(ChipDefaults, ComeFromTheLibraryInOneCall) {
    useChip(uR"([VALORES POR DEFECTO]
<0055>=MCU DE PRUEBA:
<0042>=100:
<1156>=0,1:
<2645>=A:
<2355>=SI:
[PARAMETROS OPERATIVOS]
<00>=TA1:
<01>=:
<02>=TB1:
<04>=behind a gap:
[DISPOSITIVOS PRESENTES]
<TECLADO>=1
<ANALOGO>=0
 <TAREAS>=1
[VARIABLES DE USUARIO]
<861> / <862>= RUTINA_UNO

[SISTEMA OPERATIVO]
)"_s);
    Leepordefecto(workbench.build);

    EXPECT_EQ(sistema[cell::chip], u"MCU DE PRUEBA");
    EXPECT_EQ(sistema.Parametros(0), u"TA1");
    EXPECT_EQ(sistema.Parametros(1), u"");
    EXPECT_EQ(sistema.Parametros(2), u"TB1");
    EXPECT_EQ(sistema.Parametros(4), u"");
    EXPECT_EQ(workbench.prepared.presentDevices, (QSet{u"TECLADO"_s, u"TAREAS"_s}));
    EXPECT_EQ(sistema[cell::normalTasksNamed], u"1");

    // Captions: fixed ones, and those that follow from the defaults.
    EXPECT_EQ(sistema.Variables(2, 16), u"PLANT_00 / 32");
    EXPECT_EQ(sistema.Variables(caption::placeOf(1), caption::pins), u"PORTA1");
    EXPECT_EQ(sistema.Variables(caption::placeOf(2), caption::converter),
              u" VALOR MEDIDO DESDE EL ADC_0");
    EXPECT_EQ(sistema.Variables(caption::placeOf(8), caption::routineSlots),
              u"<861> / <862>= RUTINA_UNO");
    EXPECT_TRUE(sistema[cell::routineTitles].startsWith(u"<861> / <862>= RUTINA_UNO>>"_s));
}

TEST_F(ChipDefaults, TheProgramHasRoutineTitlesOfItsOwn) {
    useChip(u"[VARIABLES DE USUARIO]\n<861> / <862>= RUTINA_UNO\n\n[OTRA]"_s);
    const QString own = u"<861> / <862>= PROPIA>>"_s;
    sistema.set(cell::routineTitles, own);
    Leepordefecto(workbench.build);
    EXPECT_EQ(sistema.Variables(caption::placeOf(8), caption::routineSlots),
              u"<861> / <862>= PROPIA");
    EXPECT_EQ(sistema[cell::routineTitles], own);
}

} // namespace
