#include "libraries/services/service_program.h"
#include "support/image.h"

// No setting is taken and ignored: it works, or the build says why not.

namespace {

const Settings oneChannel{{{group::converter, row::normalGroup}, u"1"_s},
                          {{0, row::converter}, u"CONT"_s}};
const Settings freeTimer = timerAt(2, u"1"_s);
const Settings compareTask = freeTimer + channelAs(2, 0, Channel::Compare) + routineOn(7);
const Settings withArray = flashService + arrayOf(u"MEMORIA"_s, u"4:"_s);

Settings one(Cell cell, const char *text) {
    return {{cell, QString::fromLatin1(text)}};
}

QString resultOf(const Settings &settings, const QList<TestBlock> &blocks = {},
                 int segment = segment::normalTasks) {
    ServiceProgram program;
    program.variable(u"CONT"_s);
    program.set(settings);
    program.add(segment, blocks);
    return program.build();
}

} // namespace

TEST(ServiceSettings, ThatCannotWorkAreRefusedInWords) {
    using namespace pinCell;
    const Cell lock = cell::flashLock, reserved = cell::initialDataLength;
    const struct {
        Settings settings;
        const char *text;
    } cases[] = {
        {oneChannel + one({1, row::converter + 1}, "2"),
         "MUY CORTO PARA EL CANAL ANALOGO (CANAL ADC-0, CONT)"},
        {oneChannel + one({4, row::converter}, "CONT") + one({6, row::converter}, "255")
             + one({7, row::converter}, "255"),
         "EN LA MISMA VARIABLE (CANAL ADC-1, CONT)"},
        {oneChannel + one({0, row::converter}, "NADIE"),
         "NO EXISTE EL NOMBRE QUE TIENE EL CANAL ANALOGO (CANAL ADC-0, NADIE)"},
        {oneChannel + withArray + one({0, row::converter}, "MEMORIA"),
         "EL CANAL ANALOGO NECESITA UNA VARIABLE (CANAL ADC-0, MEMORIA)"},
        {oneChannel + one({0, row::converter + 1}, "CONT"),
         "EL CANAL ANALOGO NECESITA UN ARREGLO DE FLASH (CANAL ADC-0, CONT)"},
        {oneChannel + withArray + one({0, row::converter + 1}, "MEMORIA"),
         "(CANAL ADC-0, MEMORIA)"},
        {oneChannel + one({2, row::converter}, "9") + one({2, row::converter + 1}, "9"),
         "PUNTO ALTO"},
        {oneChannel + one({3, row::converter}, "2457"),
         "VALOR A PRESENTAR VA DE 0 A 255 (CANAL ADC-0)"},
        {oneChannel + one({1, row::converter}, "128"), "INTEGRACIONES"},
        {oneChannel + one({b0, row::inputLevels}, "BOTON"), "EL PIN YA TIENE OTRO USO (B0)"},
        {freeTimer + channelAs(2, 1, Channel::Toggle) + one({d0 + 7, row::outputs}, "LUZ"),
         "OTRO USO (D7)"},
        {one({d0 + 4, row::outputs}, "LUZ") + one(cell::lowVoltageBit, "D4")
             + one({group::inputPorts, row::normalGroup}, "Z"),
         "OTRO USO (D4)"},
        {freeTimer + channelAs(2, 1, Channel::Pwm) + one({d0 + 7, row::inputLevels}, "BOTON")
             + one({d0 + 7, row::pinNatures}, "1 ENTRA PULL"),
         "OTRO USO (D7)"},
        {oneChannel + clockOf(400'000), "MUY LENTO PARA EL CONVERSOR"},
        {flashService + clockOf(900'000), "MUY LENTO PARA GRABAR LA FLASH"},
        {flashService + one(cell::configRegister1, "00100001"), "(LVI)"},
        {flashService + one(cell::configRegister1, "00010001"), "(LVI)"},
        {flashService + clockOf(1'000'000) + one(cell::configRegister1, "10000000"),
         "ANTES DE QUE TERMINE EL BORRADO"},
        {flashService + one(cell::flashWriteCycles, "256"), "DE 0 A 255"},
        {withArray + arrayOf(u"OTRO"_s, u"1:"_s, 1) + one(reserved, "128"),
         "PAGINAS ENTERAS DE 128 BYTES (OTRO)"},
        {arrayOf(u"LARGO"_s, u"65::"_s) + one(reserved, "128"), "(LARGO)"},
        {withArray + one(reserved, "200"), "DEBE SER UN MULTIPLO DE 128"},
        {one(lock, "SI"), "EL BLOQUEO DE LA FLASH DEBE"},
        {withArray + one(lock, "00"), "EL BLOQUEO DE LA FLASH DEBE"},
        {one(lock, "1") + one(cell::onlineProgramming, "5"), "UNA FLASH BLOQUEADA"},
        {one(cell::bootloaderRate, "115200") + one(cell::onlineProgramming, "5"),
         "BAUDIOS DEL BOOTLOADER. ELIJA OTROS EN EL ASISTENTE DE CONEXION"},
        {channelAs(2, 0, Channel::Pwm), "MODULO DESACTIVADO (TEMPORIZADOR 2, CANAL 0)"},
        {routineOn(9), "MODULO DESACTIVADO (TEMPORIZADOR 2)"},
        {routineOn(5), "MODULO DESACTIVADO (TEMPORIZADOR 1, CANAL 1)"},
        {routineOn(17), "MODULO DESACTIVADO (MODULO TBM)"},
        {routineOn(16), "MODULO DESACTIVADO (CONVERSOR"},
        {routineOn(3) + clockOf(2'000'000), "MODULO DESACTIVADO (PLL)"},
        {routineOn(3) + one(cell::onlineProgramming, "5"), "EL PLL NO PUEDE TENER UNA RUTINA"},
        {freeTimer + channelAs(2, 1, Channel::Pwm) + one(timerCell(timer::buffered0, 2), "1"),
         "BUFERIZADO"},
        {freeTimer + channelAs(2, 0, Channel::CaptureBoth)
             + one(timerCell(timer::buffered0, 2), "1"),
         "BUFERIZADO"},
        {freeTimer + channelAs(2, 0, Channel::Pwm) + one(timerCell(timer::buffered1, 2), "1"),
         "BUFERIZADO"},
        // They would reach into other bits of the channel's register.
        {freeTimer + channelAs(2, 0, Channel::Pwm) + one(timerCell(timer::buffered0, 2), "2"),
         "VALOR NO VALIDO EN COMPARACION - PWM BUFERIZADOS (0, 1) (2)"},
        {freeTimer + channelAs(2, 1, Channel::Pwm)
             + one(timerCell(timer::captureEdge1 + 1, 2), "7"),
         "VALOR NO VALIDO EN CONMUTACION, BORRADO, ACTIVACION (0, 1, 2, 3) (7)"},
        {freeTimer + channelAs(2, 1, Channel::CaptureBoth)
             + one(timerCell(timer::captureEdge1, 2), "0"),
         "VALOR NO VALIDO EN ASCENDENTE, DESCENDENTE, FLANCO (1, 2, 3) (0)"},
        {one(timerCell(timer::use0, 1), "3"), "VALOR NO VALIDO EN APAGADO, CAPTURA, COMPARACION"},
        {one(cell::tracePin, "A3") + one({group::tracing, row::fastGroup}, "1")
             + one({group::tracing, row::normalGroup}, "X"),
         "EL RECURSO DEBE ESTAR EN UN SOLO GRUPO DE TAREAS, Y ESE GRUPO DEBE EXISTIR (TRAZADO)"},
        {timerAt(2, u"1000"_s, u"3"_s), "NO PUEDE DAR ESA FRECUENCIA"},
        {timerAt(2, u"20000"_s, u"64"_s), "NO PUEDE DAR ESA FRECUENCIA"},
        {timerAt(2, u"0.7"_s, u"64"_s), "NO PUEDE DAR ESA FRECUENCIA"},
        {timerAt(1, u"50"_s), "NO PUEDE TENER OTRA FRECUENCIA"},
        {compareTask + fastTaskOn(2, 1, u"07:0640:000100:000020"_s), "NO PUEDE DAR ESA FRECUENCIA"},
        {one(cell::sampler, "4 TIM1=VARIABLE=>TIMVARH_") + one(cell::scanFrequency, "30")
             + one({group::frequency, row::normalGroup}, "10"),
         "NO PUEDE DAR ESA FRECUENCIA"},
        {compareTask + fastTaskOn(2, 1, u"07:0640:000038:001000"_s) + timerAt(2, u"50"_s),
         "SU CANAL YA TIENE OTRO USO"},
        {compareTask + fastTaskOn(2, 1, u"07:0640:000038:001000"_s)
             + one(timerCell(timer::togglesAtOverflow0, 2), "1"),
         "SU CANAL YA TIENE OTRO USO"},
        {one(cell::sampler, "3 COMPARA TIM2=>1=>0") + channelAs(2, 0, Channel::Compare),
         "SU CANAL YA TIENE OTRO USO"},
        {compareTask + fastTaskOn(2, 1, u"07:0020:000122:010000"_s), "DEMASIADO RAPIDA"},
        {timerAt(2, u"10000"_s) + routineOn(9) + fastTaskOn(2, 0, u"09:0010:000245:010000"_s),
         "DEMASIADO RAPIDA"},
        {timerAt(2, u"25000"_s) + routineOn(9), "OCUPAN TODO EL TIEMPO"},
        {timerAt(2, u"1000"_s) + routineOn(9) + fastTaskOn(2, 0, u"09:0080:003072:000100"_s),
         "FRECUENCIAS DISTINTAS (TEMPORIZADOR 2)"},
        {compareTask + channelAs(2, 1, Channel::Compare)
             + one({8, row::interruptVectors}, "ATENDER0")
             + fastTaskOn(2, 1, u"07:0640:000038:001000"_s)
             + fastTaskOn(2, 2, u"08:0640:000019:002000"_s),
         "NO PUEDE ATENDER OTRA INTERRUPCION (ATENDER0)"},
        {one(cell::sampler, "12"), "NO EXISTE EL MUESTREADOR 12"},
        {one(cell::sampler, "TIMER"), "NO EXISTE EL MUESTREADOR TIMER"},
        {one(cell::sampler, "6 ASCENDENTE=>C0") + one({c0, row::outputs}, "LUZ"), "OTRO USO (C0)"},
        {one(cell::sampler, "6 ASCENDENTE=>E5"), "NO TIENE ESE PIN O PUERTO (E5)"},
        {one(inRows(cell::portAddress, 5), "0009"), "NO TIENE ESE PIN O PUERTO (F)"},
        {one({group::inputPorts, row::fastGroup}, "A,F"), "NO TIENE ESE PIN O PUERTO (F)"},
        {one({a0, row::inputLevels}, "BOTON") + one({a0, row::pinCodes}, "2 (0 / N / P)"),
         "BARRA SU PUERTO (A0)"},
        {one({c0, row::outputs}, "LUZ") + one({c0, row::pinCodes}, "1 (0 / P / N)"),
         "BARRA SU PUERTO (C0)"},
        {one({e0, row::pinNatures}, "1 ENTRA PULL"), "NO TIENEN PULL UP (E0)"},
        {one({group::timing, row::fastGroup}, "0 SOLO BASES DE TIEMPO"), "UN SOLO GRUPO DE TAREAS"},
        {one({group::converter, row::slowGroup}, "1"), "ESE GRUPO DEBE EXISTIR (CONVERSOR"},
        {flashService + one({group::flash, row::fastGroup}, "1"), "DEBE EXISTIR (FLASH)"},
        {one(cell::secondClockPeriod, "256"), "DIVISOR ENTRE 1 Y 255 (RELOJ 2)"},
        {one({group::timing, row::normalGroup}, "4 PULSOS DESDE CADA"),
         "DIVISOR ENTRE 1 Y 255 (RELOJ 4)"},
        {clockOf(8'300'000), "EL BUS LLEGA HASTA 8.2 MHZ"},
        {one(cell::crystal, "4000000"), "UN CRISTAL DE 30 A 100 KHZ"},
        {one(cell::configRegister2, "0000002"), "OCHO DIGITOS BINARIOS"},
        {one(cell::filteredNormalPorts, "SI"), "VALOR NO VALIDO EN PUERTOS FILTRADOS"},
        {one(cell::integrityBytes, "SI"), "BYTES DE INTEGRIDAD (#LP) (SI)"},
        {one(cell::startDelay, "MEDIO"), "/ RETARDO DE ARRANQUE ( mS ) (MEDIO)"},
        {one(timerCell(timer::prescaler, 1), "DOS"), "VALOR NO VALIDO EN DIVISION DE FRECUENCIA"},
        {one({group::converter, row::normalGroup}, "SI"), "VALOR NO VALIDO EN ENTRADAS ANALOGAS"},
        {one(cell::ramOffset, "-1"), "VALOR NO VALIDO EN DESPLAZAMIENTO DE RAM"},
        {one(cell::integrityBytes, "300LP"), "BYTES DE INTEGRIDAD (#LP) (300LP)"},
        {one(cell::stackLength, "70000"), "LONGITUD DE PILA EN RAM (70000)"},
    };
    for (const auto &[settings, text] : cases)
        EXPECT_THAT(resultOf(settings).toStdString(),
                    testing::AllOf(testing::StartsWith("ERROR: "), testing::HasSubstr(text)));
}

TEST(ServiceSettings, ARateOfTheBootloaderConcernsNobodyElse) {
    for (const char *mode : {"0", "1"})
        EXPECT_EQ(resultOf(one(cell::bootloaderRate, "115200") + one(cell::onlineProgramming, mode)
                           + one(cell::programmingPin, "A0")),
                  u"Compilacion Exitosa")
            << mode;
}

/// Whatever the setting says.
TEST(ServiceSettings, TheStackHasWhatTheProgramNeeds) {
    for (const auto &[settings, bytes] :
         {std::pair(Settings(), 16), {routineOn(2), 40}, {flashService, 40}})
        for (const char *asked : {"0", "39", "60"}) {
            ServiceProgram program(settings + one(cell::stackLength, asked));
            const int ramEnd = 0x240, reserved = std::max(bytes, atoi(asked));
            EXPECT_EQ(program.chip().address(u"PILA_"_s), ramEnd - reserved) << asked;
        }
}

TEST(ServiceSettings, AnOscillatorBetweenTheMultiplesOfTheCrystalIsRefused) {
    ServiceProgram program(one(cell::oscillator, "8000000"));
    program.bench.prompts.cancel();
    EXPECT_THAT(program.build().toStdString(), testing::HasSubstr("POR DEBAJO DE 30 KHZ"));
}

TEST(ServiceSettings, BlocksWithoutTheirServiceAreShown) {
    const QString always = u"[VERDADERO]"_s, source = u"F CONT"_s, array = u"M MEMORIA"_s;
    const Settings edge = one({pinCell::a0, row::inputRises}, "SUBE");
    const struct {
        Settings settings;
        TestBlock block;
        const char *text;
        int segment = segment::normalTasks;
    } cases[] = {
        {edge, countWhile(u"SUBE"_s, u"CONT"_s), "BARRA SU PUERTO (A0)"},
        {edge, countWhile(u"SUBE_N"_s, u"CONT"_s), "BARRA SU PUERTO (A0)"},
        {one(inRows(cell::firstClock, 3), "MINUTO"), countWhile(u"[MINUTO]"_s, u"CONT"_s),
         "(RELOJ 4)"},
        {{}, countWhile(u"[CAE_VOLTA]"_s, u"CONT"_s), "PIN DE DETECCION DE BAJO VOLTAJE"},
        {{{cell::lowVoltageBit, u"D4"_s}, {{group::inputPorts, row::fastGroup}, u"Z"_s}},
         countWhile(u"[CAE_VOLTA]"_s, u"CONT"_s),
         "ESTA TAREA ES MAS LENTA"},
        {{}, countWhile(u"[FLASH_ESCRITA]"_s, u"CONT"_s), "FALTA CONFIGURAR"},
        {arrayOf(u"MEMORIA"_s, u"4:"_s), flashBlock(always, {}, u"K 0"_s, array),
         "FALTA CONFIGURAR"},
        {withArray, flashBlock(always, source, u"K 5"_s, array), "QUEPAN LOS DATOS (MEMORIA)"},
        {withArray, flashBlock(always, source, u"K 0"_s, array), "MAYOR QUE CERO"},
        {withArray, flashBlock(always, source, u"K 1"_s, u"M CONT"_s), "DEBE SER UN ARREGLO"},
        {flashService + arrayOf(u"MEMORIA"_s, u"(9000):"_s),
         flashBlock(always, {}, u"F CONT"_s, array), "DEBE SER UN ARREGLO"},
        {withArray + routineOn(2), flashBlock(always, source, u"K 1"_s, array),
         "DESDE UNA INTERRUPCION", segment::routines},
        {one(cell::configRegister1, "00100001"), call(u"[RUTINA_BACKUP]"_s), "(LVI)"},
    };
    for (const auto &[settings, block, text, segment] : cases)
        EXPECT_THAT(resultOf(settings, {block}, segment).toStdString(), testing::HasSubstr(text));
}

TEST(ServiceSettings, EachChangesTheImage) {
    using namespace pinCell;
    const Settings pins{{{group::inputPorts, row::fastGroup}, u"A"_s},
                        {{group::outputPorts, row::fastGroup}, u"A"_s},
                        {{a0, row::inputLevels}, u"BOTON"_s},
                        {{a0 + 1, row::outputs}, u"LUZ"_s},
                        {{b0, row::outputs}, u"RELE"_s}};
    const Settings field = oneChannel + flashService + arrayOf(u"PUNTOS"_s, u"8:"_s);
    const Settings pwm = timerAt(2, u"1000"_s) + channelAs(2, 0, Channel::Pwm);
    const struct {
        Settings settings;
        Cell cell;
        const char *text;
    } cases[] = {
        {pins, {a0, row::pinCodes}, "2"},
        {pins, {a0 + 1, row::pinCodes}, "1"},
        {pins, {a0 + 1, row::pinCodes}, "4"},
        {pins, {b0, row::pinCodes}, "4"},
        {oneChannel, {group::converter, row::normalGroup}, "0"},
        {oneChannel, {1, row::converter}, "2"},
        {oneChannel, {1, row::converter + 1}, "1"},
        {oneChannel + one({3, row::converter}, "100"), {2, row::converter}, "200"},
        {oneChannel + one({3, row::converter + 1}, "5"), {2, row::converter + 1}, "10"},
        {field, {0, row::converter + 1}, "PUNTOS"},
        {field + one({0, row::converter + 1}, "PUNTOS"), cell::scalingFlag, "ABIERTA"},
        {withArray, cell::flashEraseCycles, "9"},
        {withArray, cell::flashWriteCycles, "9"},
        {withArray, cell::initialDataLength, "256"},
        {arrayOf(u"MEMORIA"_s, u"4:"_s), cell::initialDataLength, "128"},
        {withArray, cell::flashLock, "1"},
        {withArray + one(cell::flashLock, "1"), cell::flashLock, "F0"},
        {{}, cell::securityCode, "FEDCBA9876543210FEDC"},
        {pwm, timerCell(timer::buffered0, 2), "1"},
        {pwm, timerCell(timer::prescaler, 2), "2"},
        {compareTask + fastTaskOn(2, 1, u"07:0640:000038:001000"_s), cell::oscillator, "19660800"},
    };
    const auto imageOf = [](const Settings &settings) {
        ServiceProgram program(one(cell::securityCode, "0123456789ABCDEF0123"));
        program.variable(u"CONT"_s);
        program.set(one({0, row::flags}, "CONT") + one({4, row::flags}, "ABIERTA") + settings);
        EXPECT_EQ(program.build(), u"Compilacion Exitosa");
        return assembleProgram(program.compiler.code()).records;
    };
    for (const auto &[settings, cell, text] : cases)
        EXPECT_FALSE(imageOf(settings) == imageOf(settings + one(cell, text)))
            << cell.cell << ',' << cell.row << ' ' << text;
}

TEST(ServiceSettings, TheClockIsTheChips) {
    // The range of this PLL would be 256; the bus divider is no choice.
    ServiceProgram program(one(cell::oscillator, "19628032") + one(cell::busDivider, "8")
                           + one(cell::serialNumber, "A-17"));
    TestChip chip = program.chip();
    chip.runTo(u"LAZO_"_s);
    EXPECT_EQ(chip.busFrequency(), 19'628'032 / 4);
    EXPECT_EQ(program.sistema[cell::busFrequency], u"4907008");
    EXPECT_TRUE(program.code().contains(u"\n;Serie: A-17\n"_s));
}

TEST(ServiceSettings, TheCauseOfTheResetCanBeReadAgain) {
    for (const char *detection : {"", "8P"}) {
        ServiceProgram program(one(cell::integrityBytes, detection));
        TestBlock copy = setByte(program.variable(u"CAUSA"_s), 0);
        copy.instruction = u"MVFFNNNN_"_s;
        copy.operands[0] = u"FE [ RESET_FLAGS ]"_s;
        program.add(segment::fastTask(0), {copy});
        TestChip chip = program.chip();
        chip.run(100ms);
        EXPECT_EQ(chip.byte(u"DAT00_"_s), 0x80);
        chip.reset();
        chip.run(100ms);
        EXPECT_EQ(chip.byte(u"DAT00_"_s), 0x40);
    }
}
