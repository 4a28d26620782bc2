#include "names/display.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/pins.h"
#include "names/registers.h"
#include "names/routines.h"
#include "names/scan_groups.h"
#include "names/sequences.h"
#include "names/system_bits.h"
#include "names/values.h"
#include "platform/numbers.h"
#include "support/printers.h"

#include <functional>
#include <gtest/gtest.h>

namespace {

/// "0,23=1: A;1,23=2: B": cell, row and text of each.
Sistema61 withCells(const char *cells) {
    Sistema61 sistema;
    for (const QString &entry : QString::fromUtf8(cells).split(u';', Qt::SkipEmptyParts))
        sistema.Interfaz(wholeNumber(entry), wholeNumber(entry.section(u',', 1)),
                         entry.section(u'=', 1));
    return sistema;
}

struct CatalogueCase {
    const char *what;
    std::function<QStringList(Sistema61 &)> catalogue;
    const char *cells, *entries;
};

template<auto catalogue, auto... options>
QStringList listed(Sistema61 &sistema) {
    return catalogue(sistema, options...);
}

} // namespace

TEST(Catalogues, ListWhatTheConfigurationHolds) {
    const CatalogueCase cases[] = {
        {"variables end at a gap", listed<Listavariables>, "0,23=2: NIVEL;1,23=1: B;3,23=1: C",
         "NIVEL|B"},
        {"one buffer with a name", listed<Listavectores, VectorsListed::All>,
         "7,42=1;25,35=TX;0,83=V", "[ RESET_FLAGS ]|[TX]|V"},
        {"buffers of a port not in use", listed<Listavectores, VectorsListed::All>,
         "22,35=RX;25,35=TX", "[ RESET_FLAGS ]"},
        {"declared vectors", listed<Listavectores, VectorsListed::Declared>,
         "7,42=1;25,35=TX;0,83=V", "V"},
        {"external addresses", listed<Listamemoria, MemoryListed::ExternalAddresses>,
         "0,49=A;0,50=4:;1,49=B;1,50=(002A):;2,49=C", "B"},
        {"flash vectors", listed<Listamemoria, MemoryListed::FlashVectors>,
         "0,49=A;0,50=4:;1,49=B;1,50=(002A):;2,49=C", "A|C"},
        {"tables begin in row 9, with gaps", listed<Listatablas, TablesListed::All>,
         "0,9=T;0,1=U;5,43=1;9,42=1;0,65=#;1,65=.;2,65=##",
         "T|U|[CONTROL_ADC]|[PARAMS_ADC]|[FORMATO_0]|[FORMATO_2]"},
        {"formats", listed<Listaformatos>, "0,65=T ##;1,65=.;3,65=#", "[00] T ##|[01] ."},
        {"constants", listed<Listaconstantes, ConstantsListed::WithValues>,
         "0,31=TOPE;0,32=25;2,31=X", "(TOPE) = 25"},
        {"definitions", listed<Listadefiniciones>, "0,77=A;1,78=B;3,77=C", "<A> = |<> = B"},
        {"two temporary registers", listed<Listavarimplicitas>, "7,45=R;7,46=0,1;8,45=C",
         "[_[ ITEM 00 ]_]|[NO_VECTOR]|[[ DATO ]]|[R0]|[R1]|[C0]|[C1]"},
        {"bits of a condition", [](Sistema61 &s) { return Listabolimplicitos(s, u"JPB"_s); },
         "6,45=T",
         "[_ACUMULA_BOOL_]|[VERDADERO]|[[ BIT ]]|[_[ ITEM 00 ]_]|[[ QUITAR CODIGO ]]|[TA]|[TB]"},
        {"a chip with a port more", [](Sistema61 &s) { return Listaregistros(s).mid(8); },
         "26,45=A;26,46=B;27,46=D;0,55=68HC908GT60",
         "[ RESET_FLAGS ]|[PUERTO_A]|[PUERTO_B]|[PUERTO_C]"},
        {"serial port with frames", listed<Listaperifericos>, "7,42=1;1,35=D;23,35=N;27,35=F",
         "[D_RXD]|[D_TXD]|[N]|[F_RXD]|[F_TXD]"},
        {"serial port without", listed<Listaperifericos>, "7,42=5;27,35=F;8,43=C;21,82=Q", "[Q]"},
        {"display and timer", listed<Listaperifericos>,
         "9,42=1;0,65=#;31,59=P;26,60=DOT;2,47=OFF;1,48=9;2,48=H;20,48=1;11,48=C;13,48=E;22,48=OFF",
         "[P]|[PUNTOS_DISPLAY]|[H]|[C]|[E_CTRL]"},
        {"a display in no group", listed<Listaperifericos>, "0,65=#;31,59=P;26,60=DOT", ""},
        {"bytes that can hold flags", listed<Listavarsistema, SystemBytesListed::WithFlags>,
         "7,45=R;26,45=A;26,46=B;11,55=0;17,55=4;17,56=FF;18,56=100;31,45=DDR;31,46=PUEP",
         "[R0]|[R1]|[IRQ_CTRL]|[TMB_CTRL]|[CTRL_KEYB]|[REG_KEYB]|[PORT_A]|[DDR_A]|[PUEP_A]"},
        {"images of the ports", listed<Listavarsistema, SystemBytesListed::Variables>,
         "0,56=128;15,70=__NOT_USED__;26,45=A;26,46=B;11,56=0_A0,1_A1;12,56=0_B0;18,55=5;"
         "29,45=E;29,46=S;30,46=F;0,17=X;1,20=Y;2,19=Z;36,17=A;4,43=A,B;0,42=10;0,43=1",
         "[E_R_A]|[E_L_A]|[S_A]|[F_L_B]|[DDR_B]"},
        {"other bytes of the system", listed<Listavarsistema, SystemBytesListed::Variables>,
         "3,42=1;10,45=P;23,46=T;11,46=K;3,46=C;13,45=S;13,46=9;11,41=0;11,42=1;35,53=S;15,53=B;"
         "8,41=CI;0,82=1;27,82=0;3,81=OFF",
         "[P]|[]|[K]|[C_S]|[ FLASH_CNT ]|[B]|[FLASH_BUFFER]|[SC2_SUMA]|[CTRL_KEYB]|[REG_KEYB]"},
        {"clocks and pulses", listed<Listatimsistema, TimesListed::Flags>,
         "3,42=1;11,45=A;13,45=C;18,46=P;25,46=T", "[A]|[C]|[P]|[T]"},
        {"clocks without pulses", listed<Listatimsistema, TimesListed::Flags>,
         "3,42=0;11,45=A;18,46=P", "[A]"},
        {"time bases keep their numbers", listed<Listatimsistema, TimesListed::TimeBases>,
         "3,42=1;11,45=A;13,45=C;18,46=P", "[A] / 1|[C] / 3"},
        {"bits of the system", listed<Listabolsistema>,
         "10,56=S;9,41=1;6,47=1;7,41=1;24,35=TX;25,60=P1;26,59=P2;35,53=S;4,53=NO;5,53=W",
         "[S]|[FRIO_S]|[ TBM_FLAG ]|[ TBM_ACKN ]|[COMFLAG]|[TX]|[P2]|[P1]|[W]"},
        {"only a channel with a routine can be enabled", listed<Listabolsistema>,
         "1,48=9;7,48=O;20,48=1;13,48=E0;7,70=__NO_SERVICE__;31,48=2;24,48=E1;8,70=R;26,48=T",
         "[O]|[E0]|[E1]|[E1_ENAB]|[T]"},
        {"flags of states", listed<Listabanderasestado>,
         "24,41=A;25,41=B;26,41=C;28,41=D;4,46=I,S,R,I,I;9,45=I;9,46=F", "[I_A]|[F_A]|[I_C]|[F_C]"},
        {"pins", listed<Listapines, PinsListed::WithIrq>, "26,45=A;11,56=0_A0,1_A1",
         "PORTA0_A0|PORTA1_A1|PORT_IRQ"},
        {"ports", listed<Listapuertosbus>, "26,45=A;11,56=0_A0;26,46=B;27,45=C;13,56=0_C0", "A"},
        {"inputs by group", listed<Listaentradas, InputsListed::ByGroup>,
         "11,56=0_A0;12,56=0_B0;13,56=0_C0;0,17=X;1,17=Y;2,17=Z;4,42=A;4,43=A;36,19=C;"
         "0,42=10;0,43=1",
         "X_N|X_L|Z_R"},
        {"bare inputs", listed<Listaascendentes, InputsListed::Bare>, "0,18=X;5,18=Y", "X|Y"},
        {"a mode of a pin", [](Sistema61 &) { return Listalogport().mid(5, 1); }, "",
         "5 (1 / P / N) Inicia en 1 Entra Positivo Sale Negativo"},
        {"flags end at a free byte", listed<Listabanderas>,
         "0,27=A;1,27=A0;8,27=A7;9,27=B;18,27=C;20,27=C1;28,27=LOST", "A0|A7|C1"},
        {"all that can be called", listed<Listarutinas, RoutinesListed::WithAssembler>,
         "9,42=2;0,111=x;13,41=R;13,42=S;0,36=NNN:MA;1,36=ANN:MB;24,43=ASM",
         "[RUTINA_LOADVIS]|R|S|MA|MB:ANN|ASM"},
        {"modules with arguments", listed<Listarutinas, RoutinesListed::ModulesWithArguments>,
         "13,41=R;0,36=NNN:MA;2,36=ANN:MB", "MB:ANN"},
        {"rates", [](Sistema61 &s) { return Listafrecuencias(s).mid(0, 2); },
         "32,62=PLL_2;6,56=32000", "0.122070  Hertz|0.244140  Hertz"},
        {"no time-base module", listed<Listafrecuencias>, "32,62=PLL", ""},
        {"frequencies of a group", listed<Listagrupostarea, row::slowGroup>, "0,42=10",
         "Grupo Ausente|5 Hertz|3 Hertz|2 Hertz|1 Hertz"},
        {"tasks", listed<Listatareas, row::normalGroup>, "0,63=A;3,63=B", "A|B"},
        {"no slow group without a normal one", listed<Listagrupos>, "0,43=1", "0 Grupo Rápido"},
    };
    for (const auto &[what, catalogue, cells, entries] : cases) {
        Sistema61 sistema = withCells(cells);
        EXPECT_EQ(catalogue(sistema).join(u'|'), QString::fromUtf8(entries)) << what;
    }
}

