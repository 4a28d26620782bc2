#pragma once

#include "build/remarks/program_survey.h"

#include <map>

/// Who uses a variable as a byte, which is the high one of a word, and who as a word.
struct SizesUsed {
    static constexpr int converter = -1, service = -2; ///< no blocks, but they write, too
    static constexpr int dataSheet = -3;               ///< no block, but it reads

    int byteWritten = 0, byteRead = 0, wordWritten = 0, wordRead = 0; ///< rows of the first blocks
    int byteCounted = 0;    ///< by a sum or a counter: nobody means the high byte of a word there
    int wordCalculated = 0; ///< it is read to calculate with it, or to show it
    int byteJudged = 0;     ///< read by a block that does not just copy it
    int lowWritten = 0;     ///< the low byte by itself
    int byteKept = 0;       ///< one byte of it goes to a memory, or comes from there
    bool isByteOfDevice = false; ///< a port, the keypad or the display uses one byte of it
    bool isLowRead = false;      ///< the low byte by itself
    bool isLowFilled = false;    ///< as a part of the word, "{{:TOTAL:} + !1}"
    bool isLowCopied = false;    ///< by the block that takes what fits a byte out of a word
    bool isSum = false;          ///< a block calculates it as a word, so it is no pair of bytes
    int channel = 0;             ///< of the converter
    bool isWidened = false;      ///< a byte is copied into the word; another may be its high one
    bool isElsewhere = false;    ///< something gets its address, or goes on from it
    bool isFilled = false;       ///< with an array, a queue or what a device answers
    bool countsTime = false;     ///< of a timer: it belongs to no word
    bool isWritten() const {
        return byteWritten != 0 || wordWritten != 0 || lowWritten != 0 || isFilled;
    }
};
using SizesByVariable = std::map<QString, SizesUsed>;
SizesByVariable sizesUsed(const ProgramSurvey &survey);

/// The one that follows it in the memory; empty: none does.
QString variableBehind(const Sistema61 &sistema, const QString &variable);
