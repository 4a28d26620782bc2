#include "build/templates/conditioning.h"
#include "support/printers.h"
#include "support/test_workbench.h"

namespace {

struct TemplatePreparation : testing::Test {
    TestWorkbench test;
    BuildContext &context = test.workbench.build;
    Sistema61 &sistema = context.sistema;

    TemplatePreparation() {
        for (int vector = 0; vector <= 24; ++vector)
            sistema.Interfaz(vector, row::interruptVectors, u"__NO_SERVICE__"_s);
        AliasTable &aliases = context.prepared.aliases;
        aliases.add(u"DESBORDE"_s, u"RUT130_"_s);
        aliases.add(u"TECLA"_s, u"RUT141_"_s);
        aliases.add(u"[SISTEMA]"_s, u"LOADVISA_"_s);
        aliases.add(u"TRAMA"_s, u"BUF05_"_s);
        aliases.add(u"LV[TRAMA]"_s, u"12"_s);
        aliases.add(u"[MOTOR]"_s, u"3,I"_s);
    }
};

TEST_F(TemplatePreparation, ListsTheRoutinesThatServeInterrupts) {
    prepareForTemplate(context);
    EXPECT_EQ(context.prepared.Interrupciones, u"#");
    EXPECT_EQ(sistema[cell::vectorsUsed], u"");

    sistema.Interfaz(3, row::interruptVectors, u"[SISTEMA]"_s);
    prepareForTemplate(context);
    EXPECT_EQ(context.prepared.Interrupciones, u"#");
    EXPECT_EQ(sistema[cell::vectorsUsed], u"1");

    sistema.Interfaz(6, row::interruptVectors, u"DESBORDE"_s);
    sistema.Interfaz(17, row::interruptVectors, u"TECLA"_s);
    sistema.Params(255, u"100"_s);
    prepareForTemplate(context);
    EXPECT_EQ(context.prepared.Interrupciones, u"#@RUT130_0@RUT141_8");
}

TEST_F(TemplatePreparation, MeasuresBuffersAndForgetsThoseThatAreGone) {
    sistema.set(cell::i2cReceiveBuffer, u"TRAMA"_s);
    sistema.set(cell::serial2TransmitBuffer, u"BORRADA"_s);
    sistema.set(cell::serial2TransmitLength, u"9"_s);
    prepareForTemplate(context);
    EXPECT_EQ(sistema[cell::i2cReceiveLength], u"12");
    EXPECT_EQ(sistema[cell::serial2TransmitBuffer], u"");
    EXPECT_EQ(sistema[cell::serial2TransmitLength], u"");
}

TEST_F(TemplatePreparation, TracesASequenceByItsStateRegister) {
    for (const auto &[name, label] :
         {std::pair(u"[MOTOR]"_s, u"ESTD3_"_s), {u"TRAMA"_s, u"BUF05_"_s}, {u""_s, u""_s}}) {
        sistema.set(cell::firstTraced, name);
        prepareForTemplate(context);
        EXPECT_EQ(sistema[cell::firstTracedLabel], label);
    }
}

} // namespace