TEST(Catalogues, OfferTheLabelsThatTheGeneratedTextAnnounces) {
    const Sistema61 sistema = withCells("7,42=1");
    EXPECT_EQ(Listarutinassistema(sistema, {}),
              (QStringList{u"[RUTINA_XON]"_s, u"[RUTINA_BACKUP]"_s}))
        << "nothing built yet";
    EXPECT_EQ(Listarutinassistema(sistema, u";A .,.,.\r\nFAR_TOO_LONG_FOR_A_LABEL: RTS\r\n"
                                           u"OTHER: RTS\r\n;B .,.,.\r\nLEE: RTS\r\n.,.,.\r\n"_s)
                  .join(u'|'),
              u"[RUTINA_XON]|[RUTINA_BACKUP]|LEE");
}

TEST(Catalogues, KnowTheValuesOfConstants) {
    const Sistema61 sistema = withCells("5,99=TOPE;5,100=25;0,23=1: A;0,56=64");
    EXPECT_EQ(constantValue(sistema, u"(TOPE)"_s), u"25");
    EXPECT_EQ(constantValue(sistema, u"[LONGITUD DE VARIABLES]"_s), u"1");
    EXPECT_EQ(constantValue(sistema, u"[LONGITUD DE PAGINA]"_s), u"64");
    EXPECT_EQ(constantValue(sistema, u"(OTRA)"_s), u"");
}

