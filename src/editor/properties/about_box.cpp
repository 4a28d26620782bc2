#include "editor/properties/about_box.h"

#include "editor/properties/system_information.h"
#include "platform/aplicacion.h"
#include "widgets/labels.h"

#include <QGridLayout>
#include <QGuiApplication>
#include <QPlainTextEdit>
#include <QPushButton>

namespace {

const QString whatItIs =
    u"Ambiente gráfico de desarrollo para los microcontroladores de la familia HC08. "
    u"Convierte un dibujo de bloques en su programa, lo graba y lo muestra funcionando."_s;

const QString usageTerms =
    u"CONTRATO DE UTILIZACION DEL SOFTWARE\n\n"
    u"Los programas que usted dibuje son suyos, y puede grabar en sus equipos el código que se "
    u"genere con ellos.\n\n"
    u"Este software se entrega tal como es, sin garantía. Pruebe cada programa en su equipo antes "
    u"de confiarle una máquina o un proceso.\n\n"
    u"Utiliza las librerías Qt, que tienen su propia licencia."_s;

QPushButton *aboutButton(const QString &name, const QString &caption) {
    auto *button = new QPushButton(caption);
    button->setObjectName(name);
    return button;
}

} // namespace

AboutBox::AboutBox(const Workbench &workbench, QWidget *parent) : QDialog(parent) {
    constexpr int iconSize = 64;
    setObjectName(u"frmProp61"_s);
    setWindowTitle(u"Acerca de "_s + Aplicacion::Aplicacion);
    QLabel *description = textLabel(u"lblDescription"_s, whatItIs);
    description->setWordWrap(true);
    auto *terms = new QPlainTextEdit(usageTerms);
    terms->setObjectName(u"Textlicen"_s);
    terms->setAccessibleName(u"Contrato de utilización"_s);
    terms->setReadOnly(true);
    terms->setTabChangesFocus(true);
    terms->setMinimumWidth(70 * fontMetrics().averageCharWidth());
    QPushButton *ok = aboutButton(u"cmdOk"_s, u"Ok"_s);
    QPushButton *system = aboutButton(u"cmdSysInfo"_s, u"Sys_Info"_s);

    auto *buttons = new QHBoxLayout;
    buttons->addWidget(system);
    buttons->addStretch();
    buttons->addWidget(ok);
    auto *places = new QGridLayout(this);
    places->setSpacing(fontMetrics().height() * 2 / 3);
    places->setColumnStretch(1, 1);
    places->addWidget(iconLabel(QGuiApplication::windowIcon(), iconSize), 0, 0, 2, 1);
    places->addWidget(textLabel(u"lblTitle"_s, Aplicacion::Aplicacion, 2, true), 0, 1);
    places->addWidget(
        textLabel(u"lblVersion"_s, u"V e r s i ó n :     "_s + Aplicacion::version, 1.2, true), 1,
        1);
    places->addWidget(description, 2, 0, 1, 2);
    places->addWidget(terms, 3, 0, 1, 2);
    places->addLayout(buttons, 4, 0, 1, 2);

    ok->setDefault(true);
    ok->setFocus();
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(system, &QPushButton::clicked, this,
            [&workbench, this] { SystemInformation(workbench, this).exec(); });
}
