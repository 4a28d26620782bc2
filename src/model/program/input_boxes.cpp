#include "model/program/input_boxes.h"

#include "model/configuration/sistema61.h"
#include "model/program/marks.h"
#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

namespace {

constexpr int boxClockCount = 7;

bool isHexadecimal(QStringView written) {
    return written.startsWith(u'$');
}

QString boxClockName(const Sistema61 &sistema, int clock) {
    return sistema[inRows(cell::firstClock, clock - 1)];
}

// --- The time base of a constant

/// "No clock", which counts as 0, the first clock, and those others that have a name.
QList<int> offeredTimeBases(const Sistema61 &sistema) {
    QList<int> clocks{0, 1};
    for (int clock = 2; clock <= boxClockCount; ++clock)
        if (!boxClockName(sistema, clock).isEmpty())
            clocks.append(clock);
    return clocks;
}

InputBox::List timeBaseList(const Sistema61 &sistema, const QString &stored) {
    InputBox::List list{.caption = u"Elija la Base de Tiempo"_s, .items = {}};
    for (const int clock : offeredTimeBases(sistema)) {
        if (clock == wholeNumber(right(stored, 1)))
            list.position = int(list.items.size());
        list.items.append(clock == 0 ? u"<SIN BASES DE TIEMPO>"_s
                                     : u'[' + boxClockName(sistema, clock) + u']');
    }
    return list;
}

/// It ends in the clock's own number, by which the firmware is timed, whatever its place in the
/// list.
QString timedConstant(const Sistema61 &sistema, int value, const InputBox::List &list) {
    const int clock = offeredTimeBases(sistema).value(list.position);
    return clock == 0 ? QString()
                      : decimal(value) + u"...."_s + list.text() + u" / "_s + decimal(clock);
}

// --- Lists of the configuration

QStringList directVariableNames(const Sistema61 &sistema) {
    constexpr int capacity = 128, nameStart = 3; // behind "2:"
    QStringList names;
    for (int entry = 0; entry < capacity; ++entry) {
        const QString name = mid(sistema[inRows({0, row::ramVariables}, entry)], nameStart);
        if (name.isEmpty())
            break;
        names.append(trim(name));
    }
    return names;
}

bool isUsersRoutine(const QString &name) {
    return !name.startsWith(u"__");
}

/// Three commands, the last one while there is room for a routine, and then the routines.
InputBox::List serviceRoutineList(const Sistema61 &sistema, QStringList commands) {
    constexpr int groups = 3, perGroup = 10;
    if (!sistema[routineName(groups * perGroup - 1)].isEmpty())
        commands.removeLast();
    InputBox::List list{.caption = u"Elija la Rutina de Servicio"_s, .items = commands};
    for (int first = 0; first < groups * perGroup; first += perGroup)
        for (int routine = first;
             routine < first + perGroup && !sistema[routineName(routine)].isEmpty(); ++routine)
            list.items.append(sistema[routineName(routine)]);
    return list;
}

/// A routine that no list has is offered too, so that accepting keeps it.
int positionOfService(InputBox::List &list, const QString &routine) {
    if (routine.isEmpty() || !isUsersRoutine(routine))
        return 0;
    if (!list.items.contains(routine))
        list.items.append(routine);
    return int(list.items.indexOf(routine));
}

void offerInterrupts(InputBox &box, const Sistema61 &sistema) {
    constexpr int vectorCount = 32, vectorCaptions = 20, firstCaption = 2, captionMarks = 2;
    InputBox::List list = serviceRoutineList(sistema, {u"<DESACTIVAR LA INTERRUPCION>"_s,
                                                       u"<RENOMBRAR RUTINA SERVICIO>"_s,
                                                       u"<AGREGAR RUTINA DE SERVICIO>"_s});
    box.answers.emplace();
    box.onlyAnswers = true;
    for (int vector = 0; vector < vectorCount; ++vector) {
        const QString routine = sistema.Interfaz(vector, row::interruptVectors);
        if (routine.isEmpty())
            break;
        if (!isUsersRoutine(routine) && routine != u"__NO_SERVICE__")
            continue;
        QString caption = sistema.Variables(firstCaption + vector, vectorCaptions);
        caption.chop(captionMarks);
        box.answers->append(zeroPadded(vector, 2) + u" ["_s + trim(caption) + u']');
        list.ofAnswers.append(vector > 0 ? positionOfService(list, routine) : 0);
    }
    list.position = -1;
    box.list = list;
}

void offerInterruptTask(InputBox &box, const Sistema61 &sistema, int slot, const QString &stored) {
    constexpr int timeBaseSlot = 7, timeBaseModule = 14;
    const bool compares = !QList{0, 4, timeBaseSlot, 8, 9}.contains(slot);
    if (compares) {
        box.options = {u"Sumar Desde Comparador"_s, u"Sumar Desde Contador"_s};
        box.option = stored.startsWith(u'1');
    }
    if (slot == timeBaseSlot) {
        box.answers = (sistema.Parametros(timeBaseModule) == u"TBM1"
                           ? u"8,16,32,64,128,2048,8192,32768"_s
                           : u"8,16,32,64,32768,65536,131072,262144"_s)
                          .split(u',');
        box.onlyAnswers = true;
    }
    box.list = serviceRoutineList(sistema, {u"<DESACTIVAR LA TAREA VELOZ>"_s,
                                            u"<RENOMBRAR RUTINA DE LA TAREA>"_s,
                                            u"<AGREGAR RUTINA DE LA TAREA>"_s});
    box.list->position = positionOfService(*box.list, mid(stored, 2));
}

// --- From the question to the box, and from the box to the answer

/// A number that a clock counts is shown in decimal.
QString hexadecimalIn(const InputQuestion &question) {
    return isHexadecimal(question.written) && question.argument.isEmpty() ? question.written
                                                                          : QString();
}

InputBox boxFor(const InputQuestion &question, const Sistema61 &sistema) {
    using enum InputMode;
    InputBox box{.prompt = question.prompt, .text = question.proposal};
    switch (question.mode) {
    case Name:
        break;
    case VAR:
        box.options = {u"Un Byte"_s, u"Dos bytes"_s, u"Cuatro Bytes"_s};
        box.fixedCheck = u"Separados"_s;
        break;
    case FLS:
        box.line = {u"Digite el contenido del vector de memoria"_s, question.argument};
        [[fallthrough]];
    case VEC:
        box.number = {u"Cantidad de bytes del arreglo de memoria"_s, question.value};
        break;
    case XTN:
        box.number = {u"Valor de la Dirección Externa"_s, question.value};
        break;
    case CTE:
    case CVL:
        box.number = {.caption = u"Valor de la constante"_s,
                      .value = question.value,
                      .withCharacter = true,
                      .first = question.mode == CVL,
                      .written = hexadecimalIn(question)};
        box.list = timeBaseList(sistema, question.argument);
        break;
    case RUT:
    case FUN:
        box.options = {u"Rutina Interna"_s, u"Módulo Funcional"_s};
        box.option = question.mode == FUN;
        break;
    case TBN:
        box.options = {u"8 Bits"_s, u"16 Bits"_s};
        box.option = question.value > 0;
        break;
    case TAB:
        // A number that is typed as a text would fill the table with the codes of its digits.
        box.number = {.caption = u"Valor a Ubicar en la Celda de la Tabla"_s,
                      .value = question.value,
                      .first = true};
        break;
    case DEF:
        box.line = {u"Digite el Texto a Definir"_s, question.argument};
        break;
    case SEC:
        box.line = {
            .caption = u"Prefijo de la Secuencia"_s, .text = question.argument, .readOnly = true};
        break;
    case TSR:
        box.options = {u"Tarea Previa"_s, u"Tarea Posterior"_s};
        break;
    case NVR:
        box.answers = directVariableNames(sistema);
        break;
    case EVN:
        offerInterrupts(box, sistema);
        break;
    case VLZ:
        offerInterruptTask(box, sistema, question.value, question.argument);
        break;
    case KEY:
        box.buttons = {u"Operando 1"_s, u"Operando 2"_s, u"Operando 3"_s, u"Operando 4"_s};
        box.pressed = [key = question.operandKey](int button) { key(button + 1); };
        break;
    case TXT:
        box.wide = true;
        break;
    }
    return box;
}

InputAnswer answerOf(const InputBox &box, const InputQuestion &question, const Sistema61 &sistema) {
    using enum InputMode;
    constexpr int separateBytes = 8, usualVectorLength = 4;
    InputAnswer answer{.text = box.text,
                       .value = box.number ? box.number->value : question.value,
                       .argument = box.line ? box.line->text : question.argument,
                       .accepted = true};
    switch (question.mode) {
    case VAR:
        answer.value = separateBytes + (1 << box.option);
        break;
    case VEC:
    case FLS:
        if (answer.value < 1)
            answer.value = usualVectorLength;
        break;
    case XTN:
        answer.argument.clear();
        break;
    case CTE:
    case CVL:
        answer.argument = timedConstant(sistema, answer.value, *box.list);
        break;
    case RUT:
    case FUN:
        answer.argument = box.option ? u"FUN"_s : u"RUT"_s;
        break;
    case TBN:
        answer.value = box.option;
        break;
    case TSR:
        answer.argument = box.option ? u"POST"_s : u"PRE"_s;
        break;
    case VLZ:
        if (!answer.text.isEmpty())
            answer.text.prepend(decimal(box.option));
        [[fallthrough]];
    case EVN:
        answer.argument = box.list->text();
        break;
    default:
        break;
    }
    return answer;
}

} // namespace

