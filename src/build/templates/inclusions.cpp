#include "build/templates/inclusions.h"

#include "build/templates/expression_operands.h"
#include "build/templates/template_text.h"
#include "files/text_file.h"
#include "model/program/editable_devices.h"
#include "platform/aplicacion.h"
#include "platform/paths.h"

#include <algorithm>

namespace {

QString afterEqualsSign(const QString &line) {
    return line.sliced(line.indexOf(u'=') + 1);
}

/// ";INCLUDE CODE_FILE=name / comment". The name may be worked out: "<$0155> @ ".ASM"".
QString file(BuildContext &context, const StoredProcedures &, const QString &line) {
    QString name = trim(afterEqualsSign(line.left(line.indexOf(u'/'))));
    if (name.contains(u'>'))
        name = Evaluacion(context, name).text();
    // Templates and the user's routines come from anywhere; they read the program folder only.
    const QString path = pathInside(context.folders.program(), name);
    if (const std::optional<QString> text = Recuperacadena(path))
        return withLineEnds(*text) + lineEnd;
    // Told once a build: the line may stand in a loop.
    const QString complaint = u"ERROR AL ABRIR LA LIBRERIA"_s;
    if (context.prepared.Errorconfigura.isEmpty()) {
        if (!path.isEmpty())
            showReadError(path, context.prompts);
        context.prompts.message({.text = complaint,
                                 .icon = Prompts::Icon::Critical,
                                 .caption = Aplicacion::Aplicacion});
    }
    context.prepared.fail(complaint + u' ' + name);
    return {};
}

QString userRoutines(BuildContext &context, const StoredProcedures &, const QString &) {
    return context.programa.Rutinas + lineEnd;
}

/// ";INCLUDE CODE_EDITABLE=<$CCRR>": the device that this cell names.
QString editableDevice(BuildContext &context, const StoredProcedures &, const QString &line) {
    constexpr qsizetype cell = 26;
    const std::optional<QString> lines =
        deviceLines(context.programa, context.sistema[cellAt(line, cell)]);
    return lines ? *lines + lineEnd : QString();
}

/// ";INCLUDE CODE_STORED=name"
QString storedProcedure(BuildContext &context, const StoredProcedures &procedures,
                        const QString &line) {
    const QString name = afterEqualsSign(line);
    const std::optional<QString> text = procedures.find(name);
    if (!text)
        context.prepared.fail(u"NO EXISTE EL PROCEDIMIENTO "_s + name);
    return text.value_or(QString());
}

/// ";INCLUDE VECTOR=<$0470>:LABEL": the label, when the chip has this vector.
QString vector(BuildContext &context, const StoredProcedures &, const QString &line) {
    constexpr qsizetype operand = 17, operandLength = 7, label = 25;
    const QString use = Valoroperando(context, mid(line, operand, operandLength)).text();
    const QString target = use == u"__NOT_USED__" ? u"NOTINT_"_s : mid(line, label);
    return u"\t\tDC.W\t"_s + target + lineEnd;
}

constexpr struct {
    QStringView beginning;
    QString (*text)(BuildContext &, const StoredProcedures &, const QString &line);
    Inclusion::Kind kind = Inclusion::Kind::Template;
} inclusions[] = {
    {u";INCLUDE CODE_FILE=", file},
    {u";INCLUDE CODE_ASSEMBLER", userRoutines, Inclusion::Kind::Routines},
    {u";INCLUDE CODE_EDITABLE", editableDevice, Inclusion::Kind::Device},
    {u";INCLUDE CODE_STORED=", storedProcedure},
    {u";INCLUDE VECTOR=", vector},
};

} // namespace

std::optional<QString> deviceLines(const Programa61 &programa, const QString &name) {
    const QString device = findDevice(programa.Devices, name);
    if (device.isEmpty())
        return std::nullopt;
    const qsizetype titleEnd = device.indexOf(lineEnd);
    return titleEnd < 0 ? QString() : device.sliced(titleEnd + lineEnd.size());
}

StoredProcedures::StoredProcedures(const QString &text) : m_text(text) {
    constexpr QStringView opening = u"=[";
    for (qsizetype found = m_text.indexOf(opening); found >= 0;
         found = m_text.indexOf(opening, found + opening.size())) {
        const qsizetype name = found + opening.size(), end = m_text.indexOf(u']', name);
        if (end < 0)
            break;
        const QString title = m_text.sliced(name, end - name);
        if (!m_titles.contains(title))
            m_titles.insert(title, end);
    }
}

std::optional<QString> StoredProcedures::find(const QString &name) const {
    static const QString closing = u'\'' + QString(42, u'*');
    const auto title = m_titles.constFind(name);
    if (title == m_titles.cend())
        return std::nullopt;
    const qsizetype titleEnd = m_text.indexOf(lineEnd, *title);
    if (titleEnd < 0)
        return std::nullopt;
    const qsizetype start = titleEnd + lineEnd.size(), end = m_text.indexOf(closing, start);
    return end < 0 ? std::nullopt : std::optional(m_text.sliced(start, end - start));
}

std::optional<Inclusion> includedText(BuildContext &context, const StoredProcedures &procedures,
                                      const QString &line) {
    const auto inclusion =
        std::find_if(std::begin(inclusions), std::end(inclusions),
                     [&](const auto &i) { return line.startsWith(i.beginning); });
    if (inclusion == std::end(inclusions))
        return std::nullopt;
    return Inclusion{inclusion->text(context, procedures, line), inclusion->kind};
}
