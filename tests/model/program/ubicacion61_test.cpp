#include "model/program/alambrado61.h"
#include "model/program/componentes62.h"
#include "model/program/rows.h"
#include "model/program/segments_under_test.h"
#include "model/program/ubicacion61.h"
#include "platform/numbers.h"
#include "support/blocks.h"
#include "support/printers.h"

#include <gtest/gtest.h>
#include <random>

namespace {

constexpr int bitDevice = 33, byteDevice = 34, conditionDevice = 35, rangeDevice = 36;

/// Devices that only differ in the kind of their first operand.
Componentes62 catalogue() {
    Componentes62 componentes;
    const std::pair<int, QString> devices[] = {{bitDevice, u"0BE"_s},
                                               {byteDevice, u"0FE"_s},
                                               {conditionDevice, u"0AE"_s},
                                               {rangeDevice, u"0PE"_s}};
    for (const auto &[device, type] : devices) {
        componentes.Device(Componentes62::Instruction, device, u"XXXXXXXX_"_s);
        componentes.Device(Componentes62::OperandType, device, type);
    }
    return componentes;
}

struct Sheet {
    explicit Sheet(const Programa61 &shown) : programa(shown), alambrado(programa) {}

    Hit click(int x, int y, int device = Componentes62::Nothing,
              PlaceAt placeAt = PlaceAt::FittingBlock) {
        ubicacion.Coordenadax = x;
        ubicacion.Coordenaday = y;
        componentes.Dispositivo = device;
        return Ubica(ubicacion, alambrado, componentes, programa, placeAt);
    }

    Programa61 programa;
    Alambrado61 alambrado;
    Componentes62 componentes = catalogue();
    Ubicacion61 ubicacion;
};

/// Programs as the catalogue's rules allow them: up to three inputs and outputs of all kinds, one
/// to four blocks on a line, later ones linked to the one before or not. Every name is another one.
class RandomProgram {
public:
    explicit RandomProgram(unsigned seed) : m_random(seed) {}

    Programa61 next() {
        Programa61 programa;
        programa.Tarea = task;
        for (int line = 0; line < 8; ++line)
            for (int i = 0, blocks = upTo(3) + 1; i < blocks; ++i)
                addBlock(programa, task, block(level::first + i * level::step));
        return programa;
    }

private:
    int upTo(int last) { return std::uniform_int_distribution(0, last)(m_random); }

    PlacedBlock block(int level) {
        const int inputs = upTo(3), outputs = upTo(3), rows = std::max({inputs, outputs, 1});
        PlacedBlock block{.position = QStringList{u"43"_s, u"83"_s, u"B3"_s}[rows - 1] + u"033"_s
                                      + zeroPadded(level, 2),
                          .glyphs = u"E400MF23"_s,
                          .comment = u"LINEA"_s};
        for (int i = 0; i < inputs; ++i) {
            const bool linked = level > level::first && i == 0;
            const QChar kind = QStringView(linked ? u"BFAP" : u"BFWK")[upTo(3)];
            QString value = name();
            if (linked && upTo(2) > 0)
                value = kind == u'B' ? u"[[ BIT ]]"_s : kind == u'F' ? u"[[ DATO ]]"_s : QString();
            add(block, kind + u"E"_s, hexadecimal(4 * i + 2, 2), value);
        }
        for (int i = 0; i < outputs; ++i)
            add(block, QStringView(u"BFAP")[upTo(3)] + (upTo(3) > 0 ? u"S"_s : u"Q"_s),
                u'A' + hexadecimal(4 * i + 2, 1), name());
        return block;
    }
    void add(PlacedBlock &block, const QString &kindAndRole, const QString &placement,
             const QString &value) {
        block.types.append(decimal(int(block.types.size())) + kindAndRole);
        block.placements.append(placement);
        block.values.append(value);
    }
    QString name() { return u"N"_s + decimal(++m_names); }

