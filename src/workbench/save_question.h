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
