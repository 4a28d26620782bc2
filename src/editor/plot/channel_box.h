#pragma once

#include <QWidget>

class Plot;
class QComboBox;
class QLineEdit;

/// One channel of a plot: its colour, its value, its variable and its format.
class ChannelBox : public QWidget {
    Q_OBJECT
public:
    ChannelBox(Plot &plot, int channel);

    void refresh();

private:
    void showChoices();

    Plot &m_plot;
    int m_channel;
    QWidget *Shapetrz;
    QLineEdit *Textvaltrz;
    QComboBox *Combotrz, *Combolongtrz;
    QStringList m_names;
};
