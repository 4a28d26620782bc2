#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/codegen/routine_index.h"
#include "build/resources/build_context.h"
#include "build/templates/template_server.h"

/// Turns blocks into code with the routines of the library.
class RowExpander {
public:
    RowExpander(BuildContext &context, GeneratorState &state, const RoutineIndex &routines,
                TemplateServer &server)
        : m_context(context), m_state(state), m_routines(routines), m_template(server) {}

    /// The block with its code, which may be none, or with a message.
    Block Expandeinstruccion(int row, int segment);

private:
    /// By the keys of the block, which are filled in with what its routine may ask for.
    std::optional<RoutineIndex::Routine> findRoutine(Block &block);

    BuildContext &m_context;
    GeneratorState &m_state;
    const RoutineIndex &m_routines;
    TemplateServer &m_template;
};
