#pragma once

#include "build/remarks/build_remarks.h"
#include "build/remarks/program_survey.h"

// Each looks for one thing that somebody may have meant, but more likely has not, and answers all
// its blocks: the user may leave the first one, and has to hear of the others.

/// A clock whose name tells another time than it takes. Clocks count the turns of a group, so
/// another frequency changes all times of the program. Or a block puts 0 into the counter of a
/// clock, which counts down.
QList<BuildRemark> findUntrueClock(const ProgramSurvey &survey);

/// A timer counts in a variable, and an edge keeps its input in a bit, from one turn to the next.
/// Answers the names of those that more than one block uses so in the same turn, or one block more
/// than once, be it by another operand, or that hold flags, or other blocks' results for a moment,
/// as "[REGTMP0]", or what others count or go by: what they count or find there is wrong. Lines
/// that were copied keep their variables, and all calls of a module use the same ones.
QStringList sharedMemories(const ProgramSurvey &survey);
QList<BuildRemark> findSharedMemory(const ProgramSurvey &survey);

/// A timer, an edge or a count remembers something in a variable, or a block switches one of its
/// flags, where a service writes by itself, as a measure or the code of a key that was given the
/// byte of the flags, or where others count in that byte. Bits that came from there are only read,
/// or switched off, and what comes from time to time may be a count to go on with.
QList<BuildRemark> findOverwrittenPlace(const ProgramSurvey &survey);

/// The edge of an input lasts one turn of the group that reads its port, and the begin or end of a
/// state one of the group that runs it: a block waits for one in a slower group, or counts one in a
/// faster group, or goes on from state to state by it. So it is with a flag that keeps one, or a
/// key, or the tick of a clock, or the end of a count. Or a block counts by a clock that ticks more
/// than once in a turn of its task. An interrupt comes when it likes, so nothing counts an edge
/// there, or one that was found there. And an output that changes with each turn of its task has a
/// pin that a slower group writes.
QList<BuildRemark> findMisreadEdge(const ProgramSurvey &survey);

/// What tells of a key just pressed lasts one turn of the keypad's group, which is several turns of
/// a faster one, or calls of an interrupt: a block counts it there, or a state takes the key that
/// led to it.
QList<BuildRemark> findRepeatedKey(const ProgramSurvey &survey);

/// A block always clears what the system sets for one turn, as the edge of a stop button that two
/// motors share: those that come later in that turn never see it.
QList<BuildRemark> findClearedPulse(const ProgramSurvey &survey);

/// What a delay waits for lasts one turn, or what a block pulses by, or a timer of states is to
/// switch off what it begins with.
QList<BuildRemark> findEndlessDelay(const ProgramSurvey &survey);

/// "When the horn ends, start the motor": to an edge, it also ends when the chip starts.
QList<BuildRemark> findEdgeAtStart(const ProgramSurvey &survey);

/// A block that works when the chip starts, "[ARRANQUE]", stands in an interrupt, or in a state
/// that is not the first one of its sequence: it never works.
QList<BuildRemark> findMissedStart(const ProgramSurvey &survey);

/// A block compares, divides or shows without a sign what the converter or a table gives with one,
/// or makes a pulse of it: to it, -1 is more than any positive number.
QList<BuildRemark> findIgnoredSign(const ProgramSurvey &survey);

/// A block sets a pin, or a field of the display, for nothing, as copied lines do that keep their
/// output: a later one of its sheet, or one of a task that runs later or faster, always sets it
/// anew before any block has looked at it.
QList<BuildRemark> findLostOutput(const ProgramSurvey &survey);

/// A block always gives an output its value, or a state does, and another one switches it off now
/// and then by something that the first one does not know, as a guard does. The first one has the
/// last word, so that is lost, or a pin that a faster group writes and the pulse of a timer go on
/// and off. So it is between a task and an interrupt.
QList<BuildRemark> findContestedOutput(const ProgramSurvey &survey);

