#pragma once

#include "build/resources/build_context.h"

/// Builds the alias table from the configuration.
void Armanombres(BuildContext &context);

/// The same for any configuration, which stays as it is.
AliasTable namesIn(const BuildContext &context, Sistema61 sistema);
