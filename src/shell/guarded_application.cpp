#include "shell/guarded_application.h"

#include "platform/aplicacion.h"
#include "platform/prompts.h"

#include <exception>

bool GuardedApplication::notify(QObject *receiver, QEvent *event) {
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception &error) {
        if (!m_prompts)
            throw;
        m_prompts->message({.text = u"Error inesperado: "_s + QString::fromLocal8Bit(error.what()),
                            .icon = Prompts::Icon::Critical,
                            .caption = Aplicacion::Aplicacion});
        return true;
    }
}