/// A state asks when the states of another sequence begin or end, as lines do that were copied from
/// there. Of two sequences one of which runs the other, that may be meant, and so it is when the
/// state changes by that.
QList<BuildRemark> findForeignStateFlag(const ProgramSurvey &survey);

/// A block copies the register of the present state, to show it or to go on there after a power
/// cut, or goes to another one by its number, and only one form of states has their numbers there.
QList<BuildRemark> findUncountedState(const ProgramSurvey &survey);

/// The states of a sequence have blocks, but no selector runs them.
QList<BuildRemark> findIdleSequence(const ProgramSurvey &survey);

/// Nothing calls some routines that have blocks, and no interrupt has them. Functional modules may
/// be there for a library.
QList<BuildRemark> findIdleRoutine(const ProgramSurvey &survey);

/// A sequence begins in a state without blocks, and nothing leads out of it.
QList<BuildRemark> findEmptyStart(const ProgramSurvey &survey);

/// A block calls a routine or a module that has no blocks, as when it was imported without them.
/// Who has switched them off means that.
QList<BuildRemark> findEmptyRoutine(const ProgramSurvey &survey);

/// Two flags are one bit, since their groups have the same variable.
QList<BuildRemark> findSharedFlag(const ProgramSurvey &survey);

/// A block goes back to the previous state of a sequence, which only a call of a state saves, and
/// nothing calls one.
QList<BuildRemark> findUnsavedState(const ProgramSurvey &survey);

/// A state switches something off when it ends, "[FINAL_MOTOR]", but does not come to that: the
/// change stands below, or another sheet orders it and nobody else switches it off.
QList<BuildRemark> findMissedStateEnd(const ProgramSurvey &survey);

/// A task orders a state by a bit that only other states of the sequence switch: it stays on, and
/// what the state itself changes to never comes.
QList<BuildRemark> findHeldState(const ProgramSurvey &survey);

/// A state waits by a delay that keeps its count when the sequence leaves, or finds the last output
/// of its timer above that: the next time it does not wait. Or a timer stands where the program
/// comes only once, at the start, and never ends.
QList<BuildRemark> findSpentDelay(const ProgramSurvey &survey);

/// A timer rests with its conditional block and keeps its count. When that works again, a delay may
/// not wait, as in a machine that was in its manual mode meanwhile: it switches its output on by
/// itself then.
QList<BuildRemark> findResumedTimer(const ProgramSurvey &survey);

/// A block reads a variable, or a name with which new blocks come, "[BITTMPA]", while nothing in
/// the program writes it: there it finds 0 for ever, as in the place of a measure whose converter
/// is off. Or it writes to such a name as it came, and nothing reads that.
QList<BuildRemark> findUnchosenOperand(const ProgramSurvey &survey);

/// A gate, a comparison or a delay has the output with which it came, and no block goes on with its
/// result.
QList<BuildRemark> findUntakenResult(const ProgramSurvey &survey);

/// Some blocks take a variable for a byte, and others for a word. A byte that is written to a word
/// is its high one, and so is what blocks of bytes find there. A word that is written to a variable
/// of one byte also changes the next variable, and so does a queue that is too long for its own.
/// Who uses both bytes by themselves has put the word together.
QList<BuildRemark> findMixedSizes(const ProgramSurvey &survey);

/// The outputs of a port are one byte, and a block of words also takes the byte behind them. That
/// is meant when both ports have lamps which only such blocks set. Behind a count or a code of the
/// system, as "[CONT_RX]", it never is.
QList<BuildRemark> findWordOnSystemByte(const ProgramSurvey &survey);

/// A table has values of one size, and a block reads those of the other.
QList<BuildRemark> findMisreadTable(const ProgramSurvey &survey);

/// A block compares the text of an array that has no 0 behind it, and goes on in what follows.
QList<BuildRemark> findUnendedText(const ProgramSurvey &survey);

/// A block of a task or a state goes by the index register, and none there loads it.
QList<BuildRemark> findUnloadedIndex(const ProgramSurvey &survey);

