#pragma once

#include "widgets/child_window.h"

#include <memory>

class OperandChooser;
class Picturetsk;
struct Workbench;

/// The window of one segment's task sheet.
class frmTarea : public ChildWindow {
    Q_OBJECT
public:
    static constexpr int helpPage = 1100;

    frmTarea(Workbench &workbench, int segment);
    ~frmTarea() override;

    Picturetsk &picture() const { return *m_picture; }
    int segment() const;
    int helpContext() const override; ///< the device of the cursor

private:
    Workbench &m_workbench;
    const std::unique_ptr<OperandChooser> m_chooser;
    Picturetsk *m_picture;
};
