#pragma once

#include "platform/table.h"

#include <QString>

class Libraries;
class Sistema61;

/// The catalogue of the devices that programs are built from, and the one the user has selected.
///
/// Devices 32 to 255 stand in groups of 16. The numbers 0 to 31 mean the places of the favorites
/// list wherever a device number is asked for.
class Componentes62 {
public:
    /// Fields of a device. Each of the three operand fields is the first of six. All but the last
    /// become the columns of the same number when a block is placed.
    enum Field {
        PropertyClass, ///< five characters, then the name of the device's group
        Instruction,
        Size, ///< two hexadecimal digits: height and width
        Glyphs,
        OperandType,
        OperandPlacement = 10,
        OperandValue = 16,
        Name = 22 ///< one that begins with "_" ends with a blank and the number of its form
    };
    static constexpr int fields = 23;
    static constexpr int devices = 256;
    static constexpr int devicesPerGroup = 16;
    static constexpr int groups = devices / devicesPerGroup;
    static constexpr int firstGroup = 2; ///< of the library; group 0 is the favorites list
    static constexpr int classLength = 5;
    static constexpr int favorites = 32; ///< places of the list that can be reached

    /// Values of `Dispositivo` that are no device.
    enum Tool { NoDevice = 300, RowSelection = 400, Eraser = 500, Nothing = 600 };

    /// A field as the block will have it: places of the favorites list read the device they name,
    /// and a device with its enabler on has a first operand more than its library entry.
    QString Device(int field, int device) const;
    /// A field of the library entry itself.
    QString stored(int field, int device) const { return m_devices(field, device); }
    /// Writes the library entry itself, until the catalogue is loaded again.
    void Device(int field, int device, const QString &text) { m_devices.set(field, device, text); }

    /// Number of devices in a group. A group without any does not exist.
    int Cantidad(int group) const;

    /// Three digits and a comma for each device, closed by "999".
    const QString &Favoritos() const { return m_favorites; }
    void Favoritos(const QString &text) { m_favorites = text; }
    /// The catalogue number of a device that may be a place of the favorites list.
    int catalogueNumber(int device) const;

    /// Replaces all devices by those of the library's section. Entries that are cut short or beyond
    /// the last number are left out.
    void Cargarreglo(QStringView section);

    int Dispositivo = Nothing; ///< what the next click on the sheet places, or a Tool
    int Grupo = 0;             ///< that is open in the palette
    int Primergrupo = 0;       ///< of the palette: those before it are scrolled away

private:
    TextTable m_devices{fields, devices};
    QString m_favorites;
};

/// Loads the catalogue and the favorites list.
void Cargarreglo(Componentes62 &componentes, Libraries &libraries, Sistema61 &sistema);
/// Takes the favorites list from the configuration, or the chip library's when it holds none.
void Cargafavoritos(Componentes62 &componentes, Libraries &libraries, Sistema61 &sistema);

/// Puts a catalogue device in front of the favorites list.
void addFavorite(Componentes62 &componentes, Sistema61 &sistema, int device);
/// Takes a place out of the favorites list, but never one of the last 16.
void removeFavorite(Componentes62 &componentes, Sistema61 &sistema, int place);
