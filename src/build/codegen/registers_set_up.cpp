#include "build/codegen/registers_set_up.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"

#include <QRegularExpression>

#include <utility>

RegistersSetUp::RegistersSetUp(const BuildContext &context)
    : m_registers(context.libraries.Recuperalibreria(Library::Chip, u"[SISTEMA OPERATIVO]"_s)),
      m_assembly(context.programa.Rutinas + context.programa.Devices) {
    const Programa61 &programa = context.programa;
    QSet<QString> names;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int index = 0; index < Programa61::operandCount; ++index)
                if (const QString &name = programa.Main(Programa61::OperandValue + index, row);
                    name.startsWith(u'[') && changesOperand(programa, row, index))
                    names += name;
    for (const QString &name : std::as_const(names))
        m_written += Aliastoreal(context.prepared.aliases, name).text;
}

bool RegistersSetUp::contains(const QString &control, QChar bit) const {
    return m_written.contains(control) || m_written.contains(bit + u',' + control)
           || isInAssembly(control);
}

/// Who writes a routine from the data sheet knows the register by its address.
bool RegistersSetUp::isInAssembly(const QString &control) const {
    if (m_assembly.contains(control, Qt::CaseInsensitive))
        return true;
    if (!m_assembly.contains(u'$'))
        return false;
    const QRegularExpression declared(control + uR"(:\s+EQU\s+\$(\w+))"_s);
    const QString address = declared.match(m_registers).captured(1);
    const QRegularExpression place(uR"((?<!#)\$0*%1\b)"_s.arg(address),
                                   QRegularExpression::CaseInsensitiveOption);
    return !address.isEmpty() && m_assembly.contains(place);
}
