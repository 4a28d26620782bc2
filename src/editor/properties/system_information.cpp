#include "editor/properties/system_information.h"

#include "widgets/labels.h"
#include "workbench/workbench.h"

#include <QClipboard>
#include <QDialogButtonBox>
#include <QDir>
#include <QFormLayout>
#include <QGuiApplication>
#include <QPushButton>
#include <QSysInfo>

namespace {

QList<std::pair<QString, QString>> installationFacts(const Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    const auto native = &QDir::toNativeSeparators;
    return {
        {Aplicacion::programName, Aplicacion::version},
        {u"Qt"_s, u"%1 (%2)"_s.arg(QLatin1StringView(qVersion()), QGuiApplication::platformName())},
        {u"Sistema"_s, QSysInfo::prettyProductName()},
        {u"Núcleo"_s, u"%1 %2, %3"_s.arg(QSysInfo::kernelType(), QSysInfo::kernelVersion(),
                                         QSysInfo::currentCpuArchitecture())},
        {u"Microcontrolador"_s, u"%1 (%2)"_s.arg(sistema[cell::chip], sistema[cell::chipLibrary])},
        {u"Ensamblador"_s, native(workbench.assembler)},
        {u"Carpeta de trabajo"_s, native(workbench.folders.program())},
        {u"Carpeta de programas"_s, native(workbench.servicios.Dirzvd)},
        {u"Preferencias"_s, native(workbench.settings.fileName())},
    };
}

} // namespace

SystemInformation::SystemInformation(const Workbench &workbench, QWidget *parent)
    : QDialog(parent) {
    setObjectName(u"SystemInformation"_s);
    setWindowTitle(u"Información del Sistema"_s);
    auto *lines = new QFormLayout(this);
    lines->setSizeConstraint(QLayout::SetFixedSize);
    lines->setHorizontalSpacing(fontMetrics().height());
    QString report;
    for (const auto &[subject, fact] : installationFacts(workbench)) {
        QLabel *shown = textLabel({}, fact);
        shown->setTextInteractionFlags(Qt::TextSelectableByMouse);
        lines->addRow(textLabel({}, subject, 1, true), shown);
        report += subject + u": "_s + fact + u'\n';
    }

    auto *buttons = new QDialogButtonBox;
    QPushButton *copy = buttons->addButton(u"Copiar"_s, QDialogButtonBox::ActionRole);
    buttons->addButton(u"Cerrar"_s, QDialogButtonBox::AcceptRole)->setDefault(true);
    lines->addRow(buttons);
    connect(copy, &QPushButton::clicked,
            [report] { QGuiApplication::clipboard()->setText(report); });
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
}
