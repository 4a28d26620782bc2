#include "components/archivocomponente.h"
#include "components/module_library.h"
#include "components/record_editing.h"
#include "support/printers.h"

#include <gmock/gmock.h>

namespace {

QString blinker() {
    return uR"(OBJETO 202501200930
[DOCUMENTATION]
Hace parpadear un led
[COMMENT]=0910
[DOCUMENTATION_END]
[CONFIGURATION]
00020301015004000500060107000800091110011301200009010250150116701601
[CONFIG_VARS]
VR(0001)=AXARGXXXXXXXXX:100
VR(0600)=IBDIRXXXX00001:CUENTA→;las vueltas
VR(0910)=IXRUTXXXXXXXXX:PARPADEO
VR(2000)=IXCODXXXXXXXXX:COMPONENTE
[CONFIGURATION_END]
[ASM_DEVICES]
[ASM_DEVICES_END]
[CODE_BLOCKS]
[ROUTINE]=0910
0000 0000 0001 0001 0001 0000·
K→MVBBNNNN_→→→→→→→→→→→→→→→VR:0001→VR:0600→→→→→→→→→→→→
[CODE_BLOCKS_END]
[CLASS_END]
)"_s.replace(u'→', u'\t')
        .replace(u'·', u' ')
        .replace(u'\n', lineEnd);
}

Registroconfiguracion recordOf(const QString &line) {
    return Registroconfiguracion::parse(line).value();
}

} // namespace

TEST(Archivocomponente, IsWrittenAsItWasRead) {
    const Archivocomponente component = Archivocomponente::parse(blinker()).value();
    EXPECT_EQ(component.Configobjetos[600].comment, u"las vueltas"_s);
    EXPECT_EQ(component.extension(), u".Zvn"_s);
    EXPECT_EQ(component.text(), blinker());
}

TEST(Archivocomponente, ANewOneHasNoContent) {
    const auto component = Archivocomponente::begun({QDate(2025, 3, 4), QTime(9, 5)}, u"X"_s);
    EXPECT_FALSE(component.hasContent());
    EXPECT_TRUE(component.text().startsWith(u"OBJETO 202503040905\r\n"));
    EXPECT_TRUE(component.text().contains(
        u"00010301015004000500060007000800091010011301200009010250150116701601"));
}

TEST(Archivocomponente, MarkersInWhatTheUserWroteCutNothing) {
    Archivocomponente component = Archivocomponente::parse(blinker()).value();
    component.Ayudaobjetos = u"ver [CODE_BLOCKS]\r\n[CLASS_END]\r\n[COMMENT]=0910\r\nfin"_s;
    component.Comentariosobjeto[910] = u"[CONFIGURATION]\r\n[PULSO] también"_s;
    const Archivocomponente read = Archivocomponente::parse(component.text()).value();
    EXPECT_EQ(read.Ayudaobjetos, u"ver [CODE_BLOCKS]\r\n [CLASS_END]\r\n [COMMENT]=0910\r\nfin"_s);
    EXPECT_EQ(read.Comentariosobjeto[910], u" [CONFIGURATION]\r\n[PULSO] también"_s);
    EXPECT_EQ(read.Objeto, component.Objeto);
}

TEST(Archivocomponente, OfADamagedOneWhatComesBeforeTheDamageIsRead) {
    EXPECT_FALSE(Archivocomponente::parse(blinker().sliced(1)));
    EXPECT_FALSE(Archivocomponente::parse(blinker().chopped(4)));
    for (const QString &line : {u"VR(2001)=IXRUTXXXXXXXXX:X"_s, u"VR(0910)=IXRUTXXXXXXXXX:"_s}) {
        const QString text = blinker().replace(u"VR(0910)=IXRUTXXXXXXXXX:PARPADEO"_s, line);
        EXPECT_EQ(Archivocomponente::parse(text)->Configobjetos.keys(), (QList{1, 600}));
    }
    EXPECT_FALSE(recordOf(u"VR(0500)=IBCTE9999XXXXX:TOPE"_s).reference);
}

TEST(ModuleLibrary, AModuleReplacesItselfAndNoOther) {
    QString library;
    for (const QString &module : {u"NNN:abc"_s, u"NNN:ABCD"_s, u"NNN:ABC"_s})
        library = withModule(library, module, blinker().replace(u"PARPADEO"_s, module));
    EXPECT_EQ(modulesIn(library), (QStringList{u"NNN:ABCD"_s, u"NNN:ABC"_s}));
    EXPECT_TRUE(moduleText(library, u"NNN:ABC"_s)->contains(u":NNN:ABC\r\n"));

    library.replace(library.indexOf(componentEnd), 1, u' ');
    EXPECT_FALSE(moduleText(library, u"NNN:ABCD"_s)) << "it does not run into its neighbour";
    library = withModule(library, u"NNN:ABCD"_s, blinker());
    EXPECT_EQ(modulesIn(library), (QStringList{u"NNN:ABC"_s, u"NNN:ABCD"_s}));
    EXPECT_TRUE(moduleText(library, u"NNN:ABC"_s));
}

TEST(Objetopropiedades, EachKindKeepsWhatAPasteDependsOn) {
    const struct {
        QString before, edited, after;
    } cases[] = {
        {u"AXARGXXXXXXXXX:100"_s, u"AXARGXXXX00007:5\t;c"_s, u"AXARGXXXXXXXXX:100\t;c"_s},
        {u"IBDIRXXXX00002:A\t;c"_s, u"EBDIRXXXX00002:B"_s, u"EBDIRXXXX00002:A\t;c"_s},
        {u"IVBOL060000003:A\t;c"_s, u"EVBOL060000003:B"_s, u"EVBOLXXXXXXXXX:B"_s},
        {u"IXRUTXXXXXXXXX:A"_s, u"EMRUTXXXXXXXXX:A"_s, u"IMRUTXXXXXXXXX:A"_s},
        {u"IMTAB000100008:A"_s, u"EMTAB000100016:A"_s, u"EBTAB000100016:A"_s},
        {u"ILRCSXXXX04512:A"_s, u"ILRCSXXXX00000:B"_s, u"ILRCSXXXX04512:B"_s},
    };
    const QString head = u"VR(0012)="_s;
    for (const auto &[before, edited, after] : cases)
        EXPECT_EQ(Objetopropiedades(recordOf(head + before), recordOf(head + edited)).text(),
                  head + after);
}
