#include "target/trace/plot_settings.h"

#include "platform/numbers.h"
#include "platform/settings.h"
#include "target/trace/plot_scale.h"

namespace {

constexpr struct {
    QStringView name, missing;
    QString PlotSettings::*text;
} typedSettings[] = {
    {u"Trz_Baudios", u"19200", &PlotSettings::Baudiosgraficador},
    {u"Grid_Time", u"5", &PlotSettings::timeGrid},
    {u"Grid_Valr", u"40", &PlotSettings::valueGrid},
    {u"Rango_Time", u"100", &PlotSettings::timeRange},
    {u"Rango_Valr", u"512", &PlotSettings::valueRange},
    {u"Scan_Time", u".2", &PlotSettings::scanTime},
};
constexpr QStringView zeroKey = u"Zero_Offeset", variablesKey = u"Caption_Varplt";
constexpr QStringView variableKey = u"Var_Trz_", formatKey = u"Long_Chan_";
constexpr QStringView fieldKey = u"Texto_componente_", widthKey = u"Indica_combo_";
constexpr QStringView expanded = u"--", collapsed = u"v";
constexpr int percent = 100;

QString plotKey(QStringView name) {
    return u"Zelvatronic "_s.append(name);
}

QString plotKey(QStringView name, std::size_t index) {
    return plotKey(name) + decimal(int(index));
}

} // namespace

PlotSettings readPlotSettings(const QSettings &settings) {
    PlotSettings plot;
    for (const auto &[name, missing, text] : typedSettings)
        plot.*text = setting(settings, plotKey(name), missing.toString());
    const double zero = number(setting(settings, plotKey(zeroKey), u"50"_s));
    plot.zero = std::clamp(rounded(zero * PlotScale::height / percent), 0, PlotScale::height);
    for (std::size_t i = 0; i < plot.channels.size(); ++i) {
        const int format = wholeNumber(setting(settings, plotKey(formatKey, i)));
        plot.channels[i] = {setting(settings, plotKey(variableKey, i)),
                            format > 0 && format < std::ssize(channelFormats()) ? format : 0};
    }
    for (std::size_t i = 0; i < plot.fields.size(); ++i)
        plot.fields[i] = {setting(settings, plotKey(fieldKey, i)),
                          wholeNumber(setting(settings, plotKey(widthKey, i))) == 1};
    plot.showsVariables = setting(settings, plotKey(variablesKey)) == expanded;
    return plot;
}

void storePlotSettings(QSettings &settings, const PlotSettings &plot) {
    for (const auto &typed : typedSettings)
        storeSetting(settings, plotKey(typed.name), plot.*typed.text);
    storeSetting(settings, plotKey(zeroKey), decimal(plot.zero * percent / PlotScale::height));
    for (std::size_t i = 0; i < plot.channels.size(); ++i) {
        storeSetting(settings, plotKey(variableKey, i), plot.channels[i].variable);
        storeSetting(settings, plotKey(formatKey, i), decimal(plot.channels[i].format));
    }
    for (std::size_t i = 0; i < plot.fields.size(); ++i) {
        storeSetting(settings, plotKey(fieldKey, i), plot.fields[i].text);
        storeSetting(settings, plotKey(widthKey, i), decimal(int(plot.fields[i].isWord)));
    }
    storeSetting(settings, plotKey(variablesKey),
                 (plot.showsVariables ? expanded : collapsed).toString());
}
