#pragma once

#include "components/archivocomponente.h"

/// The component that the user is putting together.
struct ComponentWork {
    /// The document that its help is in the editor.
    static inline const QString helpDocument = u"Ayuda para el Objeto"_s;

    bool isEdited = false;
    QString Rutaobjeto; ///< its file
    Archivocomponente file;
    Archivocomponente opened = {}; ///< as it was when the editing began

    // What the next dialog is about.
    Cell chosen;        ///< of the configuration
    int Objecttask = 0; ///< a segment
    int Objconfig = 0;  ///< a record
};
