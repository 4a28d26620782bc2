#include "editor/sheet/frmtarea.h"

#include "dialogs/operands/menu_chooser.h"
#include "editor/sheet/picturetsk.h"
#include "model/program/instruction_codes.h"
#include "model/program/rows.h"
#include "workbench/workbench.h"

#include <QVBoxLayout>

frmTarea::frmTarea(Workbench &workbench, int segment)
    : m_workbench(workbench),
      m_chooser(std::make_unique<MenuChooser>(workbench)),
      m_picture(new Picturetsk(workbench, segment, *m_chooser)) {
    setObjectName(u"frmTarea"_s);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_picture);
    setFocusProxy(m_picture);
}

frmTarea::~frmTarea() = default;

int frmTarea::segment() const {
    return m_picture->segment();
}

int frmTarea::helpContext() const {
    const Programa61 &programa = m_workbench.open.programa;
    const int row = m_workbench.cursor.Puntero;
    const int device = isInSegment(programa, row, segment())
                           ? Buscadevice(programa.Main(Programa61::Instruction, row),
                                         programa.Main(Programa61::Position, row))
                           : 0;
    return device == 0 ? helpPage : device;
}
