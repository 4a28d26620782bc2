#pragma once

#include "components/component_builder.h"
#include "components/component_paste.h"
#include "files/text_file.h"
#include "libraries/drawing.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "support/dialog_driver.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "workbench/commands.h"

#include <gmock/gmock.h>

using PasteAnswer = Prompts::Answer;

/// Accepts the help. Then he wants a copy of everything under another name, or cancels everything.
struct PastingUser : ScriptedPrompts {
    bool copies = false;
    bool takesProposals = false; ///< in lists, and as names of the copies
    bool replaces = false;       ///< what the program has with other blocks or settings
    QStringList picks;           ///< what the items that he picks end with
    QStringList typed;           ///< the names that he tries first
    QString lastName;
    QString value; ///< of what he is asked for: constants, texts in flash

    Answer message(const Message &message) override {
        messages += message;
        if (message.buttons == Buttons::OkCancel)
            return Answer::Ok;
        lastName = message.text.section(u'"', 1, 1);
        const bool isOther =
            message.text.contains(u"Reemplazarlas") || message.text.contains(u"Desea Cambiarla");
        return copies || (replaces && isOther) ? Answer::Yes : Answer::No;
    }
    std::optional<QString> input(const Input &input) override {
        if (!typed.isEmpty())
            return typed.takeFirst();
        if (takesProposals && picks.isEmpty())
            return input.proposal;
        if (!value.isEmpty()
            && (input.prompt.contains(u"Valor") || input.prompt.contains(u"Cadena")))
            return value;
        return copies ? std::optional(lastName.toLower() + u"_b"_s) : std::nullopt;
    }
    int pickFrom(const ListBox &list) override {
        lists += list;
        if (takesProposals && picks.isEmpty())
            return list.proposal;
        const QString wanted = picks.isEmpty() ? u"?"_s : picks.takeFirst();
        for (int item = 0; item < list.items.size(); ++item)
            if (list.items[item].endsWith(wanted))
                return item;
        return -1;
    }
};

class ComponentPaste : public testing::Test, protected NewProgramBench {
protected:
    ComponentPaste() {
        startProgram();
        source = workbench.open;
    }

    void takeFrom(const QString &sample) {
        TestWorkbench other;
        openSample(other, sample);
        ASSERT_FALSE(Generarcodhex(other.workbench));
        source = other.workbench.open;
    }
    void takeTrafficLight() {
        takeFrom(u"05_Semaforo_peatonal"_s);
        builder.Agregasecuencia(0);
        builder.Agregatarea(segment::normalTasks, false);
    }
    /// Rows that need only their code and their operands, of which the last is the result.
    void drawIn(int segment, const QString &text) {
        for (const DrawnBlock &block : drawingOf(text)) {
            TextTable row(Programa61::Campos, 1);
            row.set(Programa61::Instruction, 0, block.code.leftJustified(8, u'N') + u'_');
            for (int operand = 0; operand < block.operands.size(); ++operand) {
                const QString role = operand + 1 < block.operands.size() ? u"E"_s : u"Q"_s;
                row.set(Programa61::OperandType + operand, 0,
                        u'0' + block.code.mid(2 + operand, 1) + role);
                row.set(Programa61::OperandValue + operand, 0, block.operands[operand]);
            }
            Insertarsegmento(source.programa, row,
                             source.programa.Mapa(Programa61::LastRow, segment) + 1, segment);
        }
    }
    static constexpr int openCondition = 33, changeState = 34, callRoutine = 36,
                         closeCondition = 37, setBit = 64, resetBit = 65, toggleBit = 66,
                         copyConstant = 80;
    /// In the program that is pasted into.
    void place(int device, const QStringList &operands, int segment = segment::normalTasks) {
        programa.Tarea = segment;
        const int row = programa.Mapa(Programa61::LastRow, programa.Tarea) + 1;
        Pega(programa, target.sistema, componentes, device, row, level::first);
        for (int operand = 0; operand < operands.size(); ++operand)
            programa.Main(Programa61::OperandValue + operand, row, operands[operand]);
    }
    void records(const QStringList &lines) {
        for (const QString &line : lines) {
            const Registroconfiguracion record = Registroconfiguracion::parse(line).value();
            component.Configobjetos[record.number] = record;
        }
    }
    /// Through its file. Each note is a message of its own.
    void paste() {
        const std::optional<PastedBlocks> pasted =
            Pegaobjetos(Archivocomponente::parse(component.text()).value(), u"PRUEBA"_s, target,
                        workbench.cursor.Puntero, user);
        ASSERT_TRUE(pasted);
        for (const QString &note : pasted->notes)
            user.notice({note});
    }
    QString delivered(const QString &name) const {
        return Recuperacadena(workbench.folders.path(u"Zvo/"_s + name)).value();
    }
    QByteArray image() {
        workbench.servicios.path = folder.filePath(u"Nuevo.Zvd"_s);
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }
    QStringList operandsIn(int segment) const {
        QStringList operands;
        for (const int row : copiedRows(target, segment))
            operands += target.programa.Arrmain().cellsOf(row).mid(Programa61::OperandValue,
                                                                   Programa61::operandCount);
        operands.removeAll(QString());
        return operands;
    }
    QString companionOf(SymbolArea area, const QString &name) const {
        return symbolAt(target.sistema, area, findSymbol(target.sistema, area, name).value_or(-1))
            .companion;
    }

    ProgramDocument source;
    ProgramDocument &target = workbench.open;
    PastingUser user;
    Archivocomponente component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    ComponentBuilder builder{component, source, user};
};
