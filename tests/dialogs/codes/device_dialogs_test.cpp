#include "names/flags.h"
#include "names/memory.h"
#include "platform/numbers.h"
#include "support/dialog_driver.h"
#include "support/settings.h"
#include "tasks/tareabarrido.h"
#include "workbench/commands.h"

#include <QDirIterator>

// What holds for the dialog of every device. A new one is a row of `deviceDialogs`.

namespace {

/// What is typed into a control, or the item that is chosen in it.
using Entries = QMap<QString, QString>;

struct DeviceDialog {
    QString code;
    /// Lists that say which of several things the other fields are of: chosen at each opening.
    Entries subject = {};
    /// For fields that do not take just any name or item. An empty text: it is left alone.
    Entries given = {};
    QStringList ignored = {};       ///< controls that hold no setting
    Settings needed = {};           ///< for all fields to be there, or filled in at the opening
    QList<Cell> writtenAtOnce = {}; ///< while it is edited, and not taken back by Cancel
    QString warnsAt = {};           ///< the control whose edit brings a message
    bool warnsAtEnd = false;        ///< when all is accepted that was entered
};

void PrintTo(const DeviceDialog &dialog, std::ostream *out) {
    *out << dialog.code.toStdString();
}

const DeviceDialog deviceDialogs[] = {
    {.code = u"ALMACENA"_s,
     .subject = {{u"Combodlg_1"_s, u"TABLA"_s}},
     .given = {{u"Textdlg_2"_s, {}}},
     .warnsAt = u"Checkdlg_0"_s},
    {.code = u"ANALOGO"_s,
     .given = {{u"Textdlg_5"_s, u"200"_s},
               {u"Textdlg_13"_s, u"100"_s},
               {u"Textdlg_21"_s, u"20"_s},
               {u"Textdlg_29"_s, u"10"_s}},
     .needed = {{{20, row::converter}, u"DATO0"_s}},
     .warnsAtEnd = true},
    {.code = u"BANDERAS"_s,
     .subject = {{u"Combodlg_2"_s, u"DATO0"_s}},
     .given = {{u"Listdlg_0"_s, {}}, {u"Combodlg_0"_s, {}}, {u"Combodlg_1"_s, {}}}},
    {.code = u"BUSIICSOFT"_s,
     .subject = {{u"Combodlg_5"_s, u"SENSOR"_s}},
     .given = {{u"Textdlg_3"_s, {}}}},
    {.code = u"DISPLAY"_s,
     .given = {{u"Combodlg_1"_s, u"LCD Textual"_s},
               {u"Textdlg_0"_s, u"20"_s},
               {u"Textdlg_1"_s, u"2"_s}},
     .ignored = {u"Combodlg_0"_s}},
    {.code = u"ENTRADAS"_s,
     .subject = {{u"Combodlg_0"_s, u"PORTD3_D3"_s}},
     .given = {{u"Listdlg_0"_s, {}},
               {u"Combodlg_1"_s, {}},
               {u"Combodlg_2"_s, {}},
               {u"Checkdlg_9"_s, {}}}},
    {.code = u"FORMATOS"_s,
     .given = {{u"Combodlg_1"_s, u"Siete Segmentos"_s},
               {u"Textdlg_0"_s, u"4"_s},
               {u"Textdlg_1"_s, u"1"_s},
               {u"Textdlg_2"_s, u"0,1,2,3,4,5,6"_s},
               {u"Textdlg_3"_s, u"3,2,1,0"_s}},
     .ignored = {u"Combodlg_0"_s}},
    {.code = u"HARDWARE"_s,
     .ignored = {u"Combodlg_2"_s},
     .needed = {{cell::adjustmentsShown, u"OCULTOS"_s}},
     .warnsAtEnd = true},
    {.code = u"SALIDAS"_s,
     .subject = {{u"Combodlg_1"_s, u"PORTC2_C2"_s}},
     .given = {{u"Listdlg_0"_s, {}},
               {u"Combodlg_0"_s, {}},
               {u"Combodlg_2"_s, {}},
               {u"Combodlg_3"_s, u"0 Estado Cero"_s}}}, // 1 warns, as the output is negated here
    {.code = u"SERIALSC1"_s,
     .given = {{u"Combodlg_0"_s, u"Recibe y Transmite"_s},
               {u"Textdlg_0"_s, u"2400"_s},
               {u"Checkdlg_4"_s, {}}},
     .writtenAtOnce = {cell::serialDivider}},
    {.code = u"SERIALSC2"_s,
     .given = {{u"Combodlg_0"_s, u"Recibe y Transmite"_s}, {u"Textdlg_0"_s, u"2400"_s}},
     .writtenAtOnce = {cell::serial2Divider}},
    {.code = u"TECLADO"_s,
     .given = {{u"Combodlg_0"_s, u"Matricial"_s},
               {u"Combodlg_1"_s, u"3 x 4"_s},
               {u"Textdlg_0"_s, u"5,6,7"_s},
               {u"Textdlg_1"_s, u"3,2,1,0"_s},
               {u"Combodlg_10"_s, {}},
               {u"Textvaldlg_1"_s, {}},
               {u"Textvaldlg_2"_s, {}},
               {u"Textvaldlg_3"_s, {}}}},
    {.code = u"TEMPORIZA"_s,
     .given = {{u"Combodlg_0"_s, {}},
               {u"Textdlg_0"_s, u"800"_s},
               {u"Combodlg_1"_s, u"Conteo Limitado"_s},
               {u"Textdlg_1"_s, u"50"_s}},
     .warnsAtEnd = true},
    {.code = u"TIEMPOREAL"_s,
     .given = {{u"Combodlg_1"_s, u"50.000 Hertz...    0.020 Seg...    Div =  2"_s}}},
    {.code = u"TRAZADO"_s, .given = {{u"Combodlg_1"_s, u"DATO1"_s}, {u"Combodlg_2"_s, u"DATO3"_s}}},
};

QStringList sampleNames() {
    QStringList names;
    for (QDirIterator found(QStringLiteral(ZVD_DATA), {u"*.Zvd"_s}, QDir::Files,
                            QDirIterator::Subdirectories);
         found.hasNext();)
        names += found.nextFileInfo().completeBaseName();
    return names;
}

class DeviceDialogs : public testing::TestWithParam<DeviceDialog>, public DialogDriver {
protected:
    const DeviceDialog &device = GetParam();

