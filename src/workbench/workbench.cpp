#include "workbench/workbench.h"

#include "components/component_work.h"
#include "model/configuration/grid_page.h"
#include "model/program/alambrado61.h"
#include "model/program/clipboard.h"
#include "model/program/selection.h"
#include "platform/deferred_event.h"
#include "target/programmer/grabacion61.h"
#include "target/trace/sheet_trace.h"
#include "target/trace/sheet_tracer.h"
#include "tree/explorer_state.h"
#include "workbench/navigation.h"

Workbench::Workbench(const QString &programFolder, QSettings &userSettings, Prompts &userPrompts)
    : folders(programFolder),
      settings(userSettings),
      prompts(userPrompts),
      libraries(folders, userPrompts),
      component(std::make_unique<ComponentWork>()),
      events(std::make_unique<DeferredEvent>(busy)),
      explorer(std::make_unique<ExplorerState>()),
      programmer(std::make_unique<Grabacion61>(LinkContext{
          port, ports, open.sistema, prepared, board, servicios, busy, userSettings, userPrompts})),
      page(std::make_unique<GridPage>()),
      clipboard(std::make_unique<Clipboard>(folders, userPrompts)),
      selector(std::make_unique<RowSelector>(open.programa, cursor, componentes)),
      alambrado(std::make_unique<Alambrado61>()),
      sheetTrace(std::make_unique<SheetTrace>()),
      tracer(std::make_unique<SheetTracer>(*programmer, *sheetTrace)) {
    // Before any window hears of it, so that all find the new tree.
    QObject::connect(&servicios, &Servicios61::treeChanged,
                     [this](const QString &key) { Arbolpresente(*this, key); });
    QObject::connect(&servicios, &Servicios61::programReplaced, [this] { *component = {}; });
}

Workbench::~Workbench() = default;
