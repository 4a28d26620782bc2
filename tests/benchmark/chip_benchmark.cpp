#include "chip/parts/serial_line.h"
#include "chip/test_chip.h"
#include "platform/text.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

// How much faster than the real one the test chip is, at the usual bus of 2.4576 MHz.

namespace {

/// Waits for timer 1 as the runtime does, and echoes what the SCI has received.
const QString program = uR"(
	ORG	$8000
INICIO_:	MOV	#1,$1E
	LDHX	#2457
	STHX	$23
	CLR	$20
%1
LAZO_:	BRCLR	7,$20,*
	BCLR	7,$20
	STA	$FFFF
	BRCLR	5,$16,LAZO_
	LDA	$18
	STA	$18
	STA	$12
	BRA	LAZO_
	ORG	$FFFE
	DC.W	INICIO_
)"_s;

const QString allModules = uR"(
	STHX	$2E
	LDHX	#1000
	STHX	$31
	MOV	#$1A,$30
	CLR	$2B
	MOV	#$22,$1C
	MOV	#$50,$3E
	MOV	#$20,$3C
	MOV	#2,$19
	MOV	#$40,$13
	MOV	#$0C,$14
	MOV	#$22,$10
)"_s;

double timesRealTime(const QString &setUp) {
    constexpr int seconds = 10, repetitions = 5;
    double best = 0;
    for (int i = 0; i < repetitions; ++i) {
        TestChip chip = TestChip::withProgram(program.arg(setUp));
        chip.setCrystal(9'830'400);
        gp32::SerialLine line(chip.pin("E0"), chip.pin("E1"));
        line.send(QByteArray(seconds * 960, 'U'));
        const std::clock_t start = std::clock();
        chip.run(std::chrono::seconds(seconds));
        best = std::max(best, seconds * double(CLOCKS_PER_SEC) / double(std::clock() - start));
    }
    return best;
}

} // namespace

int main() {
    std::printf("Paced by a timer: %.0f times real time\n", timesRealTime({}));
    std::printf("With PWM, time base, converter, SCI and SPI at work: %.0f times\n",
                timesRealTime(allModules));
}
