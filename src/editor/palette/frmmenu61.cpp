#include "editor/palette/frmmenu61.h"

#include "drawing/palette.h"
#include "editor/palette/device_icon.h"
#include "menus/palette_menu.h"
#include "menus/shared_keys.h"
#include "platform/numbers.h"
#include "platform/settings.h"
#include "widgets/twips.h"
#include "workbench/workbench.h"

#include <QGridLayout>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMainWindow>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>

#include <utility>

namespace {

// Where it floats, in twips. Both are 0 while it stands in the main window.
const QString paletteTopKey = u"Zelvatronic Menu_Top"_s;
const QString paletteLeftKey = u"Zelvatronic Menu_Left"_s;

/// Low, so that all groups and the icons of one fit a small screen.
QPushButton *lowButton(const QString &name, const QString &text = {}) {
    constexpr int padding = 6;
    auto *button = new QPushButton(text);
    button->setObjectName(name);
    button->setFixedHeight(button->fontMetrics().height() + padding);
    button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    return button;
}

} // namespace

frmMenu61::frmMenu61(Workbench &workbench, QMainWindow &window)
    : QDockWidget(u"Dispositivos"_s, &window), m_workbench(workbench) {
    setObjectName(u"frmMenu61"_s);
    setAllowedAreas(Qt::RightDockWidgetArea);
    // There a program cannot place its windows, and so could not bring this one back.
    if (QGuiApplication::platformName().startsWith(u"wayland"))
        setFeatures(DockWidgetClosable);

    auto *content = new QWidget;
    auto *all = new QVBoxLayout(content);
    all->setContentsMargins({});
    all->setSpacing(2);
    all->addLayout(buildScrollButtons());
    all->addWidget(buildGroups());
    setWidget(content);
    window.addDockWidget(Qt::RightDockWidgetArea, this);
    // Before the main window is there, it would be covered by that.
    QTimer::singleShot(0, this, &frmMenu61::recallPlace);

    connect(&workbench.servicios, &Servicios61::changed, this, &frmMenu61::refresh);
    connect(&workbench.servicios, &Servicios61::programReplaced, this, &frmMenu61::refresh);
    connect(&workbench.servicios, &Servicios61::showTool, this, [this](Tool tool) {
        if (tool == Tool::Palette && !m_assemblyMode) {
            show();
            raise(); // the main window may cover one that floats
        }
    });
    connect(&workbench.busy, &Busy::changed, content, &QWidget::setDisabled);
    refresh();
}

frmMenu61::~frmMenu61() {
    const QPoint place = isFloating() ? pos() * twipsPerPixel : QPoint();
    storeSetting(m_workbench.settings, paletteTopKey, decimal(place.y()));
    storeSetting(m_workbench.settings, paletteLeftKey, decimal(place.x()));
}

void frmMenu61::recallPlace() {
    const QPoint place(pixels(wholeNumber(setting(m_workbench.settings, paletteLeftKey))),
                       pixels(wholeNumber(setting(m_workbench.settings, paletteTopKey))));
    if (place.isNull() || !features().testFlag(DockWidgetFloatable)
        || !QGuiApplication::screenAt(place))
        return;
    constexpr int floatingHeight = 8085; // twips
    setFloating(true);
    resize(minimumSizeHint().width(), pixels(floatingHeight));
    move(place);
}

void frmMenu61::bringBack() {
    setFloating(false);
    show();
}

QLayout *frmMenu61::buildScrollButtons() {
    QPushButton *up = lowButton(u"Command3"_s, u"Subir"_s);
    QPushButton *all = lowButton(u"Command4"_s, u"Todos"_s);
    up->setToolTip(u"Esconde el primer grupo, para dar lugar a los demás"_s);
    all->setToolTip(u"Muestra todos los grupos"_s);
    connect(up, &QPushButton::clicked, this, [this] { Subemenus(m_workbench); });
    connect(all, &QPushButton::clicked, this, [this] { Reestablecemenus(m_workbench); });
    auto *row = new QHBoxLayout;
    row->addWidget(up);
    row->addWidget(all);
    return row;
}

QWidget *frmMenu61::buildGroups() {
    constexpr int columns = 2, margin = 2;
    auto *groups = new QWidget;
    groups->setBackgroundRole(QPalette::Base);
    m_column = new QVBoxLayout(groups);
    m_column->setContentsMargins({});
    m_column->setSpacing(0);
    for (int group = 0; group < Componentes62::groups; ++group) {
        QPushButton *button = lowButton(u"Command1_"_s + decimal(group));
        button->setCheckable(true);
        connect(button, &QPushButton::clicked, this, [=, this] { openGroup(m_workbench, group); });
        m_column->addWidget(button);
        m_buttons.append(button);
    }
    m_column->addStretch();
    m_buttons[favoritesGroup]->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_buttons[favoritesGroup], &QWidget::customContextMenuRequested, this,
            [this] { showFavoritesMenu(m_workbench); });

    m_page = new QWidget(groups);
    auto *grid = new QGridLayout(m_page);
    grid->setContentsMargins(0, margin, 0, margin);
    grid->setSpacing(0);
    for (int icon = 0; icon < Componentes62::favorites; ++icon) {
        m_icons.append(new DeviceIcon(m_workbench, icon));
        grid->addWidget(m_icons.last(), icon / columns, icon % columns);
    }
    for (int column = 0; column < columns; ++column)
        grid->setColumnStretch(column, 1);

    m_scroll = new QScrollArea;
    m_scroll->setAccessibleName(u"Grupos de dispositivos"_s);
    m_scroll->setFocusPolicy(Qt::NoFocus);
    m_scroll->setWidgetResizable(true);
    m_scroll->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_scroll->setWidget(groups);
    m_scroll->setFixedWidth(columns * m_icons.first()->sizeHint().width()
                            + m_scroll->verticalScrollBar()->sizeHint().width()
                            + 2 * m_scroll->frameWidth());
    return m_scroll;
}

void frmMenu61::refresh() {
    const Componentes62 &componentes = m_workbench.componentes;
    followMode();
    const QList<int> shown = shownGroups(m_workbench);
    for (int group = 0; group < m_buttons.size(); ++group) {
        QPushButton *button = m_buttons[group];
        button->setVisible(shown.contains(group));
        button->setText(groupName(componentes, group));
        button->setAccessibleName(u"Grupo "_s + button->text());
        button->setToolTip(groupHint(componentes, group));
        button->setChecked(group == componentes.Grupo);
    }
    const int count = componentes.Cantidad(componentes.Grupo);
    for (int icon = 0; icon < m_icons.size(); ++icon) {
        m_icons[icon]->refresh();
        m_icons[icon]->setVisible(icon < count);
    }
    if (std::exchange(m_openGroup, componentes.Grupo) == componentes.Grupo)
        return;
    m_column->removeWidget(m_page);
    m_column->insertWidget(m_openGroup + 1, m_page);
    // When the layout has followed.
    QTimer::singleShot(0, this, [this] {
        m_scroll->ensureVisible(0, m_page->geometry().bottom(), 0, 0);
        m_scroll->ensureWidgetVisible(m_buttons[m_openGroup], 0, 0);
    });
}

/// An assembler text has no devices.
void frmMenu61::followMode() {
    if (std::exchange(m_assemblyMode, m_workbench.servicios.assemblyMode) != m_assemblyMode)
        setVisible(!m_assemblyMode);
}

void frmMenu61::keyPressEvent(QKeyEvent *event) {
    Teclas(m_workbench, event->key(), event->modifiers() & ~Qt::KeypadModifier);
}
