#include "editor/properties/burn_console.h"

#include "target/programmer/bootloader_burner.h"
#include "target/programmer/firmware_type.h"
#include "target/programmer/grabacion61.h"
#include "widgets/window_size.h"
#include "workbench/burn_commands.h"
#include "workbench/link_session.h"
#include "workbench/workbench.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>

namespace {

QString consoleCaption(ConsoleMode mode) {
    const QString subject = mode == ConsoleMode::User ? u"Grabacion de Programa en Modo usuario"_s
                            : mode == ConsoleMode::Monitor
                                ? u"Grabacion y Pruebas en Modo Monitor"_s
                                : u"Pruebas del Microcontrolador en Modo Monitor"_s;
    return u"%1  [  %2 ]"_s.arg(Aplicacion::Aplicacion, subject);
}

} // namespace

BurnConsole::BurnConsole(Workbench &workbench, QWidget *parent)
    : QDialog(parent),
      m_workbench(workbench),
      m_mode(ConsoleMode::User),
      Labelfirmware(new QLabel(u"Tipo de Firmware"_s)),
      Combofirmware(new QComboBox),
      Textoprog(new QPlainTextEdit),
      Progress_proc(new QProgressBar) {
    constexpr int mostLines = 5000, columns = 72, lines = 24;
    setObjectName(u"BurnConsole"_s);
    auto *buttons = new QHBoxLayout;
    const QString captions[] = {u"Grabar"_s, u"Actualizar"_s, u"Reiniciar"_s, u"Parar"_s,
                                u"Salir"_s};
    for (std::size_t index = 0; index < Comandoprog.size(); ++index) {
        QPushButton *button = Comandoprog[index] = new QPushButton(captions[index]);
        button->setObjectName(u"Comandoprog_%1"_s.arg(index));
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this,
                [=, this] { Comandoprog_Click(Button(index)); });
        buttons->addWidget(button);
    }
    buttons->insertStretch(Stop);

    Labelfirmware->setObjectName(u"Labelfirmware"_s);
    Labelfirmware->setBuddy(Combofirmware);
    Combofirmware->setObjectName(u"Combofirmware"_s);
    Combofirmware->addItems(Listafirmware());
    auto *firmware = new QHBoxLayout;
    firmware->addWidget(Labelfirmware);
    firmware->addWidget(Combofirmware, 1);

    Textoprog->setObjectName(u"Textoprog"_s);
    Textoprog->setAccessibleName(u"Mensajes de la grabación"_s);
    Textoprog->setReadOnly(true);
    Textoprog->setMaximumBlockCount(mostLines);
    Progress_proc->setObjectName(u"Progress_proc"_s);
    Progress_proc->setAccessibleName(u"Avance de la grabación"_s);

    auto *layout = new QVBoxLayout(this);
    layout->addLayout(buttons);
    layout->addLayout(firmware);
    layout->addWidget(Textoprog);
    layout->addWidget(Progress_proc);
    resizeOnScreen(
        *this, {fontMetrics().horizontalAdvance(u'N') * columns, fontMetrics().height() * lines});

    const Grabacion61 *link = workbench.programmer.get();
    connect(link, &Grabacion61::openConsole, this, &BurnConsole::openFor);
    connect(link, &Grabacion61::closeConsole, this, &QWidget::hide);
    connect(link, &Grabacion61::logged, Textoprog, &QPlainTextEdit::appendPlainText);
    connect(Combofirmware, &QComboBox::currentIndexChanged, this,
            [this](int type) { chooseFirmwareType(m_workbench, FirmwareType(type)); });
    connect(&workbench.servicios, &Servicios61::changed, this, &BurnConsole::refresh);
    connect(&workbench.servicios, &Servicios61::programReplaced, this, &QWidget::hide);
    connect(&workbench.busy, &Busy::changed, this, &BurnConsole::refresh);
    connect(&workbench.busy, &Busy::progressed, this, [this](int done, int total) {
        if (!isWorking())
            return;
        Progress_proc->setMaximum(total);
        Progress_proc->setValue(done);
    });
}

void BurnConsole::reject() {
    if (isWorking())
        m_workbench.programmer->stopRequested = true;
    else
        QDialog::reject();
}

void BurnConsole::openFor(ConsoleMode mode) {
    const bool user = mode == ConsoleMode::User;
    if (isModal() == user)
        hide(); // a window takes its modality only when it is shown
    m_mode = mode;
    setModal(!user);
    setWindowTitle(consoleCaption(mode));
    Comandoprog[UpdateOrTest]->setText(user ? u"Actualizar"_s : u"Probar"_s);
    for (QWidget *control :
         std::initializer_list<QWidget *>{Comandoprog[Restart], Labelfirmware, Combofirmware})
        control->setVisible(user);
    Textoprog->clear();
    Progress_proc->reset();
    refresh();
    show();
    raise();
    activateWindow();
    Textoprog->setFocus();
}

void BurnConsole::Comandoprog_Click(Button button) {
    const bool user = m_mode == ConsoleMode::User;
    switch (button) {
    case Burn:
        return user ? void(burnProgram(m_workbench, BurnPages::All))
                    : burnThroughMonitor(m_workbench);
    case UpdateOrTest:
        return user ? void(burnProgram(m_workbench, BurnPages::Changed)) : testMonitor(m_workbench);
    case Restart:
        return restartChip(m_workbench);
    default:
        return reject();
    }
}

void BurnConsole::refresh() {
    const bool idle = !m_workbench.busy.held();
    if (!idle && isVisible())
        Textoprog->setFocus(); // else it would move on to "Parar"
    Comandoprog[Burn]->setEnabled(idle && m_mode != ConsoleMode::MonitorTest);
    Comandoprog[UpdateOrTest]->setEnabled(idle);
    Comandoprog[Restart]->setEnabled(idle);
    Comandoprog[Stop]->setEnabled(isWorking());
    Combofirmware->setEnabled(idle);
    if (!isWorking())
        Progress_proc->reset();
    const QSignalBlocker silent(Combofirmware);
    Combofirmware->setCurrentIndex(
        int(firmwareTypeOf(m_workbench.open.sistema[cell::firmwareType])));
}

bool BurnConsole::isWorking() const {
    return m_workbench.servicios.portOwner() == PortOwner::Programmer;
}
