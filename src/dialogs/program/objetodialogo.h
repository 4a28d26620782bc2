#pragma once

#include "dialogs/framework/dialog.h"

class ComponentBuilder;
class DialogPage;

/// Shows what is about to be added to the component that is being edited, and adds it. The code
/// says what kind of thing that is.
class Objetodialogo : public Dialog {
public:
    using Dialog::Dialog;

    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeName(DialogPage &page);
    QString Editaobjetos(ComponentBuilder &builder) const;

    int m_count = 1; ///< of variables
    bool m_atCursor = false;
};

/// The tasks that run at the start, as menu and dialog call them.
struct InitialTask {
    int segment;
    QString caption;
};
QList<InitialTask> initialTasks();
