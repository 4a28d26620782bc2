#pragma once

#include <QStringView>

/// What has to be done again since the program was changed.
struct Marks {
    bool Modificado = false;  ///< to be saved
    bool Compilable = false;  ///< to be compiled to assembly
    bool Ensamblable = false; ///< to be assembled to an image
    bool codeIsNew = false;   ///< its security code is in no file yet
    bool operator==(const Marks &) const = default;
};

/// Sets marks by a code of three characters: "M", "E" and "C" in their places set the marks for
/// saving, assembling and compiling, any other character leaves its mark as it is.
void Actualizable(Marks &marks, QStringView code);
