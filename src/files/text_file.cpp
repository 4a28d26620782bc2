#include "files/text_file.h"

#include "platform/aplicacion.h"
#include "platform/codepage.h"
#include "platform/prompts.h"
#include "platform/whole_file.h"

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
