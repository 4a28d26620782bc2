#include "build/codegen/placing.h"
#include "build/codegen/test_program.h"

namespace {

/// Places code without a template; each segment has one block, which calls its own name.
struct PlacingTest : testing::Test, TestProgram {
    GeneratorState state;
    RoutineIndex routines;
    TemplateServer server{bench.workbench.build};
    RowExpander expander{bench.workbench.build, state, routines, server};

    PlacingTest() {
        routines.read(QString(u"BA[CALLNNNN_]\n\t\tJSR\t<.1.>\n'*************\n"_s)
                          .replace(u"\n"_s, u"\r\n"_s));
    }
    void fill(const QList<int> &segments) {
        for (const int segment : segments)
            add(segment, {{u"CALLNNNN_"_s, {u"ME S%1"_s.arg(segment)}}});
    }
    /// Lines joined by "/", TABs written as blanks.
    QString place(QString chunk) {
        CodeWriter writer(bench.workbench.build, state, expander, bench.workbench.busy);
        EXPECT_TRUE(
            placeCode(chunk.replace(u"\n"_s, u"\r\n"_s), bench.workbench.build, state, writer));
        EXPECT_FALSE(writer.failure());
        return writer.take().replace(u"\r\n"_s, u"/"_s).replace(u'\t', u' ');
    }
};

} // namespace

TEST_F(PlacingTest, PlacesSegmentsAndTheFastTasksThatBelongToThem) {
    fill({1, 3, 160, 420, 421, 422, 436});
    sistema.set(cell::fastTaskSlots, u"3"_s);
    sistema.set(cell::lateFastTaskSlots, u"2"_s);
    EXPECT_EQ(place(u"LAZO_:\n;INCLUDE CODE_MAP=1"_s), u"LAZO_:/  JSR S1/  JSR S420/  JSR S421/");
    EXPECT_EQ(place(u";INCLUDE CODE_MAP=160"_s), u"  JSR S160/  JSR S436/");
    EXPECT_EQ(place(u";INCLUDE CODE_MAP=3"_s), u"  JSR S3/");
    EXPECT_EQ(place(u";INCLUDE CODE_MAP=4"_s), u"");

    programa.Main(Programa61::Instruction, 0, u"CALLNNNN_"_s); // scratch space, no segment's row
    EXPECT_EQ(place(u";INCLUDE CODE_MAP=999"_s), u"");
}

TEST_F(PlacingTest, PlacesStatesWithTheirTable) {
    fill({98, 99, 101});
    for (const int named : {0, 1, 3}) // the gap ends the list
        sistema.Interface(named, 1, u"ESTADO"_s);
    EXPECT_EQ(place(u";INCLUDE TAB_STATES=1"_s),
              u"ROMET1_:/STD098_: DC.W EST098_/STD099_: DC.W EST099_/FINET1_:/");
    EXPECT_EQ(place(u";INCLUDE TAB_STATES=0"_s), u"ROMET0_:/FINET0_:/");
    EXPECT_EQ(place(u";INCLUDE CODE_STATES=1"_s),
              u"EST098_:/  JSR S98/  RTS//EST099_:/  JSR S99/  RTS//");

    sistema.Interfaz(cell::stateTableForms.cell + 1, cell::stateTableForms.row, u"S"_s);
    sistema.Enlace(0, 1);
    EXPECT_EQ(place(u";INCLUDE CODE_STATES=1"_s),
              u"EST098_:/  JSR S98/  JMP RETES0_//EST099_:/  JSR S99/  JMP RETES0_//");
}

TEST_F(PlacingTest, PlacesRoutinesAndModules) {
    fill({130, 140, 161, 192, 388});
    sistema.Interfaz(group::routines, row::fastGroup, u"UNA"_s);
    sistema.Interfaz(group::routines, row::normalGroup, u"OTRA"_s);
    sistema.Interfaz(0, row::modules, u"ANN:MODULO"_s);
    sistema.Interfaz(0, row::moreModules, u"ANN:LEJANO"_s);
    const QString subroutines = u"RUT130_:/  JSR S130/  RTS//RUT140_:/  JSR S140/  RTS//"_s;
    EXPECT_EQ(place(u";INCLUDE CODE_ROUTINES"_s), subroutines + u"RUT161_:/  JSR S161/  RTS//"_s);

    for (int module = 1; module < 32; ++module)
        sistema.Interfaz(module, row::modules, u"ANN:MODULO"_s);
    EXPECT_TRUE(place(u";INCLUDE CODE_ROUTINES"_s)
                    .endsWith(u"RUT192_:/  JSR S192/  RTS//RUT388_:/  JSR S388/  RTS//"));
}