    std::mt19937 m_random;
    int m_names = 0;
};

class AnyLayout : public testing::Test {
protected:
    /// Runs a check on a few hundred sheets; stops at the first that fails.
    template<typename Check>
    void onEverySheet(Check check) {
        RandomProgram program(20);
        for (int i = 0; i < 300 && !HasFailure(); ++i) {
            SCOPED_TRACE(i);
            Sheet sheet(program.next());
            check(sheet);
        }
    }
    static bool visible(int y) { return y < sheet::rowMiddle(Alambrado61::Filas); }
};

TEST_F(AnyLayout, EveryNameIsAnOperand) {
    onEverySheet([](Sheet &sheet) {
        for (const Alambrado61::Name &name : sheet.alambrado.names())
            for (int x = name.x; x < name.x + 2300 && visible(name.y); x += 450) {
                ASSERT_EQ(sheet.click(x, name.y), Hit::Operand) << name.text;
                ASSERT_EQ(sheet.ubicacion.Puntero, name.row) << name.text;
                ASSERT_EQ(sheet.ubicacion.Indicevar, name.operand) << name.text;
                ASSERT_TRUE(sheet.ubicacion.Tipovariable.startsWith(name.text)) << name.text;
            }
    });
}

TEST_F(AnyLayout, EveryPointOfABlockIsItsOwn) {
    onEverySheet([](Sheet &sheet) {
        for (const Alambrado61::Block &block : sheet.alambrado.blocks()) {
            const QString &position = sheet.programa.Main(Programa61::Position, block.row);
            const int height = wholeNumber(u"&H"_s + position.first(1)) * sheet::scale;
            for (int y = block.y; y <= block.y + height && visible(y); y += sheet::scale)
                for (int x = block.x; x < block.x + sheet::blockWidth; x += sheet::scale) {
                    ASSERT_EQ(sheet.click(x, y, Componentes62::Eraser), Hit::Place)
                        << x << ' ' << y;
                    ASSERT_EQ(sheet.ubicacion.Puntero, block.row) << x << ' ' << y;
                }
        }
    });
}

TEST_F(AnyLayout, EveryCommentBelongsToItsLine) {
    onEverySheet([](Sheet &sheet) {
        for (const Alambrado61::Comment &comment : sheet.alambrado.comments()) {
            if (!visible(comment.y))
                continue;
            ASSERT_EQ(sheet.click(comment.x, comment.y), Hit::Comment) << comment.row;
            ASSERT_EQ(sheet.ubicacion.Puntero, comment.row);
        }
    });
}

TEST_F(AnyLayout, EveryOutputTakesABlockThatGoesOnFromIt) {
    int outputs = 0;
    onEverySheet([&](Sheet &sheet) {
        for (const Alambrado61::Wire &wire : sheet.alambrado.wires()) {
            const QString &type =
                sheet.programa.Main(Programa61::OperandType + wire.operand, wire.row);
            const int level = levelOf(sheet.programa, wire.row);
            if (!type.endsWith(u'S') || level == level::last || !visible(wire.y1))
                continue;
            const int device = type[1] == u'B'   ? bitDevice
                               : type[1] == u'F' ? byteDevice
                               : type[1] == u'A' ? conditionDevice
                                                 : rangeDevice;
            ASSERT_EQ(sheet.click(sheet::columnLeft(level + level::step), wire.y1, device),
                      Hit::Place);
            ASSERT_EQ(sheet.ubicacion.Puntero, wire.row);
            ASSERT_EQ(sheet.ubicacion.Posicion, level + level::step);
            ++outputs;
        }
    });
    EXPECT_GT(outputs, 1000);
}

TEST_F(AnyLayout, NoTwoWiresTouch) {
    onEverySheet([](Sheet &sheet) {
        const QList<Alambrado61::Wire> &wires = sheet.alambrado.wires();
        for (const Alambrado61::Wire &a : wires)
            for (const Alambrado61::Wire &b : wires)
                ASSERT_FALSE(&a != &b && a.y1 == a.y2 && b.y1 == b.y2 && a.y1 == b.y1 && a.x1 < b.x2
                             && b.x1 < a.x2)
                    << a.row << ' ' << a.operand << ", " << b.row << ' ' << b.operand;
    });
}

TEST(Ubica, TellsWhatAClickMeans) {
    const struct {
        const char *what;
        int x, y, device;
        Hit hit;
        int row, position;
    } cases[] = {
        {"name", 1200, 580, Componentes62::Nothing, Hit::Operand, 3, 2},
        {"result", 6300, 2140, Componentes62::Nothing, Hit::Operand, 6, 16},
        {"block alone on its line", 3300, 1500, bitDevice, Hit::Place, 5, 8},
        {"block that others follow", 3300, 700, bitDevice, Hit::Nothing, 3, 0},
        {"any block to erase", 3300, 700, Componentes62::Eraser, Hit::Place, 3, 8},
        {"any block to select", 3300, 700, Componentes62::Nothing, Hit::Nothing, 3, 0},
        {"result to go on from", 4000, 600, bitDevice, Hit::Place, 3, 10},
        {"result of another kind", 4000, 600, byteDevice, Hit::Nothing, 0, 0},
        {"below the last block", 3300, 2450, bitDevice, Hit::Append, 7, 8},
        {"nothing to append", 3300, 2450, Componentes62::NoDevice, Hit::Nothing, 0, 0},
        {"beside the last block", 4000, 2450, bitDevice, Hit::Nothing, 0, 0},
        {"comment", 9700, 650, bitDevice, Hit::Comment, 3, 0},
        {"comment beside nothing", 9700, 9000, bitDevice, Hit::Nothing, 0, 0},
        {"above the first name", -500, -500, bitDevice, Hit::Operand, 2, 2},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        Sheet sheet(exampleProgram());
        EXPECT_EQ(sheet.click(c.x, c.y, c.device), c.hit);
        EXPECT_EQ(sheet.ubicacion.Puntero, c.row);
        EXPECT_EQ(sheet.ubicacion.Posicion, c.position);
        EXPECT_EQ(sheet.programa, exampleProgram());
    }
}

TEST(Ubica, ANameLeavesNoDeviceSelected) {
    Sheet sheet(exampleProgram());
    sheet.click(1200, 580, bitDevice);
    EXPECT_EQ(sheet.componentes.Dispositivo, Componentes62::NoDevice);
    sheet.click(3300, 700, bitDevice);
    EXPECT_EQ(sheet.componentes.Dispositivo, bitDevice);
}

TEST(Ubica, InsertingTakesAnyBlock) {
    Sheet sheet(exampleProgram());
    EXPECT_EQ(sheet.click(3300, 700, bitDevice, PlaceAt::AnyBlock), Hit::Place);
}

TEST(Ubica, TellsAnEmptyPlaceBetweenTheBlocks) {
    Sheet sheet(exampleProgram());
    const struct {
        int x, y;
        bool empty;
    } cases[] = {{3300, 700, false}, {5000, 600, false}, {5000, 700, true}, {1000, 700, false}};
    for (const auto &c : cases) {
        sheet.click(c.x, c.y, bitDevice);
        EXPECT_EQ(sheet.ubicacion.Blanco, c.empty) << c.x << ' ' << c.y;
    }
}

TEST(Ubica, AnExpressionIsNoTopOfABlock) {
    Programa61 programa = exampleProgram();
    programa.Main(Programa61::OperandValue, 3, u"{{:A:} | !3}"_s);
    Sheet sheet(programa);
    EXPECT_EQ(sheet.click(9700, 800), Hit::Comment);
    EXPECT_EQ(sheet.ubicacion.Puntero, 3);
}

} // namespace
