#include "libraries/firmware.h"

#include "ahc08/assembler.h"
#include "build/assembler/assembler_run.h"
#include "model/program/instruction_codes.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "platform/codepage.h"

#include <QFile>
#include <QRegularExpression>

namespace {

/// Registers that blocks use, the user's variables, one pass of the program, and its routines.
const QString chip = uR"([SISTEMA OPERATIVO]
'
VECTRS_:
		ORG	$0040
FLAG0_:		DS.B	1
FLAG1_:		DS.B	1
ACUM0_:		DS.B	1
ACUM1_:		DS.B	1
ACUM2_:		DS.B	1
ACUM3_:		DS.B	1
REGA_:		DS.B	1
REGB_:		DS.B	1
REGC_:		DS.B	1
REGD_:		DS.B	1
CNTTM0_:	DS.B	1
CNTTM1_:	DS.B	1
AUXA_:		DS.B	1
AUXB_:		DS.B	1
AUXC_:		DS.B	1
AUXD_:		DS.B	1
CLOCK_:		DS.B	1
ESTD0_:		DS.B	2
ESTD1_:		DS.B	2
ESTN0_:		DS.B	1
ESTU0_:		DS.B	1
FLANA_:		DS.B	1
SALEA_:		DS.B	1
BCKP0_:		DS.B	2
BCKP1_:		DS.B	2
VARIABLES
;FOR(0,31,1)
;IF <$\00DD\23> != ""
DAT\00HH\_:		DS.B	![<#\00DD\23>]
;ENDIF
;NEXT
;FOR(0,31,1)
;IF <$\00DD\24> != ""
DAT\32HH\_:		DS.B	![<#\00DD\24>]
;ENDIF
;NEXT
SEP
		ORG	$8000
INICIO_:	MOV	#1,$1F	; no watchdog
		LDHX	#$0240
		TXS
;IF <$3270> == "1"
		CLI
;ENDIF
LAZO_:
;INCLUDE CODE_MAP=1
SEP
FIN_:		TST	FLAG1_	; as if another task asked for the overflow
		JMP	LAZO_
SEP
;INCLUDE TAB_STATES=0
SEP
;INCLUDE TAB_STATES=1
SEP
ROMES0_:
;INCLUDE CODE_STATES=0
SEP
ROMES1_:
;INCLUDE CODE_STATES=1
SEP
;INCLUDE CODE_ROUTINES
SEP
;INCLUDE TAB_SELECT
SEP
TABLA01_:	DC.B	10,20,30,40
DATME00_:	DS.B	8
FSBORRA_:
FSGRABA_:	RTS
FSFUENTE_:	EQU	REGA_
BUF00_:		EQU	$0180
BUF01_:		EQU	$0190
BUF02_:		EQU	$01A0
BUF03_:		EQU	$01B0
BUF04_:		EQU	$01C0
SEP
;INCLUDE CODE_STORED=INTERRUPCIONES
SEP
;IF <$3270> == "1"
		ORG	$FFFA
		DC.W	INT02_
;ENDIF
		ORG	$FFFE
		DC.W	INICIO_
SEP
' end
[PROCEDIMIENTOS REUBICABLES]
=[TAREAS VELOCES ATRASADAS]
SEP
)"_s;

/// Each behind its number of bytes.
const QStringList variables =
    u"1: FLAGS|1: F1|1: F2|1: F3|1: F4|1: F5|1: F6|2: W1|2: W2|2: W3|2: W4|2: W5|"
    "2: W6|8: A1|8: A2|4: L1|4: L2"_s.split(u'|');

/// Of each another one, for an interrupt.
QString othersName(const QString &variable) {
    return u'I' + variable;
}

constexpr int firstRoutine = 13, interruptRoutine = 14;
constexpr int ofPin = 2; ///< the interrupt of IRQ
const QString noService = u"__NO_SERVICE__"_s;
const QStringList emptyModules =
    u"AAN XXN HHN 11N 33N DDN CCN BBN AZN AXA XAA HAH 1XX X11 D1D 3D3 BCB ACC 1AN"_s.split(u' ');

/// Negating an operand changes the instruction code, not the operand's type.
QChar plain(QChar kind) {
    constexpr QStringView negatedKinds = u"CGVRJÑcgv", plainKinds = u"BFWOAKbfw";
    const qsizetype at = negatedKinds.indexOf(kind);
    return at < 0 ? kind : plainKinds[at];
}

} // namespace

Firmware::Firmware(Variables place) {
    const QString routines = u"Zelvatronic.Zvm"_s;
    QDir(bench.folder.path()).mkpath(u"Zvs"_s);
    const QDir libraries(QString::fromUtf8(ZVD_LIBRARIES));
    EXPECT_TRUE(
        QFile::copy(libraries.filePath(routines), bench.folder.filePath(u"Zvs/"_s + routines)));
    EXPECT_TRUE(bench.workbench.libraries.loadRoutines());
    const bool beyond = place == Variables::BeyondIt;
    const QString chipLibrary = u"ZVP32SYS"_s, procedures = u"[PROCEDIMIENTOS REUBICABLES]"_s;
    EXPECT_TRUE(QFile::copy(libraries.filePath(chipLibrary + u".Zvl"_s),
                            bench.folder.filePath(u"Zvs/%1.Zvl"_s.arg(chipLibrary))));
    EXPECT_TRUE(bench.workbench.libraries.loadChip(chipLibrary));
    const QString real =
        bench.workbench.libraries.Recuperalibreria(Library::Chip, procedures, TitleLine::Dropped);
    bench.useChip(QString(chip + real)
                      .replace(u"SEP"_s, u'\'' + QString(42, u'*'))
                      .replace(u"VARIABLES\n"_s, beyond ? u"\t\tORG\t$0100\n"_s : QString()));
    sistema.set(cell::unifiedMemory, beyond ? u"1"_s : QString());
    m_catalogue.Cargarreglo(bench.workbench.libraries.Recuperalibreria(
        Library::Routines, u"[DISPOSITIVOS VIRTUALES]"_s));

    sistema.set(cell::scanFrequency, u"1000"_s);
    sistema.set(cell::oscillator, u"9830400"_s);
    sistema.set(cell::stackLength, u"40"_s);
    for (int i = 0; i < variables.size(); ++i) {
        sistema.Interfaz(i, row::ramVariables, variables[i]);
        sistema.Interfaz(i, row::ramVariables + 1,
                         variables[i].first(3) + othersName(variables[i].sliced(3)));
    }
    constexpr int arrays = 5; ///< X1 to X5, beyond the first 256 addresses
    for (int i = 0; i < arrays; ++i) {
        sistema.Interfaz(i, row::ramVectors, u"X%1"_s.arg(i + 1));
        sistema.Interfaz(i, row::ramVectors + 1, u"16"_s);
    }
    constexpr int lastVector = 24;
    for (int vector = 1; vector <= lastVector; ++vector)
        sistema.Interfaz(vector, row::interruptVectors, noService);
    constexpr int group = 9; ///< a byte and its bits
    for (const int first : {0, group}) {
        const auto name = [first](const QString &flag) { return first ? othersName(flag) : flag; };
        sistema.Interfaz(first, row::flags, name(u"FLAGS"_s));
        for (int bit = 1; bit < group; ++bit)
            sistema.Interfaz(first + bit, row::flags, name(u"B%1"_s.arg(bit)));
    }

    sistema.Interfaz(0, 1, u"TABLA"_s);
    sistema.Interfaz(firstRoutine, row::fastGroup, u"RUTINA"_s);
    sistema.set(moduleName(0), u"AXD:MODULO"_s);
    for (int i = 0; i < emptyModules.size(); ++i)
        sistema.set(moduleName(i + 1), emptyModules[i] + u":M_"_s + emptyModules[i]);
    sistema.Interfaz(group::sequences, row::fastGroup, u"PROCESO"_s);
    for (int state = 0; state < 3; ++state)
        sistema.Interface(state, 0, u"E%1"_s.arg(state));
    sistema.set(cell::stateCalls, u"1"_s);
    sistema.set(cell::overflowBit, u"SOBREFLUJO"_s);
    sistema.set(cell::temporaryRegisterPrefix, u"REGTMP"_s);
    sistema.set(cell::localCounterPrefix, u"CONTLOC"_s);
    sistema.set(cell::stateRegisterPrefix, u"ESTADO"_s);
    sistema.set(cell::stateStartPrefix, u"INICIO"_s);
    programa.Devices =
        fromCodePage(readFile(libraries.filePath(u"Zelvatronic.zvq"_s)).value_or(QByteArray()));
}

int Firmware::add(const QString &instruction, const QStringList &operands, int level, int segment) {
    const QString code = instruction.leftJustified(8, u'N') + u'_';
    int device = instructionCodes().value(code);
    if (device == 0 && code.startsWith(u"CC")) // another form of the change of state
        device = instructionCodes().value(u"CE"_s + code.sliced(2));
    // The kinds of a call can be mixed freely; its number of operands tells the device.
    if (device == 0 && instruction.startsWith(u"ME"))
        device = instruction.size() - 2 > 3 ? 165 : 163;
    // Further forms have the numbers behind those of the catalogue, by their place in it.
    constexpr int furtherForms = 232;
    if (device >= furtherForms)
        device -= device == 368 || device == 376 ? 201 : device == 369 ? 202 : 200;
    EXPECT_GT(device, 0) << "no such block: " << code;

    QString blockClass = m_catalogue.Device(Componentes62::PropertyClass, device).first(5);
    const auto role = [&](int operand) {
        return right(m_catalogue.Device(Componentes62::OperandType + operand, device), 2);
    };
    int listed = 0;
    while (listed < 6 && !role(listed).isEmpty())
        ++listed;
    // A call that begins with a bit has an enabler here. What follows its device is written.
    const qsizetype called = instruction.startsWith(u"ME") ? instruction.indexOf(u'X') - 2 : -1;
    const bool enabled = called >= 0
                             ? plain(instruction[2]) == u'B'
                             : blockClass.startsWith(u'h') && instruction.size() - 2 > listed;
    if (enabled)
        blockClass[0] = u'H';

    const int row = programa.Mapa(Programa61::LastRow, segment) + 1;
    programa.marks.Compilable = true;
    programa.insertRow(row);
    addRows(programa, segment, 1);
    programa.Main(Programa61::PropertyClass, row, blockClass);
    programa.Main(Programa61::Instruction, row, code);
    programa.Main(Programa61::Position, row,
                  u"43%1%2"_s.arg(device, 3, 10, QChar(u'0')).arg(level, 2, 10, QChar(u'0')));
    for (int i = 0; i < instruction.size() - 2; ++i) {
        QString known = enabled && i == 0 ? u"BH"_s : role(i - enabled);
        if (called >= 0 && i >= enabled) { // the palette has them so
            const bool isLast = i == instruction.size() - 3, isThird = i == enabled + 2;
            known = i > called ? (isLast ? u"S"_s : u"E"_s) : isLast || isThird ? u"Q"_s : u"E"_s;
        }
        const QString type = known == u"KT" ? known : plain(instruction[i + 2]) + right(known, 1);
        programa.Main(Programa61::OperandType + i, row, QString::number(i) + type);
        programa.Main(Programa61::OperandValue + i, row, operands.value(i));
    }
    // The last operand may be a mark for the build.
    constexpr int last = 5;
    if (role(last).isEmpty())
        programa.Main(Programa61::OperandValue + last, row,
                      m_catalogue.Device(Componentes62::OperandValue + last, device));
    return row;
}

QString Firmware::compile() {
    for (int segment = 0; segment < segment::count; ++segment)
        if (const auto error = Armacondicionales(programa, sistema, segment))
            return error->message;
    const CompileResult result = bench.workbench.compila.compile();
    m_code = bench.workbench.compila.code();
    return result.succeeded ? QString() : result.text;
}

std::optional<BuildFailure> Firmware::failure() {
    if (const QString text = compile(); !text.isEmpty())
        return BuildFailure{BuildFailure::Place::Block, failedRow(), text};
    const std::string source = m_code.toStdString();
    const ahc08::Program assembled = ahc08::assemble(source);
    if (assembled.problems.empty())
        return {};
    const auto &[line, text] = assembled.problems.front();
    const QString wrong = m_code.split(lineEnd)[qsizetype(line)];
    return failureAt({int(line) + 1, QString::fromStdString(text), trim(wrong)}, m_code, programa,
                     bench.workbench.prepared.aliases);
}

void Firmware::draw(const Drawing &drawing, int segment) {
    for (const DrawnBlock &block : drawing) {
        const int row = add(block.code, block.operands, block.level, segment);
        if (block.switchedOff)
            programa.Main(Programa61::RowComment, row, u";"_s);
    }
}

void Firmware::readSwitch() {
    sistema.set(inPairs(cell::portSuffixes, 0), u"A"_s);
    sistema.set(inRows(cell::portBits, 0), u"0_A0"_s);
    sistema.Interfaz(group::frequency, row::normalGroup, u"100"_s);
    sistema.Interfaz(group::inputPorts, row::normalGroup, u"A"_s);
}

void Firmware::serveInterrupt(const Drawing &drawing) {
    const QString name = u"ATENDER"_s;
    sistema.Interfaz(interruptRoutine, row::fastGroup, name);
    sistema.Interfaz(ofPin, row::interruptVectors, name);
    draw(drawing, segment::routines + interruptRoutine - firstRoutine);
}

QString Firmware::forInterrupt(QString operand) {
    static const QRegularExpression variable(u"\\b([FWBAL][1-8]|FLAGS)\\b"_s),
        array(u"\\bX[12]\\b"_s);
    operand.replace(variable, othersName(u"\\1"_s));
    if (const QString name = array.match(operand).captured(); !name.isEmpty())
        operand.replace(array, name == u"X1" ? u"X3"_s : u"X4"_s);
    return operand;
}

void Firmware::clear() {
    const QString devices = programa.Devices;
    programa.Borra();
    programa.Devices = devices;
    programa.marks.Compilable = true;
    sistema.Interfaz(ofPin, row::interruptVectors, noService);
}

RunningFirmware::RunningFirmware(Firmware &firmware)
    : chip([&firmware] {
          EXPECT_EQ(firmware.compile(), u"");
          return TestChip::withProgram(firmware.code());
      }()) {
    constexpr int variablesEnd = 0x200;
    chip.setCrystal(9'830'400); // so that no interrupt takes a second
    chip.runTo(u"LAZO_"_s);
    chip.write(u"FLAG0_"_s, QByteArray(variablesEnd - chip.address(u"FLAG0_"_s), '\0'));
}

int RunningFirmware::address(const QString &variable) const {
    if (const qsizetype plus = variable.indexOf(u'+'); plus > 0)
        return address(variable.first(plus)) + variable.sliced(plus + 1).toInt();
    for (int i = 0; i < variables.size(); ++i)
        for (const int first : {0, listLength})
            if (const QString name = variables[i].sliced(3);
                variable == (first ? othersName(name) : name))
                return chip.address(u"DAT%1_"_s.arg(first + i, 2, 16, QChar(u'0')).toUpper());
    if (variable.startsWith(u'X'))
        return chip.address(u"BUF0%1_"_s.arg(variable[1].digitValue() - 1));
    return chip.address(variable);
}

static bool isWord(const QString &variable) {
    return variable.startsWith(u'W') || variable.startsWith(u'X');
}

int RunningFirmware::operator[](const QString &variable) const {
    if (variable.startsWith(u'B'))
        return chip.byte(address(u"FLAGS"_s)) >> (variable[1].digitValue() - 1) & 1;
    return isWord(variable) ? chip.word(address(variable)) : chip.byte(address(variable));
}

void RunningFirmware::set(const QString &variable, int value) {
    if (variable.startsWith(u'B')) {
        const int mask = 1 << (variable[1].digitValue() - 1);
        const int flags = chip.byte(address(u"FLAGS"_s));
        chip.write(address(u"FLAGS"_s), {value ? flags | mask : flags & ~mask});
    } else if (isWord(variable)) {
        chip.write(address(variable), {value >> 8 & 0xFF, value & 0xFF});
    } else {
        chip.write(address(variable), {value & 0xFF});
    }
}

void RunningFirmware::interrupt() {
    gp32::Pin &pin = chip.pin("IRQ");
    pin.set(false);
    chip.runTo(u"INT02_"_s);
    pin.set(true);
}

void RunningFirmware::setTick(bool tick) {
    constexpr int clock = 2; ///< 1,CLOCK_
    chip.write(u"CLOCK_"_s, {tick ? clock : 0});
}

void RunningFirmware::scan(bool tick) {
    setTick(tick);
    chip.runTo(u"FIN_"_s);
}

int RunningFirmware::scanForChanges(const QString &variable) {
    setTick(false);
    const int end = address(u"FIN_"_s);
    int value = (*this)[variable], ofHighByte = 0, ofLowByte = 0;
    do {
        chip.step();
        const int changed = value ^ (*this)[variable];
        ofHighByte += changed > 0xFF;
        ofLowByte += (changed & 0xFF) != 0;
        value ^= changed;
    } while (chip.registers().pc != end);
    return std::max(ofHighByte, ofLowByte);
}

BlockResult runBlock(Firmware &firmware, const QString &instruction, const QList<int> &values,
                     bool overflow) {
    constexpr int overflowMask = 4; ///< 2,FLAG1_
    QStringList operands;
    for (int i = 0; i < values.size(); ++i) {
        const QChar kind = plain(instruction[i + 2]).toUpper();
        const bool isConstant = kind == u'K' || kind == u'D';
        operands.append(isConstant ? QString::number(values[i] & 0xFFFF)
                                   : kind + QString::number(i + 1));
    }
    firmware.clear();
    firmware.add(instruction, operands);
    RunningFirmware running(firmware);
    for (int i = 0; i < values.size(); ++i)
        if (operands[i][0].isLetter())
            running.set(operands[i], values[i]);
    const auto run = [&] {
        running.chip.write(u"FLAG1_"_s, {overflow ? overflowMask : 0});
        // It may be a pin, which never passes through another value.
        EXPECT_LE(running.scanForChanges(operands.last()), 1) << "changes of the output";
        return BlockResult{running[operands.last()],
                           (running.chip.byte(u"FLAG1_"_s) & overflowMask) != 0};
    };
    const BlockResult result = run();
    run(); // with an output that has its value already
    return result;
}