TEST_F(PlacingTest, EndsInterruptRoutines) {
    fill({130});
    sistema.Interfaz(group::routines, row::fastGroup, u"UNA"_s);
    const struct {
        int vector;
        QString chip, record, ending;
    } cases[] = {
        {0, {}, {}, {}},
        {1, {}, {}, u"  BCLR 7,T1SC_/"_s},
        {2,
         {},
         u"___0____   100"_s,
         u"  LDHX T1CH0H_/  AIX #!100/  STHX T1CH0H_/  BCLR 7,T1SC0_/"_s},
        {3, u"MC68HC908MP16"_s, u"___1____   127"_s,
         u"  LDHX T1CNTH_/  AIX #!127/  STHX T1CH1H_/  BCLR 7,T1SC1_/  STHX T1CH1H_/"_s},
        {6,
         {},
         u"___0____  1000"_s,
         u"  LDHX T2CH0H_/  TXA/  ADD #!232/  TAX/  PSHH/  PULA/  ADC #!3/  PSHA/  PULH/"
         u"  STHX T2CH0H_/  BCLR 7,T2SC0_/"_s},
        {7, u"MC68HC908MP16"_s, u"___1____     5"_s,
         u"  LDA T2CNTH_/  PSHA/  PULH/  LDX T2CNTH_ + 1/  AIX #!5/  LDA T2SC1_/  AND #!127/"
         u"  STA T2SC1_/  PSHH/  PULA/  STA T2CH1H_/  STX T2CH1L_/"_s},
        {8, {}, {}, {}},
    };
    for (const auto &[vector, chip, record, ending] : cases) {
        bench.workbench.prepared.Interrupciones = u"#@RUT130_%1@RUT131_5"_s.arg(vector);
        sistema.set(cell::chip, chip);
        sistema.Params(247 + vector, record);
        EXPECT_EQ(place(u";INCLUDE CODE_ROUTINES"_s),
                  u"RUT130_: PSHH/  JSR S130//"_s + ending + u"  PULH/  RTI//"_s)
            << vector;
    }
}

TEST_F(PlacingTest, WritesTheBlocksOfTheScheduler) {
    fill({2, 5, 7, 36});
    bench.workbench.prepared.tasks = {u"0003"_s, u"05"_s};
    bench.workbench.prepared.tasks[32] = u"02"_s;
    sistema.Interfaz(group::procedures, row::normalGroup, u"TA"_s);

    EXPECT_EQ(place(u";INCLUDE BLOCK_NORMAL=1 + 1,A,SLOT\n\t\tJMP\tSCAN_"_s),
              u"SLOT0_:/  JSR S2/  JSR S5/  JMP SCAN_/SLOT1_:/  JSR S7/  JMP SCAN_/");
    EXPECT_EQ(place(u";INCLUDE BLOCK_SLOW=1,A,SLOT"_s), u"SLOT2_:/  JSR S36//");
    EXPECT_EQ(place(u";INCLUDE BLOCK_NORMAL=0,V,SLOT\n\t\tNOP"_s), u"");
    EXPECT_EQ(place(u";INCLUDE BLOCK_JUMP=0,A,BRA\tSCAN_"_s), u"");
    EXPECT_EQ(place(u";INCLUDE BLOCK_NORMAL=0,T,SLOT\n\t\tNOP"_s), u"SLOT3_:/  NOP/");
    EXPECT_EQ(place(u";INCLUDE BLOCK_JUMP=0,A,BRA\tSCAN_"_s), u"  BRA SCAN_//");
    EXPECT_EQ(place(u";INCLUDE BLOCK_NORMAL=0,I,SLOT"_s), u"");
    EXPECT_EQ(place(u";INCLUDE BLOCK_NORMAL=0,T,SLOT\n\t\tNOP"_s), u"SLOT0_:/  NOP/");
    EXPECT_EQ(place(u";INCLUDE BLOCK_NORMAL=0,X,SLOT\n\t\tNOP"_s), u"SLOT0_:/  NOP/");
}
