#include "shell/start_page.h"

#include "platform/paths.h"
#include "project/documentation.h"
#include "widgets/labels.h"
#include "workbench/workbench.h"

#include <QAction>
#include <QFontDatabase>
#include <QGuiApplication>
#include <QPlainTextEdit>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

QWidget *stepButton(QAction *step) {
    auto *button = new QToolButton;
    button->setDefaultAction(step);
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

} // namespace

StartPage::StartPage(const QList<QAction *> &nextSteps)
    : m_name(textLabel(u"Nombreprograma"_s, {}, 1.5, true)),
      m_chip(textLabel(u"Chipprograma"_s, {})),
      m_guide(new QPlainTextEdit) {
    constexpr int iconSize = 64, margin = 24, gap = 6;
    auto *names = new QVBoxLayout;
    names->setSpacing(gap);
    names->addStretch();
    names->addWidget(m_name);
    names->addWidget(m_chip);
    names->addStretch();
    auto *heading = new QHBoxLayout;
    heading->setSpacing(margin);
    heading->addWidget(iconLabel(QGuiApplication::windowIcon(), iconSize));
    heading->addLayout(names, 1);

    auto *steps = new QHBoxLayout;
    steps->setSpacing(gap);
    for (QAction *step : nextSteps)
        steps->addWidget(stepButton(step));
    steps->addStretch();

    m_guide->setObjectName(u"Guiaprograma"_s);
    m_guide->setAccessibleName(u"Guía del programa"_s);
    m_guide->setReadOnly(true);
    m_guide->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    m_guide->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont)); // it may have columns
    m_guide->setFrameShape(QFrame::NoFrame);
    m_guide->viewport()->setAutoFillBackground(false);

    auto *column = new QVBoxLayout;
    column->setSpacing(margin);
    column->addLayout(heading);
    column->addLayout(steps);
    column->addWidget(m_guide, 1);
    constexpr int columnShare = 6;
    auto *all = new QHBoxLayout(this);
    all->setContentsMargins(margin, 2 * margin, margin, margin);
    all->addStretch(1);
    all->addLayout(column, columnShare);
    all->addStretch(1);
}

void StartPage::refresh(const Workbench &workbench) {
    const QString name = baseNameOf(workbench.servicios.path);
    m_name->setText(name.isEmpty() ? u"Programa nuevo"_s : name);
    m_chip->setText(u"Para el "_s + workbench.open.sistema[cell::chip]
                    + u". Esta versión todavía no muestra los bloques."_s);
}

void StartPage::showProgram(const Workbench &workbench) {
    const QString guide = usageGuide(workbench.open.documentacion).trimmed();
    m_guide->setPlainText(!guide.isEmpty()
                              ? guide
                              : u"Para empezar, abra uno de los ejemplos de la carpeta "
                                "Zelvatronic/Zvd de sus documentos."_s);
}
