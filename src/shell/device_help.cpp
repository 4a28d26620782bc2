#include "shell/device_help.h"

#include "drawing/looks.h"
#include "drawing/palette.h"
#include "editor/painting/canvas.h"
#include "model/program/componentes62.h"
#include "model/program/device_forms.h"
#include "model/program/programa61.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "platform/whole_file.h"

#include <QMap>
#include <QRegularExpression>
#include <QWidget>

namespace {

constexpr int firstCatalogued = Componentes62::firstGroup * Componentes62::devicesPerGroup;

/// What the catalogue cannot say of a device.
struct Explanation {
    QStringList operands;
    QString text;
};

QMap<int, Explanation> readExplanations() {
    static const QRegularExpression entry(u"^([0-9 ]+):(.*)\\n((?: {4}.*\\n)+)"_s,
                                          QRegularExpression::MultilineOption);
    const QString source =
        QString::fromUtf8(readFile(u":/devices_help.txt"_s).value_or(QByteArray())).remove(u'\r');
    QMap<int, Explanation> explanations;
    for (const QRegularExpressionMatch &match : entry.globalMatch(source))
        for (const QString &device : match.captured(1).split(u' ', Qt::SkipEmptyParts))
            explanations[wholeNumber(device)] = {match.captured(2).split(u';'),
                                                 match.captured(3).simplified()};
    return explanations;
}

/// The catalogue with a device in each of its forms, the one in the palette first, and without its
/// enabler.
QList<Componentes62> formsOf(Componentes62 componentes, int device) {
    constexpr int mostForms = 3;
    if (enablerOf(componentes, device) == Enabler::On)
        switchEnabler(componentes, device);
    const QString present = componentes.stored(Componentes62::Name, device);
    QMap<QString, Componentes62> others;
    const auto note = [&](const Componentes62 &form) {
        const QString name = form.stored(Componentes62::Name, device);
        if (const QString key = right(name, 3) + name; name != present && !others.contains(key))
            others.insert(key, form);
    };
    for (int key = 1; key <= formKeys; ++key) {
        Componentes62 form = componentes;
        for (int step = 0; step < mostForms; ++step) {
            switchForm(form, device, key);
            note(form);
        }
    }
    return QList{componentes} + others.values();
}

QString escaped(QString text) {
    static const QRegularExpression markup(u"([][_*])"_s);
    return text.replace(markup, u"\\\\1"_s);
}

/// Of an operand's type: its place, its kind and its role.
QString operandKind(const QString &type) {
    static const QMap<QChar, QString> kinds{
        {u'B', u"bit"_s},
        {u'F', u"byte, 0 a 255"_s},
        {u'W', u"entero, 0 a 65535"_s},
        {u'K', u"constante, 0 a 255"_s},
        {u'D', u"constante, 0 a 65535"_s},
        {u'M', u"nombre del programa"_s},
        {u'X', u"dispositivo"_s},
        {u'O', u"plantilla o visualizador"_s},
        {u'P', u"enlace del rango"_s},
        {u'A', u"rótulo"_s},
    };
    return type.endsWith(u'T') ? u"reloj, en *Propiedades*"_s : kinds.value(type[1]);
}

/// Some first values of the catalogue only stand for a name that placing takes from the program.
QString firstValue(const QString &value) {
    static const QMap<QString, QString> meanings{{u"[[ TMPB ]]"_s, u"un bit temporal"_s},
                                                 {u"[[ TMPF ]]"_s, u"un registro temporal"_s},
                                                 {u"[BASICO]"_s, u"la secuencia de la hoja"_s}};
    return meanings.value(value, escaped(value));
}

QString operandTable(const Componentes62 &form, int device, const QStringList &meanings) {
    QString rows;
    for (int i = 0; i < Programa61::operandCount; ++i) {
        const QString type = form.stored(Componentes62::OperandType + i, device);
        if (type.isEmpty())
            continue;
        const QString first =
            type.endsWith(u'T') ? QString() : form.stored(Componentes62::OperandValue + i, device);
        rows += u"| %1 | %2 | %3 |\n"_s.arg(meanings.value(i).trimmed(), operandKind(type),
                                            firstValue(first));
    }
    return rows.isEmpty() ? rows : u"| Operando | Es | Al colocarlo |\n|---|---|---|\n"_s + rows;
}

} // namespace

int deviceOfContext(int context) {
    constexpr int secondForm = 200, lastForm = 457;
    static const QMap<int, int> furtherForms{{368, 167}, {369, 167}, {376, 175}};
    if (context < firstCatalogued || context > lastForm)
        return 0;
    return furtherForms.value(
        context, context < firstCatalogued + secondForm ? context : context - secondForm);
}

QString devicePageName(int device) {
    return u"dispositivo_%1.md"_s.arg(device);
}

QString devicePage(const Componentes62 &componentes, int device) {
    static const QMap<int, Explanation> explanations = readExplanations();
    const Explanation explanation = explanations.value(device);
    const QList<Componentes62> forms = formsOf(componentes, device);
    QStringList paragraphs;
    for (qsizetype form = 0; form < forms.size(); ++form) {
        const QString name = escaped(deviceName(forms[form], device));
        if (form == 0)
            paragraphs << u"# "_s + name << explanation.text;
        else
            paragraphs << u"## Otra forma: "_s + name;
        paragraphs << u"![El bloque](dispositivo_%1_%2.png)"_s.arg(device).arg(form)
                   << operandTable(forms[form], device, explanation.operands);
    }
    if (hasForms(device))
        paragraphs << u"Para cambiar de forma, elíjalo en la caja y pulse **%1**."_s.arg(
            hasFormsByOperand(device) ? u"1**, **2**, **3** o **4"_s : u"1"_s);
    if (enablerOf(componentes, device) != Enabler::None)
        paragraphs << u"Admite un *habilitador*: con él solo trabaja mientras ese bit vale 1."_s;
    paragraphs << u"Es el número %1, del grupo %2 de [los dispositivos](dispositivos.md)."_s.arg(
        decimal(device), groupName(componentes, device / Componentes62::devicesPerGroup));
    return paragraphs.join(u"\n\n"_s);
}

QString deviceLinks(const Componentes62 &componentes) {
    QString links;
    for (int device = firstCatalogued; device < Componentes62::devices; ++device) {
        const int group = device / Componentes62::devicesPerGroup;
        const int place = device % Componentes62::devicesPerGroup;
        if (place >= componentes.Cantidad(group))
            continue;
        if (place == 0)
            links += u"\n## %1\n\n"_s.arg(groupName(componentes, group));
        links +=
            u"- [%1](%2)\n"_s.arg(escaped(deviceName(componentes, device)), devicePageName(device));
    }
    return links;
}

QImage deviceFormPicture(const Componentes62 &componentes, int device, int form,
                         const QWidget &window) {
    constexpr int scale = 70, units = 15; // twips to a unit of the glyphs; room for the widest
    const Componentes62 shown = formsOf(componentes, device).value(form);
    const int height = hexadecimalNumber(left(shown.Device(Componentes62::Size, device), 1)) + 3;
    const Zoom zoom = Zoom::of(window);
    QImage picture(zoom.dots(units * scale), zoom.dots(height * scale), QImage::Format_ARGB32);
    picture.setDevicePixelRatio(window.devicePixelRatio());
    picture.fill(Qt::transparent);
    {
        QPainter painter(&picture);
        Canvas(painter, SheetColours(window.palette()), zoom)
            .Dibuja(iconGlyphs(shown, device), {scale, scale}, scale);
    }
    return picture;
}
