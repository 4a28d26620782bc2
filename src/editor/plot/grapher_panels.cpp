#include "editor/plot/grapher_panels.h"

#include "editor/plot/plot_controls.h"
#include "platform/text.h"
#include "target/trace/serial_grapher.h"
#include "widgets/labels.h"
#include "workbench/watch_commands.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTableWidget>

// --- Variables

VariablePanel::VariablePanel(Workbench &workbench, SerialGrapher &grapher)
    : m_workbench(workbench),
      m_grapher(grapher),
      Commandvarplt(
          plotButton(u"Commandvarplt"_s, {},
                     [this] { m_grapher.showVariables(!m_grapher.settings.showsVariables); })),
      MSFlexGridvarplt(
          namedControl<QTableWidget>(u"MSFlexGridvarplt"_s, u"Variables recibidas"_s)) {
    constexpr int gridDigits = 26, valueDigits = 6;
    setObjectName(u"Framevarplt"_s);
    Commandvarplt->setAccessibleName(u"Mostrar u ocultar las variables"_s);
    Commandvarplt->setToolTip(Commandvarplt->accessibleName());
    Commandvarplt->setFixedWidth(widthOfDigits(*this, 2));

    QTableWidget &grid = *MSFlexGridvarplt;
    grid.setRowCount(GrapherVariable::most);
    grid.setColumnCount(ColumnCount);
    for (int row = 0; row < grid.rowCount(); ++row) {
        for (int column = 0; column < ColumnCount; ++column)
            grid.setItem(row, column, new QTableWidgetItem);
        grid.item(row, Value)->setTextAlignment(Qt::AlignRight | Qt::AlignVCenter);
    }
    grid.setHorizontalHeaderLabels({u"Titulo"_s, u"L"_s, u"Valor"_s});
    grid.horizontalHeader()->setSectionResizeMode(Title, QHeaderView::Stretch);
    grid.setColumnWidth(Type, widthOfDigits(grid, 1));
    grid.setColumnWidth(Value, widthOfDigits(grid, valueDigits));
    grid.verticalHeader()->hide();
    grid.verticalHeader()->setDefaultSectionSize(fontMetrics().height());
    grid.setEditTriggers(QAbstractItemView::NoEditTriggers);
    grid.setSelectionMode(QAbstractItemView::SingleSelection);
    grid.setTabKeyNavigation(false);
    grid.setFixedWidth(widthOfDigits(grid, gridDigits));
    grid.setToolTip(
        u"Doble click cambia el título, o el tipo: B byte, E entero; b y e con signo"_s);
    connect(&grid, &QTableWidget::cellDoubleClicked, this, &VariablePanel::edit);

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(textLabel(u"Labelvarplt"_s, u"Trazado"_s, 1, true), 0, 0);
    layout->addWidget(Commandvarplt, 0, 1);
    layout->addWidget(&grid, 1, 0, 1, 2);
    layout->setRowStretch(1, 1);
    refresh();
}

void VariablePanel::refresh() {
    const bool expanded = m_grapher.settings.showsVariables;
    Commandvarplt->setText(expanded ? u"--"_s : u"v"_s);
    MSFlexGridvarplt->setVisible(expanded);
    for (int row = 0; const auto &[title, type] : m_grapher.variables()) {
        MSFlexGridvarplt->item(row, Title)->setText(title);
        MSFlexGridvarplt->item(row, Type)->setText(type.isNull() ? QString() : type);
        MSFlexGridvarplt->item(row, Value)->setText(m_grapher.valueOfVariable(row));
        ++row;
    }
}

void VariablePanel::edit(int row, int column) {
    if (column == Title)
        retitleVariable(m_workbench, m_grapher, row);
    else if (column == Type)
        stepVariableType(m_workbench, m_grapher, row);
}

// --- Commands

CommandPanel::CommandPanel(SerialGrapher &grapher)
    : m_grapher(grapher),
      m_column(new QVBoxLayout(this)),
      m_keys(namedControl<QLineEdit>(u"Textcomponente_5"_s, u"Teclado"_s)) {
    constexpr int group = PlotSettings::groupFields;
    setObjectName(u"Framecomands"_s);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    m_column->setContentsMargins({});
    const std::span<const CommandField> fields = grapher.settings.fields;

    addHeading(0, u"Grupo"_s);
    for (int index = 0; index < group; ++index)
        addField(index, u"Valor %1 del grupo"_s.arg(index + 1));
    m_column->addWidget(plotButton(u"Commandcompon_0"_s, u"Enviar Grupo"_s, [=, this] {
        m_grapher.Enviacomponentes(commandFrame(CommandMark::Group, fields.first(group)));
    }));

    addHeading(1, u"Individual"_s);
    addField(group, u"Valor individual"_s);
    m_column->addWidget(plotButton(u"Commandcompon_1"_s, u"Enviar único"_s, [=, this] {
        m_grapher.Enviacomponentes(commandFrame(CommandMark::Single, fields.subspan(group)));
    }));

    addHeading(2, u"Teclado"_s);
    m_keys->installEventFilter(this);
    m_column->addWidget(m_keys);
    m_column->addStretch();
}

void CommandPanel::addHeading(int index, const QString &caption) {
    if (index > 0)
        m_column->addSpacing(fontMetrics().height());
    m_column->addWidget(textLabel(u"Labecompon_%1"_s.arg(index), caption, 1, true));
}

void CommandPanel::addField(int index, const QString &spoken) {
    constexpr int fieldDigits = 7;
    CommandField &field = m_grapher.settings.fields[std::size_t(index)];
    auto *text = namedControl<QLineEdit>(u"Textcomponente_%1"_s.arg(index), spoken);
    text->setText(field.text);
    text->setFixedWidth(widthOfDigits(*this, fieldDigits));
    text->installEventFilter(this);
    connect(text, &QLineEdit::textChanged, this,
            [&field](const QString &typed) { field.text = typed; });

    auto *width = namedControl<QComboBox>(u"Combocomponent_%1"_s.arg(index), spoken + u": ancho"_s);
    width->addItems({u"8 Bits"_s, u"16 Bits"_s});
    width->setCurrentIndex(field.isWord);
    connect(width, &QComboBox::currentIndexChanged, this,
            [&field](int item) { field.isWord = item != 0; });

    auto *row = new QHBoxLayout;
    row->addWidget(text);
    row->addWidget(width);
    m_column->addLayout(row);
}

bool CommandPanel::eventFilter(QObject *watched, QEvent *event) {
    if (event->type() == QEvent::FocusIn) // behind the click, which would undo it
        QTimer::singleShot(0, static_cast<QLineEdit *>(watched), &QLineEdit::selectAll);
    if (watched == m_keys && event->type() == QEvent::KeyPress)
        if (const QString typed = static_cast<QKeyEvent *>(event)->text(); !typed.isEmpty()) {
            m_keys->clear();
            m_grapher.Enviacomponentes(keyFrame(typed.front()));
        }
    return false;
}
