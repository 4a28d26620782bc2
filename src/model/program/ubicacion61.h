#pragma once

#include <QString>

class Alambrado61;
class Componentes62;
class Programa61;

/// Why the cursor stands where it does. Each value is the colour that it is drawn in.
enum class CursorMark { SearchHit = 0, Normal = 2, AssemblerError = 9, CompileError = 0xC };

/// Where the user is on the task sheet: the cursor, what the last click hit, and the selected rows.
struct Ubicacion61 {
    int Puntero = 0;   ///< program row of the current block, 0: none
    int Posicion = 0;  ///< level at which to place a device, or grid column of the operand clicked
    int Posicionx = 0; ///< grid column of the last click
    QString Tipovariable; ///< operand clicked: its value, then its three-character type code
    int Indicevar = 0;    ///< operand clicked, 0 to 5
    bool Blanco = false;  ///< the last click hit the empty part of the block columns

    int Coordenadax = 0, Coordenaday = 0; ///< place on the sheet that Ubica() looks at, in twips
    int Coordowny = 0, Coordupy = 0;      ///< where the mouse button went down and up

    int Inisel = 0, Finsel = 0; ///< first and last row selected, 0: none

    CursorMark Indicador = CursorMark::Normal;
    QString structureError = {}; ///< that the user was told of last, and that is still there
};

/// What a click on the sheet means.
enum class Hit {
    Nothing,
    Place,   ///< the selected device, at the block of the cursor
    Append,  ///< the selected device, behind the last row of the segment
    Operand, ///< was clicked: choose its value
    Comment  ///< of the cursor's row was clicked
};
enum class PlaceAt { FittingBlock, AnyBlock };

/// Finds what stands at Coordenadax, Coordenaday and moves the cursor there. The program stays as
/// it is. A click on an operand's name leaves no device selected.
Hit Ubica(Ubicacion61 &ubicacion, const Alambrado61 &alambrado, Componentes62 &componentes,
          const Programa61 &programa, PlaceAt placeAt = PlaceAt::FittingBlock);
