#pragma once

#include "components/component_builder.h"

/// The cells that set a peripheral up.
struct PeripheralSettings {
    /// What a cell holds.
    enum Content : char16_t {
        Value = u'A',
        SystemName = u'S',
        Pin = u'P',
        Variable = u'D',
        Flag = u'B',
        Routine = u'R',
        FlashVector = u'F',
        Constant = u'C',
        OwnText = u'X', ///< needs no other record
        Character = u'V',
        Nothing = u'N' ///< that another program could use
    };
    struct Entry {
        Cell place;
        Content content;
        bool isWord = false; ///< a variable whose neighbour may be its second byte
    };

    QList<Entry> entries;
    QString undeclared = {}; ///< what the user is told when they name something that is not there
};

/// `group`: the row of the scan group that serves it.
PeripheralSettings settingsOf(const Sistema61 &sistema, ComponentPeripheral peripheral, int group);

bool areDeclared(const Sistema61 &sistema, const PeripheralSettings &settings);

/// The component writes something else into this cell, as of another program.
bool isSetOtherwise(const Archivocomponente &component, const Sistema61 &sistema,
                    const PeripheralSettings::Entry &entry);
void Registracelda(ComponentBuilder::Draft &draft, const Sistema61 &sistema,
                   const PeripheralSettings::Entry &entry);

/// As the user knows it: "Display de Visualización".
QString captionOf(ComponentPeripheral peripheral);

/// Asks for each format of the display whether it goes along.
void offerFormats(RecordWriter &writer, const Sistema61 &sistema, Prompts &prompts);

/// Whether a component may write a cell. All others are the program's own: its chip, its libraries,
/// its assembler.
bool isPeripheralCell(Cell place);
