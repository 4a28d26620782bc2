#include "workbench/workbench.h"

#include "model/configuration/grid_page.h"
#include "model/program/clipboard.h"
#include "model/program/selection.h"
#include "platform/deferred_event.h"

Workbench::Workbench(const QString &programFolder, QSettings &userSettings, Prompts &userPrompts)
    : folders(programFolder),
      settings(userSettings),
      prompts(userPrompts),
      libraries(folders, userPrompts),
      events(std::make_unique<DeferredEvent>(busy)),
      page(std::make_unique<GridPage>()),
      clipboard(std::make_unique<Clipboard>(folders, userPrompts)),
      selector(std::make_unique<RowSelector>(open.programa, cursor, componentes)) {}

Workbench::~Workbench() = default;
