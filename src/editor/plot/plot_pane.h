#pragma once

#include <QTimer>
#include <QWidget>

class ChannelBox;
class Plot;
class PlotPicture;
class QLayout;
class QLineEdit;
class QScrollBar;
class QVBoxLayout;
struct PlotSettings;
struct Workbench;

/// What plotter and grapher both show: channels, picture, scales and the buttons of a run.
class PlotPane : public QWidget {
    Q_OBJECT
public:
    PlotPane(Workbench &workbench, Plot &plot);
    ~PlotPane() override;

    /// A control of the grapher's, above the buttons.
    void addOption(QWidget *option);
    void clear(); ///< back to the start, and the grid alone

signals:
    void refreshed();

private:
    struct ScaleField {
        QString PlotSettings::*text;
        QLineEdit *line;
    };

    QLayout *buildChannels();
    QLayout *buildPicture();
    QLayout *buildScales();
    QLayout *buildStatus();
    void followField(const ScaleField &field);
    void run(void (Plot::*command)());
    void Dibujamalla();
    void redraw(); ///< with the curves
    void refresh();

    Workbench &m_workbench;
    Plot &m_plot;
    PlotPicture *Picturetrz;
    QScrollBar *VScroltrz, *HScrolltrz;
    QLineEdit *Textcomtrz;
    QWidget *m_lamps[2]{};
    QVBoxLayout *m_options;
    QList<ChannelBox *> m_channels;
    QList<ScaleField> m_fields;
    QTimer m_refreshDue; ///< frames and samples may come faster than anybody can see
    bool m_hasNewSamples = false;
};
