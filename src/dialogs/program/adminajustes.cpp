#include "dialogs/program/adminajustes.h"

#include "dialogs/program/ajustesdialogo.h"
#include "model/configuration/adjustments.h"
#include "workbench/workbench.h"

Adminajustes::Adminajustes(Dialogo61 &dialogo)
    : QObject(&dialogo), m_dialogo(dialogo), m_review(dialogo.workbench().busy) {
    connect(&dialogo, &Dialogo61::closed, this, [this] {
        if (m_dialogo.Tipodialogo() != Ajustesdialogo::dialogCode) // they only go with the program
            reviewSoon();
    });
    connect(&dialogo.workbench().servicios, &Servicios61::programReplaced, this, [this] {
        Sistema61 &sistema = m_dialogo.workbench().open.sistema;
        if (Controlajustes::areForced(sistema))
            Controlajustes::setShown(sistema, true);
        reviewSoon();
    });
}

void Adminajustes::reviewSoon() {
    m_review.Lanzaeventos(std::chrono::milliseconds(1), [this] { review(); });
}

void Adminajustes::review() {
    Workbench &workbench = m_dialogo.workbench();
    Sistema61 &sistema = workbench.open.sistema;
    if (m_dialogo.isOpen() || workbench.servicios.assemblyMode
        || !Controlajustes::areShown(sistema))
        return;
    if (Controlajustes::listed(sistema).isEmpty()) {
        Controlajustes::setShown(sistema, false);
        workbench.prompts.message({.text = u"No hay Ajustes Seleccionados"_s});
    } else {
        m_dialogo.Abredialogo(Ajustesdialogo::dialogCode);
    }
}
