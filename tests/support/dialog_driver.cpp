#include "support/dialog_driver.h"

#include "workbench/commands.h"

#include <QDirIterator>

#include <stdexcept>

namespace {

const Control *controlCalled(const DialogPage &page, const QString &called) {
    if (const Control *named = page.find(called))
        return named;
    for (const DialogPage::Frame &frame : page.frames)
        for (const Control &control : frame.controls)
            if (control.caption == called)
                return &control;
    const auto command = std::ranges::find(page.commands, called, &Control::caption);
    return command == page.commands.end() ? nullptr : &*command;
}

[[noreturn]] void cannot(const char *what, QAnyStringView name) {
    throw std::runtime_error(what + name.toString().toStdString());
}

} // namespace

void openSample(TestWorkbench &bench, const QString &name) {
    const QString data = QStringLiteral(ZVD_DATA);
    ASSERT_EQ(fillProgramFolder(bench.folder.path(), data), QString());
    bench.workbench.assembler = QStringLiteral(ZVD_AHC08);
    QDirIterator found(data, {name + u".Zvd"_s}, QDir::Files, QDirIterator::Subdirectories);
    const QString copy = bench.folder.filePath(name + u".Zvd"_s);
    ASSERT_TRUE(QFile::copy(found.next(), copy));
    ASSERT_TRUE(Abrirprograma(bench.workbench, copy));
}

DialogDriver::DialogDriver(const QList<DialogEntry> &codes) : dialogo(workbench, codes) {
    openSample(bench);
    workbench.open.programa.marks = {};
}

void DialogDriver::goTo(QAnyStringView tab) {
    if (!tabs().contains(tab.toString()))
        cannot("no tab ", tab);
    dialogo.Cambiartabulado(int(tabs().indexOf(tab.toString())));
}

template<class Handler>
QString DialogDriver::reach(QAnyStringView control, Handler Control::*handler) {
    dialogo.Cambiartabulado(pageWith(control.toString()));
    const Control found = (*this)[control];
    if (!found.isEnabled || found.isReadOnly || !(found.*handler))
        cannot("this cannot be done with ", control);
    return found.name();
}

void DialogDriver::type(QAnyStringView control, QAnyStringView text) {
    const QString name = reach(control, &Control::takeText);
    dialogo.type(name, text.toString());
    dialogo.finishTyping(name);
}

void DialogDriver::choose(QAnyStringView control, QAnyStringView item) {
    const qsizetype position = (*this)[control].items.indexOf(item.toString());
    if (position < 0)
        cannot("no item ", item);
    set(control, int(position));
}

void DialogDriver::set(QAnyStringView control, int number) {
    dialogo.set(reach(control, &Control::takeNumber), number);
}

void DialogDriver::press(QAnyStringView control) {
    dialogo.press(reach(control, &Control::press));
}

void DialogDriver::pressCell(QAnyStringView control, int row, int column) {
    dialogo.pressCell(reach(control, &Control::pressCell), row, column);
}

void DialogDriver::pressKey(QAnyStringView control, const CellKey &key) {
    dialogo.pressKey(reach(control, &Control::takeKey), key);
}

void DialogDriver::clear(QAnyStringView control) {
    dialogo.clear(reach(control, &Control::clear));
}

Control DialogDriver::operator[](QAnyStringView control) const {
    const int at = pageWith(control.toString());
    if (at < 0)
        cannot("no control ", control);
    return *controlCalled(dialogo.pages()[size_t(at)], control.toString());
}

QStringList DialogDriver::tabs() const {
    QStringList captions;
    for (const DialogPage &each : dialogo.pages())
        captions.append(each.tab);
    return captions;
}

int DialogDriver::pageWith(const QString &control) const {
    if (dialogo.isOpen() && controlCalled(page(), control))
        return dialogo.Tabuladoactual();
    for (size_t at = 0; at < dialogo.pages().size(); ++at)
        if (controlCalled(dialogo.pages()[at], control))
            return int(at);
    return -1;
}
