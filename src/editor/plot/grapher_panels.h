#pragma once

#include <QWidget>

class QLineEdit;
class QPushButton;
class QTableWidget;
class QVBoxLayout;
class SerialGrapher;
struct Workbench;

/// The named values that the chip sends to the grapher. It folds away.
class VariablePanel : public QWidget {
    Q_OBJECT
public:
    VariablePanel(Workbench &workbench, SerialGrapher &grapher);

    void refresh();

private:
    enum Column { Title, Type, Value, ColumnCount };

    void edit(int row, int column);

    Workbench &m_workbench;
    SerialGrapher &m_grapher;
    QPushButton *Commandvarplt;
    QTableWidget *MSFlexGridvarplt;
};

/// The numbers and keys that the grapher sends to the chip.
class CommandPanel : public QWidget {
    Q_OBJECT
public:
    explicit CommandPanel(SerialGrapher &grapher);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void addHeading(int index, const QString &caption);
    void addField(int index, const QString &spoken);

    SerialGrapher &m_grapher;
    QVBoxLayout *m_column;
    QLineEdit *m_keys;
};
