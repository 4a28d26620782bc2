#pragma once

#include "dialogs/operands/operand_place.h"
#include "platform/prompts.h"

#include <functional>

struct Workbench;

/// The lists of names that an operand menu is made of.
enum class Clavemenu {
    VAR, ///< variables of the direct RAM
    VEC, ///< vectors
    FLS, ///< flash vectors or external addresses, as the operand needs
    TAB, ///< tables
    RTO, ///< bytes of the operating system
    PRT, ///< those of them that can hold flags
    REG, ///< registers
    IFZ, ///< peripherals
    DEF, ///< definitions
    VIS, ///< places on the display
    FMT, ///< formats
    VAL, ///< predefined constants
    CTE, ///< the user's constants
    DEV, ///< the user's devices
    RUT, ///< routines and modules
    SYS, ///< routines of the operating system
    FUN, ///< modules that take arguments
    ASM, ///< the user's devices, beside those modules
    NIV, ///< inputs
    ASC, ///< their rises
    DSC, ///< their falls
    SAL, ///< outputs
    FLG, ///< flags of the processor
    BOL, ///< the user's flags
    BTI, ///< clocks and pulses
    RTB, ///< bits of the operating system
    FEM, ///< flags of the states
    MAQ, ///< sequences
    EST, ///< states: a submenu for each sequence
    IMB, ///< bits that every program has
    IMV  ///< bytes that every program has
};

struct PickedName {
    Clavemenu key;
    int index;    ///< in its catalogue
    QString text; ///< as an operand has it
};

struct NameMenu {
    QList<Clavemenu> submenus = {};       ///< those without names are left out
    std::optional<Clavemenu> direct = {}; ///< its names stand in the menu itself, below them
};

/// What picking a name does. Nothing: the name is shown, but cannot be picked.
using ActionForName = std::function<std::function<void()>(const PickedName &)>;

QList<Prompts::Item> nameItems(Workbench &workbench, const OperandPlace &place,
                               const NameMenu &menu, const ActionForName &actionFor);

/// An item that is greyed when it has nothing to do.
Prompts::Item commandItem(const QString &text, std::function<void()> action);
/// Adds items below a separator.
void appendSection(QList<Prompts::Item> &menu, const QList<Prompts::Item> &section);
bool hasChoice(const QList<Prompts::Item> &menu);
