#include "shell/frmsplash61.h"

#include "platform/aplicacion.h"
#include "widgets/labels.h"
#include "widgets/theme_icon.h"
#include "widgets/twips.h"

#include <QGuiApplication>
#include <QHBoxLayout>
#include <QPainter>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr int splashWidth = 7440, splashHeight = 4965; // twips
constexpr int shownFor = 2000;                         // milliseconds

} // namespace

frmSplash61::frmSplash61(const QString &company)
    : QDialog(nullptr, Qt::SplashScreen | Qt::FramelessWindowHint) {
    setObjectName(u"frmSplash61"_s);
    setFixedSize(pixels(splashWidth), pixels(splashHeight));

    constexpr int chip = 112, step = 36, margin = 28;
    auto *steps = new QHBoxLayout;
    steps->setSpacing(step / 2);
    for (const QString &name : {u"open"_s, u"compile"_s, u"assemble"_s, u"burn"_s})
        steps->addWidget(iconLabel(themeIcon(u":/images/%1.svg"_s.arg(name)), step));
    steps->addStretch();

    auto *names = new QVBoxLayout;
    names->addStretch();
    names->addWidget(textLabel(u"lblProductName"_s, u"Zelvatronic"_s, 3, true));
    names->addWidget(textLabel(u"Label2"_s, u"Ambiente Integrado"_s, 1.3, true));
    names->addWidget(textLabel(u"Label1"_s, u"Del dibujo al microcontrolador"_s));
    names->addSpacing(margin);
    names->addLayout(steps);
    names->addStretch();

    auto *middle = new QHBoxLayout;
    middle->setSpacing(margin);
    middle->addWidget(iconLabel(QGuiApplication::windowIcon(), chip));
    middle->addLayout(names, 1);

    auto *bottom = new QHBoxLayout;
    bottom->addWidget(textLabel(u"lblLicenseTo"_s, u"Instalado en:   "_s + company), 1);
    bottom->addWidget(textLabel(u"lblVersion"_s, u"Versión   "_s + Aplicacion::version, 1, true));

    auto *all = new QVBoxLayout(this);
    all->setContentsMargins(margin, margin, margin, margin);
    all->addLayout(middle, 1);
    all->addLayout(bottom);

    QTimer::singleShot(shownFor, this, &QDialog::accept);
}

void frmSplash61::keyPressEvent(QKeyEvent *) {
    accept();
}

void frmSplash61::mousePressEvent(QMouseEvent *) {
    accept();
}

void frmSplash61::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}