    QByteArray image() {
        workbench.open.programa.marks.Compilable = true;
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }

    /// So that every list has something to offer.
    void declareNames() {
        for (int entry = 0; entry < 6; ++entry) {
            const QString number = decimal(entry);
            setSymbol(sistema, SymbolArea::Variables, entry, {u"1: DATO"_s + number});
            setSymbol(sistema, SymbolArea::Vectors, entry, {u"COLA"_s + number, u"8"_s});
            setSymbol(sistema, SymbolArea::Constants, entry, {u"TOPE"_s + number, number});
            setSymbol(sistema, SymbolArea::Routines, entry, {u"RUTINA"_s + number});
        }
        ASSERT_TRUE(storeFlags(sistema, u"DATO0"_s, u"UNA,OTRA,TERCERA,CUARTA"_s.split(u',')));
        ASSERT_TRUE(storeFlashEntry(sistema, u"TABLA"_s, flashVectorData(8, {})));
        ASSERT_TRUE(storeFlashEntry(sistema, u"SENSOR"_s, externalAddressData(0x48)));
        for (const auto &[place, text] : device.needed)
            sistema.set(place, text);
    }

    void openOnSubject() {
        ASSERT_TRUE(open(device.code));
        for (const auto &[name, item] : device.subject.asKeyValueRange())
            choose(name, item);
    }

    QList<Control> fields() const {
        using enum Tipocontrol;
        QList<Control> found;
        for (const DialogPage &each : dialogo.pages())
            for (const DialogPage::Frame &frame : each.frames)
                for (const Control &control : frame.controls)
                    if (QList{TXT, CMB, CHK, VLR, LST}.contains(control.kind) && control.isEnabled
                        && !control.isReadOnly)
                        found += control;
        return found;
    }

    /// To something else, and neighbours to different things. One edit may bring more fields.
    void setEveryField() {
        QStringList done = device.subject.keys() + device.ignored;
        while (true) {
            QList<Control> left = fields();
            left.removeIf([&done](const Control &field) { return done.contains(field.name()); });
            if (left.isEmpty())
                return;
            done += left.first().name();
            change(left.first(), int(done.size()));
        }
    }

