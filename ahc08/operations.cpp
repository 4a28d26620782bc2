#include "ahc08/operations.h"

#include "ahc08/text.h"

#include <unordered_map>

namespace ahc08 {

namespace {

constexpr Operation operations[] = {
    {"ADC", Shape::Load, 0x9},
    {"ADD", Shape::Load, 0xB},
    {"AND", Shape::Load, 0x4},
    {"BIT", Shape::Load, 0x5},
    {"CMP", Shape::Load, 0x1},
    {"CPX", Shape::Load, 0x3},
    {"EOR", Shape::Load, 0x8},
    {"LDA", Shape::Load, 0x6},
    {"LDX", Shape::Load, 0xE},
    {"ORA", Shape::Load, 0xA},
    {"SBC", Shape::Load, 0x2},
    {"SUB", Shape::Load, 0x0},
    {"STA", Shape::Store, 0x7},
    {"STX", Shape::Store, 0xF},
    {"JMP", Shape::Jump, 0xC},
    {"JSR", Shape::Jump, 0xD},

    {"ASL", Shape::Modify, 0x8},
    {"ASR", Shape::Modify, 0x7},
    {"CLR", Shape::Modify, 0xF},
    {"COM", Shape::Modify, 0x3},
    {"DEC", Shape::Modify, 0xA},
    {"INC", Shape::Modify, 0xC},
    {"LSL", Shape::Modify, 0x8},
    {"LSR", Shape::Modify, 0x4},
    {"NEG", Shape::Modify, 0x0},
    {"ROL", Shape::Modify, 0x9},
    {"ROR", Shape::Modify, 0x6},
    {"TST", Shape::Modify, 0xD},

    {"LDHX", Shape::LoadIndex, 0x45},
    {"CPHX", Shape::LoadIndex, 0x65},
    {"STHX", Shape::StoreIndex, 0x35},
    {"AIS", Shape::Add, 0xA7},
    {"AIX", Shape::Add, 0xAF},
    {"MOV", Shape::Move, 0xE},

    {"BSET", Shape::Bit, 0x10},
    {"BCLR", Shape::Bit, 0x11},
    {"BRSET", Shape::BitBranch, 0x00},
    {"BRCLR", Shape::BitBranch, 0x01},

    {"BRA", Shape::Branch, 0x20},
    {"BRN", Shape::Branch, 0x21},
    {"BHI", Shape::Branch, 0x22},
    {"BLS", Shape::Branch, 0x23},
    {"BCC", Shape::Branch, 0x24},
    {"BHS", Shape::Branch, 0x24},
    {"BCS", Shape::Branch, 0x25},
    {"BLO", Shape::Branch, 0x25},
    {"BNE", Shape::Branch, 0x26},
    {"BEQ", Shape::Branch, 0x27},
    {"BHCC", Shape::Branch, 0x28},
    {"BHCS", Shape::Branch, 0x29},
    {"BPL", Shape::Branch, 0x2A},
    {"BMI", Shape::Branch, 0x2B},
    {"BMC", Shape::Branch, 0x2C},
    {"BMS", Shape::Branch, 0x2D},
    {"BIL", Shape::Branch, 0x2E},
    {"BIH", Shape::Branch, 0x2F},
    {"BGE", Shape::Branch, 0x90},
    {"BLT", Shape::Branch, 0x91},
    {"BGT", Shape::Branch, 0x92},
    {"BLE", Shape::Branch, 0x93},
    {"BSR", Shape::Branch, 0xAD},
    {"DBNZA", Shape::Loop, 0x4B},
    {"DBNZX", Shape::Loop, 0x5B},
    {"DBNZ", Shape::LoopMemory, 0xB},
    {"CBEQA", Shape::CompareRegister, 0x41},
    {"CBEQX", Shape::CompareRegister, 0x51},
    {"CBEQ", Shape::CompareMemory, 0x1},

    {"ASLA", Shape::Inherent, 0x48},
    {"ASLX", Shape::Inherent, 0x58},
    {"ASRA", Shape::Inherent, 0x47},
    {"ASRX", Shape::Inherent, 0x57},
    {"CLC", Shape::Inherent, 0x98},
    {"CLI", Shape::Inherent, 0x9A},
    {"CLRA", Shape::Inherent, 0x4F},
    {"CLRH", Shape::Inherent, 0x8C},
    {"CLRX", Shape::Inherent, 0x5F},
    {"COMA", Shape::Inherent, 0x43},
    {"COMX", Shape::Inherent, 0x53},
    {"DAA", Shape::Inherent, 0x72},
    {"DECA", Shape::Inherent, 0x4A},
    {"DECX", Shape::Inherent, 0x5A},
    {"DIV", Shape::Inherent, 0x52},
    {"INCA", Shape::Inherent, 0x4C},
    {"INCX", Shape::Inherent, 0x5C},
    {"LSLA", Shape::Inherent, 0x48},
    {"LSLX", Shape::Inherent, 0x58},
    {"LSRA", Shape::Inherent, 0x44},
    {"LSRX", Shape::Inherent, 0x54},
    {"MUL", Shape::Inherent, 0x42},
    {"NEGA", Shape::Inherent, 0x40},
    {"NEGX", Shape::Inherent, 0x50},
    {"NOP", Shape::Inherent, 0x9D},
    {"NSA", Shape::Inherent, 0x62},
    {"PSHA", Shape::Inherent, 0x87},
    {"PSHH", Shape::Inherent, 0x8B},
    {"PSHX", Shape::Inherent, 0x89},
    {"PULA", Shape::Inherent, 0x86},
    {"PULH", Shape::Inherent, 0x8A},
    {"PULX", Shape::Inherent, 0x88},
    {"ROLA", Shape::Inherent, 0x49},
    {"ROLX", Shape::Inherent, 0x59},
    {"RORA", Shape::Inherent, 0x46},
    {"RORX", Shape::Inherent, 0x56},
    {"RSP", Shape::Inherent, 0x9C},
    {"RTI", Shape::Inherent, 0x80},
    {"RTS", Shape::Inherent, 0x81},
    {"SEC", Shape::Inherent, 0x99},
    {"SEI", Shape::Inherent, 0x9B},
    {"STOP", Shape::Inherent, 0x8E},
    {"SWI", Shape::Inherent, 0x83},
    {"TAP", Shape::Inherent, 0x84},
    {"TAX", Shape::Inherent, 0x97},
    {"TPA", Shape::Inherent, 0x85},
    {"TSTA", Shape::Inherent, 0x4D},
    {"TSTX", Shape::Inherent, 0x5D},
    {"TSX", Shape::Inherent, 0x95},
    {"TXA", Shape::Inherent, 0x9F},
    {"TXS", Shape::Inherent, 0x94},
    {"WAIT", Shape::Inherent, 0x8F},

    {"ORG", Shape::Origin, 0},
    {"EQU", Shape::Equate, 0},
    {"DS.B", Shape::Reserve, 0},
    {"DC.B", Shape::Bytes, 0},
    {"DC.W", Shape::Words, 0},
};

} // namespace

const Operation *findOperation(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const Operation *> map;
        for (const Operation &operation : operations)
            map.emplace(operation.name, &operation);
        return map;
    }();
    const auto found = byName.find(upper(name));
    return found == byName.end() ? nullptr : found->second;
}

} // namespace ahc08