/// A block of bytes writes the high byte of a timer's register, which then waits for the low one:
/// the pin stays as it is. So a byte goes to a PWM by the name that blocks of words use, or the low
/// byte is written before the high one. Who only reads the high byte of a counter or a capture
/// stops the measuring.
QList<BuildRemark> findHalfRegister(const ProgramSurvey &survey);

/// No block and no data sheet says what a field of a format in use shows. It has the first variable
/// of the program then, which may look like the last digits of the field before it.
QList<BuildRemark> findUnchosenField(const ProgramSurvey &survey);

/// A pin that drives its wire also has the name of an input with a pull-up, which is for a button:
/// an output has got the pin of another signal. Without the pull-up, the program reads its own
/// output.
QList<BuildRemark> findButtonOnOutput(const ProgramSurvey &survey);

/// A block orders a pin that is an input: nothing comes out.
QList<BuildRemark> findOrderedInput(const ProgramSurvey &survey);

/// A block reads an input whose pin was made an output, "4 SALIDA", on the page of the pins: what
/// is connected there is not read, and may be shorted.
QList<BuildRemark> findDrivenInput(const ProgramSurvey &survey);

/// An editable device ends at its first empty line, but its code goes on behind it.
QList<BuildRemark> findCutDevice(const ProgramSurvey &survey);

/// In each of its turns, or by a clock, a task saves the variables or a value that changes by
/// itself, writes two values to one array, erases it, or writes to an EEPROM. The flash stands some
/// thousands of that. A state does so, too, until a button or a timer ends it.
QList<BuildRemark> findWornFlash(const ProgramSurvey &survey);

/// A block asks for the I2C bus for one turn, in which it is hardly ever free, since others always
/// want it. Or it waits until it is free, and those above take it then, or those of a faster group.
QList<BuildRemark> findStarvedTransfer(const ProgramSurvey &survey);

/// One button saves two values in I2C memories. The flag says that the first one is there, and
/// clears the wish for the second one, too, or ends the state that asks for both. Or the flag of
/// the last save clears the wish for the next one before it is seen. Or a block looks at the flag
/// where it may mean any transfer.
QList<BuildRemark> findLostTransfer(const ProgramSurvey &survey);

/// What an I2C transfer lets work when it ends is over in one turn. A button that a block waits for
/// there never comes in it, and a measure goes on changing when the only one is long over.
QList<BuildRemark> findShortBranch(const ProgramSurvey &survey);

/// Digits that were typed, or that a clock chip gives, are a number to the eye: "50" is 80 to a
/// block that compares them with a count or a measure, calculates with them, shows them in decimal
/// or waits for so long. So "14" of a clock is not the 14 that a block was given in decimal, and a
/// count is no hour for it.
QList<BuildRemark> findTypedDigits(const ProgramSurvey &survey);

/// A block adds to a measure where it stands, which is right only if the converter renews it in
/// every turn.
QList<BuildRemark> findCorrectedMeasure(const ProgramSurvey &survey);

/// Two variables are kept in the same bytes of an I2C memory.
QList<BuildRemark> findSharedPlace(const ProgramSurvey &survey);

/// A module takes or answers a word, and the variable of its call has one byte, or the reverse.
QList<BuildRemark> findMisfitArgument(const ProgramSurvey &survey);

/// A module takes more values than its call gives, as when a corrected one has taken its place.
QList<BuildRemark> findMissingArgument(const ProgramSurvey &survey);

/// A block that was told to send no place reaches none in a memory.
QList<BuildRemark> findUnsentPlace(const ProgramSurvey &survey);

/// A task calls a routine that an interrupt also runs, maybe while the task is in its midst. That
/// does harm where blocks of the routine go by what it counts, or both leave it a value to work on.
QList<BuildRemark> findInterruptedRoutine(const ProgramSurvey &survey);

/// A block takes the last result, and a block above it shows one; but in between another one has
/// left its own there.
QList<BuildRemark> findReplacedResult(const ProgramSurvey &survey);
