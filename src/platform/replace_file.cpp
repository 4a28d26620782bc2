#include "platform/replace_file.h"

#include "platform/paths.h"

#include <QFile>

bool mayReplaceFile(Prompts &prompts, const QString &path, const QString &caption) {
    if (!QFile::exists(path))
        return true;
    return prompts.message({.text = u"%1 ya existe.\n¿Desea reemplazarlo?"_s.arg(fileNameOf(path)),
                            .buttons = Prompts::Buttons::YesNo,
                            .icon = Prompts::Icon::Exclamation,
                            .caption = caption,
                            .cautious = true})
           == Prompts::Answer::Yes;
}
