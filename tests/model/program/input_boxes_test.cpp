#include "model/configuration/captions.h"
#include "model/configuration/sistema61.h"
#include "model/program/input_boxes.h"
#include "model/program/marks.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gmock/gmock.h>

namespace {

class InputBoxes : public testing::Test {
protected:
    InputAnswer ask(const InputQuestion &question, const Typed &typed) {
        prompts.reply(typed);
        return Inputstr(prompts, sistema, marks, question);
    }
    const InputBox &shown() const { return prompts.inputBoxes.last(); }

    ScriptedPrompts prompts;
    Sistema61 sistema;
    Marks marks;
};

TEST_F(InputBoxes, EachModeAnswersItsValueAndArgument) {
    using enum InputMode;
    const struct {
        InputMode mode;
        Typed typed;
        int value;
        QString argument;
    } cases[] = {
        {VAR, {}, 9, u"antes"_s},
        {VAR, {.option = 2}, 12, u"antes"_s},
        {VEC, {.number = 0}, 4, u"antes"_s},
        {FLS, {.number = 16, .line = u"HOLA"_s}, 16, u"HOLA"_s},
        {XTN, {.number = 0}, 0, {}},
        {CTE, {.number = -3}, -3, {}},
        {RUT, {}, 5, u"RUT"_s},
        {FUN, {}, 5, u"FUN"_s},
        {TBN, {}, 1, u"antes"_s},
        {DEF, {.line = u"1+2"_s}, 5, u"1+2"_s},
        {TSR, {.option = 1}, 5, u"POST"_s},
    };
    for (const auto &row : cases) {
        const InputAnswer answer = ask({.mode = row.mode,
                                        .prompt = {},
                                        .proposal = u"N"_s,
                                        .value = 5,
                                        .argument = u"antes"_s},
                                       row.typed);
        EXPECT_EQ(std::tie(answer.text, answer.value, answer.argument),
                  std::make_tuple(u"N"_s, row.value, row.argument))
            << int(row.mode);
    }
}

TEST_F(InputBoxes, OnlyAcceptingMarksTheProgram) {
    prompts.cancel();
    EXPECT_EQ(Inputstr(prompts, sistema, marks, {.prompt = {}, .proposal = u"N"_s}).text,
              QString());
    EXPECT_EQ(marks, Marks());
    ask({}, {});
    EXPECT_EQ(marks, (Marks{true, true, true}));
}

TEST_F(InputBoxes, AConstantIsTimedByTheClocksOwnNumberAlsoBehindAGap) {
    sistema.set(cell::firstClock, u"TAREA"_s);
    sistema.set(inRows(cell::firstClock, 2), u"SEGUNDO"_s);
    InputQuestion question{.mode = InputMode::CTE, .prompt = {}};
    question.argument = ask(question, {.number = 25, .listed = u"[SEGUNDO]"_s}).argument;
    EXPECT_EQ(question.argument, u"25....[SEGUNDO] / 3"_s);
    EXPECT_EQ(ask(question, {.number = 7}).argument, u"7....[SEGUNDO] / 3"_s);
    question.argument = u"25....[IDO] / 2"_s;
    EXPECT_EQ(ask(question, {}).argument, QString());
}

TEST_F(InputBoxes, InterruptsComeWithTheirRoutines) {
    fillFixedCaptions(sistema);
    int vector = 0;
    for (const QString &routine :
         {u"__MAIN__"_s, u"__NO_SERVICE__"_s, u"PARO"_s, QString(), u"X"_s})
        sistema.Interfaz(vector++, row::interruptVectors, routine);
    sistema.set(routineName(10), u"PARO"_s);
    const QString irq = u"02 [SERVICIO DE IRQ1 POR HARDWARE]"_s;
    EXPECT_EQ(ask({.mode = InputMode::EVN, .prompt = {}}, {.text = irq}).argument, u"PARO"_s);
    EXPECT_THAT(*shown().answers,
                testing::ElementsAre(u"01 [SERVICIO DE INTERRUPCION POR SOFTWARE]"_s, irq));
    EXPECT_TRUE(shown().list->items.contains(u"<AGREGAR RUTINA DE SERVICIO>"_s));

    sistema.set(routineName(29), u"ULTIMA"_s);
    ask({.mode = InputMode::EVN, .prompt = {}}, {});
    EXPECT_FALSE(shown().list->items.contains(u"<AGREGAR RUTINA DE SERVICIO>"_s));
}

TEST_F(InputBoxes, AnInterruptTaskIsAskedWhatItsSlotHas) {
    sistema.Parametros(14, u"TBM1"_s);
    InputQuestion question{.mode = InputMode::VLZ,
                           .prompt = {},
                           .proposal = u"500"_s,
                           .value = 2,
                           .argument = u"1MEDIR"_s};
    InputAnswer answer = ask(question, {});
    EXPECT_EQ(answer.text + u' ' + answer.argument, u"1500 MEDIR"_s);

    question.value = 7;
    question.argument = u"1__NO_SERVICE__"_s;
    answer = ask(question, {.text = u"2048"_s});
    EXPECT_EQ(answer.text + u' ' + answer.argument, u"02048 <DESACTIVAR LA TAREA VELOZ>"_s);
}

TEST_F(InputBoxes, AValueHasAClockOnlyWhenItHadOne) {
    prompts.reply(10).reply(Typed{.option = 4}).reply(10);
    EXPECT_EQ(Inputval(prompts, sistema, {}, 255, {1, 3})->timeBase, 3);
    const auto timed = Inputval(prompts, sistema, {}, 255, {300, 0});
    EXPECT_EQ(std::pair(timed->value, *timed->timeBase), std::pair(255, 5));
    EXPECT_EQ(Inputval(prompts, sistema, {}, 255, {1})->timeBase, std::nullopt);
}

} // namespace