int writtenNumber(QStringView text) {
    text = text.trimmed();
    return text.startsWith(u'$') ? hexadecimalNumber(text.sliced(1)) : wholeNumber(text);
}

QString writtenLike(QStringView written, int value) {
    constexpr int word = 0xFFFF;
    return isHexadecimal(written) ? u'$' + hexadecimal(value & word) : decimal(value);
}

int typedOver(QStringView written, QStringView typed) {
    typed = typed.trimmed();
    return isHexadecimal(written) && !isHexadecimal(typed) ? hexadecimalNumber(typed)
                                                           : writtenNumber(typed);
}

InputQuestion constantQuestion(InputMode mode, const QString &prompt, const QString &name,
                               const QString &stored) {
    return {.mode = mode,
            .prompt = prompt,
            .proposal = name,
            .value = writtenNumber(stored),
            .argument = stored.contains(u"...") ? stored : QString(),
            .written = stored};
}

QString storedConstant(const InputQuestion &question, const InputAnswer &answer) {
    const bool isSame = answer.value == question.value && answer.argument == question.argument;
    if (isSame && !question.written.isEmpty())
        return question.written;
    return answer.argument.isEmpty() ? writtenLike(question.written, answer.value)
                                     : answer.argument;
}

InputAnswer Inputstr(Prompts &prompts, const Sistema61 &sistema, Marks &marks,
                     const InputQuestion &question) {
    InputBox box = boxFor(question, sistema);
    if (!prompts.fill(box))
        return {.text = {}, .value = question.value, .argument = question.argument};
    Actualizable(marks, u"MEC");
    return answerOf(box, question, sistema);
}

std::optional<OperandChooser::Value> Inputval(Prompts &prompts, const Sistema61 &sistema,
                                              const QString &prompt, int maximum,
                                              const OperandChooser::Value &present) {
    ValueBox box{.prompt = prompt,
                 .value = std::clamp(present.value, 0, std::max(maximum, 0)),
                 .maximum = std::max(maximum, 0)};
    if (present.timeBase) {
        for (int clock = 1; clock <= boxClockCount; ++clock)
            box.timeBases.append(boxClockName(sistema, clock));
        if (*present.timeBase >= 1 && *present.timeBase <= boxClockCount)
            box.timeBase = *present.timeBase - 1;
    }
    if (!prompts.fill(box))
        return {};
    return OperandChooser::Value{box.value,
                                 present.timeBase ? std::optional(box.timeBase + 1) : std::nullopt};
}
