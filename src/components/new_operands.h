#pragma once

#include "components/pasting.h"

/// Declares a name for a record, unless the program has it for a thing of that kind, and answers
/// how blocks name it. A routine or a state that has a block in the component gets its cell later,
/// with that block.
BoundRecord Registraoperando(Pasting &paste, const Registroconfiguracion &record,
                             const QString &name);
