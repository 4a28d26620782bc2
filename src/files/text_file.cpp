#include "files/text_file.h"

#include "platform/aplicacion.h"
#include "platform/codepage.h"
#include "platform/prompts.h"
#include "platform/whole_file.h"

#include <algorithm>

void showWriteError(Prompts &prompts) {
    prompts.message({.text = u"Error al Intentar Guardar el Archivo"_s,
                     .icon = Prompts::Icon::Critical,
                     .caption = Aplicacion::Aplicacion});
}

void showReadError(const QString &path, Prompts &prompts) {
    prompts.message({.text = u"Error al Recuperar el Archivo "_s + path,
                     .icon = Prompts::Icon::Critical,
                     .caption = Aplicacion::Aplicacion});
}

bool Guardacadena(const QString &path, QStringView text, Prompts &prompts) {
    if (text.endsWith(u"\r\n\r\n"))
        text.chop(lineEnd.size());
    if (writeFile(path, toCodePage(text) + toCodePage(lineEnd)))
        return true;
    showWriteError(prompts);
    return false;
}

bool saveTypedText(const QString &path, QStringView text, Prompts &prompts) {
    const auto *foreign = std::ranges::find_if_not(text, inCodePage);
    if (foreign == text.end())
        return Guardacadena(path, text, prompts);
    const qsizetype line = std::count(text.begin(), foreign, u'\n') + 1;
    const QStringView character(foreign,
                                foreign->isHighSurrogate() && foreign + 1 != text.end() ? 2 : 1);
    prompts.message(
        {.text = u"El archivo no se guardó: no puede contener el carácter \"%1\" de la línea %2"_s
                     .arg(character)
                     .arg(line),
         .icon = Prompts::Icon::Exclamation,
         .caption = Aplicacion::Aplicacion});
    return false;
}

std::optional<QString> Recuperacadena(const QString &path, Prompts &prompts) {
    std::optional<QString> text = Recuperacadena(path);
    if (!text)
        showReadError(path, prompts);
    return text;
}

std::optional<QString> Recuperacadena(const QString &path) {
    const std::optional<QByteArray> bytes = readFile(path);
    return bytes ? std::optional(fromCodePage(*bytes)) : std::nullopt;
}

QString withLineEnds(QString text) {
    return text.replace(lineEnd, u"\n"_s).replace(u'\n', lineEnd);
}
