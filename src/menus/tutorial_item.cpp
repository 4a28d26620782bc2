#include "menus/tutorial_item.h"

#include "project/servicios61.h"

Prompts::Item tutorialItem(Servicios61 &servicios, const QString &context) {
    return {u"Ver Tutoriales ..."_s, [&servicios, context] {
                if (!context.isEmpty())
                    servicios.tutorialContext = context;
                emit servicios.showTool(Tool::Tutorial);
            }};
}
