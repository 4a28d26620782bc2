#pragma once

#include "drawing/sheet_commands.h"
#include "drawing/sheet_mouse.h"
#include "model/program/alambrado61.h"
#include "model/program/rows.h"
#include "platform/folders.h"
#include "support/scripted_operand_chooser.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"
#include "workbench/navigation.h"

/// A new program with the libraries that are delivered.
struct NewProgramBench : TestWorkbench {
    Programa61 &programa = workbench.open.programa;
    Componentes62 &componentes = workbench.componentes;
    Ubicacion61 &cursor = workbench.cursor;

    void startProgram() {
        ASSERT_EQ(fillProgramFolder(folder.path(), QStringLiteral(ZVD_DATA)), QString());
        workbench.assembler = QStringLiteral(ZVD_AHC08);
        prompts.cancel(); // the chip: the standard one
        Nuevaaplicacion(workbench, u"U"_s);
        workbench.open.sistema.set(cell::userProfile, u"1 Avanzado"_s);
    }

    /// The devices of the current segment, a blank between lines and "+" within one: "33 96+48".
    QString drawn() const {
        QString devices;
        for (int row = programa.Mapa(Programa61::FirstRow, programa.Tarea);
             row <= programa.Mapa(Programa61::LastRow, programa.Tarea); ++row)
            devices += (levelOf(programa, row) == level::first ? u' ' : u'+')
                       + QString::number(deviceOf(programa, row));
        return devices.trimmed();
    }

    // Places of the active sheet. Its blocks count from 0.

    const Alambrado61::Block &block(int index) const {
        return workbench.alambrado->blocks()[index];
    }
    QPoint body(int index) const { return {block(index).x + 300, block(index).y + 100}; }
    QPoint name(int index, int operand) const {
        for (const Alambrado61::Name &each : workbench.alambrado->names())
            if (each.row == block(index).row && each.operand == operand)
                return {each.x + 200, each.y - 80};
        throw std::runtime_error("the operand has no name");
    }
    /// On the wire of a block's first output, where the next block would stand.
    QPoint behind(int index) const {
        for (const Alambrado61::Wire &wire : workbench.alambrado->wires())
            if (wire.row == block(index).row && wire.part == Alambrado61::Wire::Output)
                return {wire.x1 + 400, wire.y1};
        throw std::runtime_error("the block has no output");
    }
    QPoint belowAll() const {
        const QList<Alambrado61::Line> &lines = workbench.alambrado->lines();
        return {7000, sheet::rowMiddle(lines.isEmpty() ? 5 : lines.last().bottom + 2)};
    }
};

/// The sheet of its first normal task, laid out as a task window would.
struct DrawingBench : NewProgramBench {
    ScriptedOperandChooser chooser;
    int beeps = 0;

    DrawingBench() {
        Servicios61 &servicios = workbench.servicios;
        QObject::connect(&servicios, &Servicios61::sheetChanged, [this] { layOut(); });
        QObject::connect(&servicios, &Servicios61::beep, [this](int times) { beeps += times; });
        startProgram();
        arriveAt(workbench, projectTree(workbench).keyOfSegment(segment::normalTasks));
        openSheet(workbench, segment::normalTasks);
        layOut();
    }

    void layOut() { *workbench.alambrado = Alambrado61(programa); }
    AfterClick drag(QPoint from, QPoint to) {
        pressOnSheet(workbench, from);
        dragOnSheet(workbench, to);
        return releaseOnSheet(workbench, to, chooser);
    }
    AfterClick click(QPoint place, int device = Componentes62::Nothing) {
        componentes.Dispositivo = device;
        return drag(place, place);
    }
    /// Adds lines, written as drawn() does.
    void draw(const QString &lines) {
        for (const QString &line : lines.split(u' ', Qt::SkipEmptyParts)) {
            QStringList devices = line.split(u'+');
            click(belowAll(), devices.takeFirst().toInt());
            for (const QString &device : devices)
                click(behind(int(workbench.alambrado->blocks().size()) - 1), device.toInt());
        }
        componentes.Dispositivo = Componentes62::Nothing;
    }
};
