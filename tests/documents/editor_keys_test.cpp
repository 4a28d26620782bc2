#include "documents/editor_keys.h"
#include "support/printers.h"
#include "support/test_workbench.h"

#include <gtest/gtest.h>

namespace {

/// A text with its selection between "<" and ">".
class MarkedText : public EditedText {
public:
    explicit MarkedText(QString marked)
        : m_selected{marked.indexOf(u'<'), marked.indexOf(u'>') - marked.indexOf(u'<') - 1},
          m_text(marked.remove(u'<').remove(u'>')) {}

    QString marked() const {
        return text()
            .insert(m_selected.start + m_selected.length, u'>')
            .insert(m_selected.start, u'<');
    }
    QString text() const override { return m_text; }
    Range selection() const override { return m_selected; }
    void select(Range range) override { m_selected = range; }
    void replace(Range range, const QString &text) override {
        m_text.replace(range.start, range.length, text);
    }

private:
    Range m_selected;
    QString m_text;
};

TEST(EditorKeys, DoWhatTheirHelpSays) {
    const QString missing = u"No se ha Encontrado el Texto "_s;
    const struct {
        QString before;
        QString keys; ///< letters pressed with Control, each with "=" and its answer if it asks
        QString after, complaint = {};
    } cases[]{
        {u"<>MOVE Remove"_s, u"F=mov"_s, u"<MOV>E Remove"_s},
        {u"<>MOVE Remove"_s, u"F=mov F= B B"_s, u"MOVE Re<mov>e"_s, missing + u"\"mov\""_s},
        {u"<>aaa"_s, u"F=aa B"_s, u"a<aa>"_s},
        {u"<>a"_s, u"B G"_s, u"<>a"_s},
        {u"\tJSR\tUNO<>\nuno:"_s, u"P"_s, u"\tJSR\tUNO\n<uno>:"_s},
        {u"U<>NO: x"_s, u"P"_s, u"<UNO>: x"_s, missing + u"\"UNO\""_s},
        {u"a <> a"_s, u"P"_s, u"a <> a"_s},
        {u"<>; (MAIN) (MAIN)"_s, u"K K"_s, u"; <>(MAIN) (MAIN)"_s},
        {u"<>x"_s, u"K"_s, u"<>x"_s, missing + u"\"MAIN\""_s},
        {u"<>x ORG org x"_s, u"F=x O O B"_s, u"x ORG org <x>"_s},
        {u"<>1\n2\n3\n4\n"_s, u"L=2.5"_s, u"1\n<>2\n3\n4\n"_s},
        {u"<>1\n2\n"_s, u"L=99999999999"_s, u"1\n2\n<>"_s},
        {u"1\n<2>"_s, u"L=abc"_s, u"<>1\n2"_s},
        {u"<>LI00119_ LI00179_"_s, u"D=12"_s, u"LI00119_ <LI0017>9_"_s},
        {u"<>LI23459_"_s, u"D=0 D=12345"_s, u"<LI2345>9_"_s},
        {u"<>LI00189_"_s, u"D=12"_s, u"<>LI00189_"_s,
         u"No se ha Encontrado el Dispositivo Virtual Número  LI0017"_s},
        {u"A<>\nB"_s, u"Y"_s, u"<>B"_s},
        {u"A\nB<>"_s, u"Y Y"_s, u"A\n<>"_s},
        {u"<>A\n\nB\nC"_s, u"Y Y Y U U U U"_s, u"<>A\n\nB\nC"_s},
        {u"<>A\nxyz"_s, u"Y F=y U"_s, u"x<>A\nz"_s},
        {u"<>"_s + u"x\n"_s.repeated(33), u"Y "_s.repeated(33) + u"U "_s.repeated(33),
         u"<>"_s + u"x\n"_s.repeated(32)},
    };
    for (const auto &[before, pressed, after, complaint] : cases) {
        TestWorkbench bench;
        MarkedText text(before);
        EditorKeys keys(bench.workbench, text);
        const QStringList steps = pressed.split(u' ', Qt::SkipEmptyParts);
        for (const QString &step : steps)
            if (step.size() > 1)
                bench.prompts.reply(step.sliced(2));
        if (!complaint.isEmpty())
            bench.prompts.reply(Prompts::Answer::Ok);
        for (const QString &step : steps)
            keys.run(editorKey(Qt::ControlModifier | Qt::Key(step[0].unicode())).value());
        EXPECT_EQ(text.marked(), after) << before << " with " << pressed;
        EXPECT_EQ(bench.prompts.messages.value(0).text, complaint);
    }
}

TEST(EditorKeys, LeaveOtherCombinationsToTheBox) {
    EXPECT_EQ(editorKey(Qt::ShiftModifier | Qt::Key_F3), EditorKey::FindNext);
    EXPECT_FALSE(editorKey(Qt::ControlModifier | Qt::Key_F3));
    EXPECT_FALSE(editorKey(Qt::ControlModifier | Qt::AltModifier | Qt::Key_Y)); // AltGr
    EXPECT_FALSE(editorKey(Qt::Key_Y));
}

} // namespace