TEST(FlashEntries, AreStoredByNameUntilTheListIsFull) {
    Sistema61 sistema;
    for (int entry = 0; entry < 128; ++entry)
        ASSERT_TRUE(storeFlashEntry(sistema, u"F%1"_s.arg(entry), u"16:A:B"_s));
    const Sistema61 full = sistema;
    EXPECT_FALSE(storeFlashEntry(sistema, u"MORE"_s, u"1:"_s));
    EXPECT_TRUE(sistema == full);

    EXPECT_TRUE(storeFlashEntry(sistema, u"F127"_s, externalAddressData(0xA02A)));
    EXPECT_EQ(sistema.Interfaz(31, 90), u"(A02A):");
    EXPECT_EQ(readFlashEntry(sistema, u"F127"_s), (FlashEntry{u"41002"_s, {}}));
    EXPECT_EQ(readFlashEntry(sistema, u"F0"_s), (FlashEntry{u"16"_s, u"A:B"_s}));
    EXPECT_EQ(readFlashEntry(sistema, u"MORE"_s), FlashEntry{});
}

TEST(FlagBytes, AreStoredByNameUntilTheTableIsFull) {
    Sistema61 sistema;
    for (int byte = 0; byte < 32; ++byte)
        ASSERT_TRUE(addFlagByte(sistema, u"B%1"_s.arg(byte)));
    EXPECT_FALSE(addFlagByte(sistema, u"MORE"_s));
    EXPECT_FALSE(storeFlags(sistema, u"MORE"_s, {u"X"_s}));

    EXPECT_TRUE(storeFlags(sistema, u"B17"_s, {{}, u"LISTO"_s}));
    EXPECT_EQ(sistema.Interfaz(11, 103), u"LISTO");
    EXPECT_EQ(flagsOf(sistema, u"B17"_s).join(u','), u",LISTO,,,,,,");
}
