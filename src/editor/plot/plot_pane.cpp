#include "editor/plot/plot_pane.h"

#include "editor/plot/channel_box.h"
#include "editor/plot/plot_controls.h"
#include "editor/plot/plot_picture.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "target/trace/plot.h"
#include "workbench/watch_commands.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QScrollBar>
#include <QToolButton>

PlotPane::PlotPane(Workbench &workbench, Plot &plot)
    : m_workbench(workbench),
      m_plot(plot),
      Picturetrz(new PlotPicture(plot)),
      VScroltrz(namedControl<QScrollBar>(u"VScroltrz"_s, u"Posición del cero"_s)),
      HScrolltrz(namedControl<QScrollBar>(u"HScrolltrz"_s, u"Primera muestra"_s)),
      Textcomtrz(namedControl<QLineEdit>(u"Textcomtrz"_s, u"Mensajes del trazado"_s)),
      m_options(new QVBoxLayout) {
    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->addLayout(buildChannels(), 0, 0);
    layout->addLayout(buildPicture(), 0, 1);
    layout->addLayout(buildScales(), 1, 0, 1, 2);
    layout->addLayout(buildStatus(), 2, 0, 1, 2);
    layout->setColumnStretch(1, 1);

    m_refreshDue.setSingleShot(true);
    m_refreshDue.setInterval(std::chrono::milliseconds(50));
    connect(&m_refreshDue, &QTimer::timeout, this, &PlotPane::refresh);
    const auto refreshSoon = [this] {
        if (!m_refreshDue.isActive())
            m_refreshDue.start();
    };
    connect(&plot, &Plot::changed, this, refreshSoon);
    connect(&plot, &Plot::sampled, this, [=, this] {
        m_hasNewSamples = true;
        refreshSoon();
    });
    redraw();
}

/// A field that has the focus finishes its editing when QWidget takes that away.
PlotPane::~PlotPane() {
    for (QLineEdit *line : findChildren<QLineEdit *>())
        line->disconnect(this);
}

void PlotPane::addOption(QWidget *option) {
    m_options->addWidget(option);
}

void PlotPane::clear() {
    m_plot.rewind();
    Dibujamalla();
}

// --- Controls

QLayout *PlotPane::buildChannels() {
    auto *column = new QVBoxLayout;
    for (int channel = 0; channel < channelCount; ++channel) {
        m_channels += new ChannelBox(m_plot, channel);
        column->addWidget(m_channels.last());
        column->addSpacing(fontMetrics().height() / 3);
    }
    column->addStretch();
    column->addLayout(m_options);

    const std::pair<QString, std::function<void()>> commands[] = {
        {u"Iniciar"_s, [this] { run(&Plot::restart); }},
        {u"Seguir"_s, [this] { run(&Plot::resume); }},
        {u"Parar"_s, [this] { m_plot.stop(); }},
        {u"Salvar"_s, [this] { Salvatrazado(m_workbench, m_plot); }},
    };
    auto *buttons = new QGridLayout;
    for (int index = 0; const auto &[caption, press] : commands) {
        buttons->addWidget(plotButton(u"Commandtrz_%1"_s.arg(index), caption, press), index / 2,
                           index % 2);
        ++index;
    }
    column->addLayout(buttons);
    return column;
}

QLayout *PlotPane::buildPicture() {
    VScroltrz->setRange(0, PlotScale::height);
    VScroltrz->setSingleStep(50);
    VScroltrz->setPageStep(500);
    VScroltrz->setValue(m_plot.settings.zero);
    connect(VScroltrz, &QScrollBar::valueChanged, this, [this](int zero) {
        m_plot.settings.zero = zero;
        redraw();
    });

    HScrolltrz->setOrientation(Qt::Horizontal);
    HScrolltrz->setRange(PlotScale::firstSample, Recording::capacity);
    HScrolltrz->setSingleStep(10);
    HScrolltrz->setPageStep(100);
    connect(HScrolltrz, &QScrollBar::valueChanged, this, [this](int first) {
        m_plot.scrollTo(first);
        redraw();
    });

    auto *centre = namedControl<QToolButton>(u"Commandcentertrz"_s, u"Centrar el cero"_s);
    centre->setToolTip(centre->accessibleName());
    centre->setText(u"0"_s);
    centre->setFixedSize(QSize(1, 1)
                         * std::max(VScroltrz->sizeHint().width(), fontMetrics().height() + 4));
    connect(centre, &QToolButton::clicked, this,
            [this] { VScroltrz->setValue(PlotScale::height / 2); });

    auto *grid = new QGridLayout;
    grid->setSpacing(0);
    grid->addWidget(VScroltrz, 0, 0, Qt::AlignRight);
    grid->addWidget(Picturetrz, 0, 1);
    grid->addWidget(centre, 1, 0);
    grid->addWidget(HScrolltrz, 1, 1, Qt::AlignTop);
    return grid;
}

