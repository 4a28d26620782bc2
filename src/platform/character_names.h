#pragma once

#include <QString>

/// How an ASCII code is shown: a control character by its name in three places ("EOT", "CR "), a
/// printable one as itself, and any other code as nothing.
QString Chrc(int code);