    void change(const Control &field, int count) {
        const QString name = field.name();
        if (name == device.warnsAt)
            prompts.reply(Prompts::Answer::Ok);
        if (device.given.contains(name)) {
            if (const QString entry = device.given[name]; !entry.isEmpty())
                field.kind == Tipocontrol::CMB ? choose(name, entry) : type(name, entry);
            return;
        }
        switch (field.kind) {
        case Tipocontrol::TXT:
            return type(name, u"NOMBRE"_s + decimal(count));
        case Tipocontrol::CMB:
            return set(name, anotherItem(field, count));
        case Tipocontrol::CHK:
            return set(name, !field.number);
        case Tipocontrol::VLR:
            return set(name, field.limits.up(field.limits.validated(field.number + count % 3)));
        default: // the field of a variable can be emptied, that of a group cannot
            prompts.reply(QStringList{field.clear ? u"DATO"_s + decimal(count % 5)
                                                  : groupCaption(sistema, fastGroup)});
            return press(name);
        }
    }

    /// Not the first, which mostly switches off.
    static int anotherItem(const Control &list, int count) {
        constexpr int firstFew = 4;
        const int others = std::min(firstFew, int(list.items.size()) - 1);
        if (others < 1)
            return 0;
        const int item = 1 + count % others;
        return item == list.number ? 1 + item % others : item;
    }

    void expectShown(const QList<Control> &before) {
        for (const Control &was : before) {
            if (device.ignored.contains(was.name()))
                continue;
            const Control now = (*this)[was.name()];
            // An item may be worded anew, and a text stored in capitals is no item.
            const bool byText =
                !was.text.isEmpty() && (was.kind != Tipocontrol::CMB || now.number < 0);
            EXPECT_TRUE(byText
                            ? upper(now.text) == upper(was.text)
                            : now.number == was.number && was.text.isEmpty() == now.text.isEmpty())
                << was.name() << ' ' << was.caption << ": " << was.text << ' ' << was.number
                << " became " << now.text << ' ' << now.number;
        }
    }
};

TEST_P(DeviceDialogs, AcceptingLeavesTheImageOfEverySample) {
    const QStringList samples = sampleNames();
    ASSERT_FALSE(samples.isEmpty());
    for (const QString &sample : samples) {
        SCOPED_TRACE(sample.toStdString());
        workbench.open.programa.marks = {};
        QFile::remove(bench.folder.filePath(sample + u".Zvd"_s));
        openSample(bench, sample);
        const QByteArray before = image();
        ASSERT_TRUE(open(device.code));
        EXPECT_TRUE(accept());
        EXPECT_TRUE(image() == before);
    }
}

TEST_P(DeviceDialogs, EveryFieldComesBackFromTheFile) {
    declareNames();
    openOnSubject();
    setEveryField();
    const QList<Control> entered = fields();
    if (device.warnsAtEnd)
        prompts.reply(Prompts::Answer::Ok);
    ASSERT_TRUE(accept());
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    sistema = {};
    ASSERT_TRUE(Abrirprograma(workbench, bench.folder.filePath(u"01_Parpadeo.Zvd"_s)));
    openOnSubject();
    expectShown(entered);
}

TEST_P(DeviceDialogs, CancelChangesNothing) {
    declareNames();
    image(); // which works out what a dialog would at its opening
    workbench.open.programa.marks = {};
    const Sistema61 before = sistema;
    openOnSubject();
    setEveryField();
    cancel();
    for (int row = 0; row < Sistema61::Entradas; ++row)
        for (int place = 0; place < Sistema61::Items; ++place)
            EXPECT_TRUE(sistema.Interfaz(place, row) == before.Interfaz(place, row)
                        || device.writtenAtOnce.contains(Cell{place, row}))
                << "cell " << place << ", row " << row;
    EXPECT_EQ(workbench.open.programa.marks.Modificado, !device.writtenAtOnce.isEmpty());
}

INSTANTIATE_TEST_SUITE_P(Each, DeviceDialogs, testing::ValuesIn(deviceDialogs),
                         testing::PrintToStringParamName());

} // namespace