QLayout *PlotPane::buildScales() {
    constexpr int fieldDigits = 6;
    const struct {
        QString name, caption, hint;
        QString PlotSettings::*text;
    } fields[] = {
        {u"Textunidtime"_s, u"S. Barrido"_s, u"Segundos entre muestras"_s, &PlotSettings::scanTime},
        {u"Textgridtime"_s, u"Malla-T"_s, u"Segundos entre líneas"_s, &PlotSettings::timeGrid},
        {u"Textgridval"_s, u"Malla-V"_s, u"Unidades entre líneas"_s, &PlotSettings::valueGrid},
        {u"Textrangotime"_s, u"Rango-T"_s, u"Segundos a la vista"_s, &PlotSettings::timeRange},
        {u"Textrangoval"_s, u"Rango_V"_s, u"Unidades a la vista"_s, &PlotSettings::valueRange},
    };
    auto *row = new QHBoxLayout;
    for (const auto &[name, caption, hint, text] : fields) {
        auto *line = namedControl<QLineEdit>(name, caption);
        line->setToolTip(hint);
        line->setAlignment(Qt::AlignRight);
        line->setFixedWidth(widthOfDigits(*this, fieldDigits));
        row->addWidget(new QLabel(caption));
        row->addWidget(line);
        m_fields.append({text, line});
        followField(m_fields.last());
    }
    row->addStretch();
    return row;
}

QLayout *PlotPane::buildStatus() {
    auto *row = new QHBoxLayout;
    auto *lamps = new QVBoxLayout;
    lamps->setSpacing(2);
    for (int index = 0; const QColor colour : {QColor(0xE53935), QColor(0x2EB845)}) {
        QWidget *lamp = m_lamps[index++] = new QWidget;
        lamp->setObjectName(u"Shapecomtrz_%1"_s.arg(index));
        lamp->setFixedSize(QSize(1, 1) * fontMetrics().height() / 2);
        paintSolid(*lamp, colour);
        lamps->addWidget(lamp);
    }
    row->addLayout(lamps);
    Textcomtrz->setReadOnly(true);
    Textcomtrz->setFocusPolicy(Qt::ClickFocus);
    row->addWidget(Textcomtrz, 1);
    return row;
}

/// A run goes on only while a range changes to another that can be drawn.
void PlotPane::followField(const ScaleField &field) {
    const bool isGrid =
        field.text == &PlotSettings::timeGrid || field.text == &PlotSettings::valueGrid;
    const std::optional<double> least =
        field.text == &PlotSettings::timeRange    ? std::optional(Plot::leastTimeRange)
        : field.text == &PlotSettings::valueRange ? std::optional(Plot::leastValueRange)
                                                  : std::nullopt;
    connect(field.line, &QLineEdit::textChanged, this, [=, this](const QString &typed) {
        m_plot.settings.*field.text = typed;
        if (!least || number(typed) < *least)
            m_plot.stop();
    });
    if (isGrid || least)
        connect(field.line, &QLineEdit::editingFinished, this,
                isGrid ? &PlotPane::Dibujamalla : &PlotPane::redraw);
}

// --- Showing the plot

void PlotPane::run(void (Plot::*command)()) {
    (m_plot.*command)();
    Dibujamalla();
}

void PlotPane::Dibujamalla() {
    m_plot.repairScale();
    m_hasNewSamples = false;
    Picturetrz->Dibujamalla();
    refresh();
}

void PlotPane::redraw() {
    Dibujamalla();
    Picturetrz->Dibujacurvas();
}

void PlotPane::refresh() {
    for (ChannelBox *channel : std::as_const(m_channels))
        channel->refresh();
    for (const auto &[text, line] : std::as_const(m_fields))
        if (const QSignalBlocker silent(line); line->text() != m_plot.settings.*text)
            line->setText(m_plot.settings.*text);
    if (Textcomtrz->text() != m_plot.message()) {
        Textcomtrz->setText(m_plot.message());
        Textcomtrz->setCursorPosition(0);
    }
    for (int index = 0; QWidget * lamp : m_lamps) {
        lamp->setAutoFillBackground(m_plot.cycles() % 2 == index++ && m_plot.Adquiriendo());
        lamp->update();
    }
    const QSignalBlocker silent(HScrolltrz);
    HScrolltrz->setValue(m_plot.scale().first);
    if (std::exchange(m_hasNewSamples, false))
        Picturetrz->Dibujacurvas();
    emit refreshed();
}
