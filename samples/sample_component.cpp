#include "sample_component.h"

#include "components/component_builder.h"
#include "components/module_library.h"
#include "model/configuration/symbol_areas.h"
#include "project/documentation.h"
#include "workbench/workbench.h"

QString sampleComponent(Workbench &workbench, const OpenNames &open, bool atCursor) {
    Archivocomponente component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    component.Ayudaobjetos = usageGuide(workbench.open.documentacion);
    ComponentBuilder(component, workbench.open, workbench.prompts)
        .Agregatarea(segment::normalTasks, atCursor);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (open.contains(record.value)) {
            record.type = Registroconfiguracion::Type::External;
            record.comment = open[record.value];
        }
    return component.text();
}

QString sampleLibrary(Workbench &workbench) {
    QString library;
    const QList<Symbol> modules = symbolsOf(workbench.open.sistema, SymbolArea::Modules);
    for (int module = 0; module < modules.size(); ++module)
        library = withModule(library, modules[module].name,
                             moduleComponent(workbench.open, moduleName(module), workbench.clock(),
                                             workbench.prompts)
                                 .text());
    return library;
}
