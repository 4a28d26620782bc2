#pragma once

#include "platform/aplicacion.h"
#include "platform/prompts.h"

/// Before something with changes is left: Yes, No or Cancel. `what` is "el Programa".
inline Prompts::Answer askWhetherToSave(Prompts &prompts, const QString &what) {
    return prompts.message({.text = u"Desea Guardar %1 ?"_s.arg(what),
                            .buttons = Prompts::Buttons::YesNoCancel,
                            .icon = Prompts::Icon::Question,
                            .caption = Aplicacion::Aplicacion});
}

/// Who turns to another entry of a dialog may have typed something for the one before.
inline bool wantsToKeepTyped(Prompts &prompts, const QString &name) {
    return prompts.message({.text = u"Desea Guardar lo que Escribió para %1?"_s.arg(name),
                            .buttons = Prompts::Buttons::YesNo,
                            .icon = Prompts::Icon::Question})
           == Prompts::Answer::Yes;
}
