#pragma once

#include "build/resources/build_context.h"

/// Builds the alias table from the configuration.
void Armanombres(BuildContext &context);
