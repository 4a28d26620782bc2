#include "libraries/communication/talking_program.h"
#include "libraries/hmi/hmi_program.h"

TEST(CommunicationRefusals, AChoiceIsServedOrRefused) {
    const auto with = [](Cell place, const char *text) {
        return Settings{{place, QString::fromLatin1(text)}};
    };
    const Cell ports{group::communication, row::normalGroup};
    const Settings free = serialPortAs(7), table = serialPortAs(3), spi = with(ports, "S");
    const Settings ascii = with(cell::serialMode, "0"), flow = with(cell::serialMode, "3"),
                   crc = with(cell::serialCheck, "1010000000000001");
    const Settings sevenBits =
        with(cell::serialDataBits, "7") + with(cell::serialParityFlag, "PARIDAD");
    const Settings bus = with(cell::softwareI2cData, "A2") + with(cell::softwareI2cClock, "A3");
    const Settings emulator = spi + with(cell::spiClockPin, "B0") + with(cell::spiOutputPin, "B1");
    const Settings nrz = with(cell::frameInputPin, "A0") + with(cell::frameInputStart, "DATOS");
    const Settings counter = with(cell::frameCounter, "UNO");
    const std::pair<Settings, const char *> cases[] = {
        {with(ports, "C") + with(cell::serial2Mode, "3"), "UN SOLO PUERTO SERIAL"},
        {with(cell::serialPortsExchanged, "1"), "UN SOLO PUERTO SERIAL"},
        {with(ports, "I"), "VALOR NO VALIDO EN PUERTOS"},
        {free + with(cell::serialPinShared, "1"), "POR EL PIN TXD"},
        {free + with(cell::serialRate, "57600"), "LA VELOCIDAD"},
        {free + with(cell::serialRate, "38400") + crc, "LA VELOCIDAD"},
        {free + with(cell::configRegister2, "00000000"), "LA VELOCIDAD"},
        {free + with(cell::serialDataBits, "7"), "7 BITS CON PARIDAD"},
        {free + sevenBits + with(cell::serialCheck, "0"), "CON 7 BITS"},
        {table + sevenBits + frameTables(u"DOS"_s), "CON 7 BITS"},
        {free + sevenBits + with(cell::serialIdentity, "200"), "UNA IDENTIDAD MAYOR QUE 127"},
        {free + sevenBits + with(cell::serialFinalCharacter, "200"), "VALOR NO VALIDO EN LOS CAR"},
        {free + ascii + with(cell::serialFinalCharacter, "65"), "NO PUEDE SER UN DIGITO HEX"},
        {free + ascii + with(cell::serialModeCharacter, "58")
             + with(cell::serialFinalCharacter, "48"),
         "NO PUEDE SER UN DIGITO HEX"},
        {free + with(cell::serialSharedBuffer, "1") + with(cell::serialDuplex, "1"),
         "UN SOLO BUFFER"},
        {free + crc + with(cell::serialLargest, "254"), "MAXIMO CARACTER A RECIBIR"},
        {free + with(cell::serialIdentity, "65") + with(cell::serialSmallest, "32"),
         "MAXIMO CARACTER A RECIBIR"},
        {free + with({0, row::constants + 2}, "ESTACION") + with({0, row::constants + 3}, "17")
             + with(cell::serialIdentity, "(ESTACION)") + with(cell::serialLargest, "16"),
         "MAXIMO CARACTER A RECIBIR"},
        {free + ascii + with(cell::serialLargest, "57"), "MAXIMO CARACTER A RECIBIR"},
        {free + ascii + with(cell::serialModeCharacter, "36") + with(cell::serialSmallest, "48"),
         "MAXIMO CARACTER A RECIBIR"},
        {free + ascii + sevenBits + with(cell::serialModeCharacter, "200"),
         "VALOR NO VALIDO EN CARACTER PARA CAMBIO"},
        {table + ascii + with(cell::serialModeCharacter, "58") + frameTables(u"58,06"_s),
         "EL CARACTER DE CAMBIO"},
        {free + with(cell::serialMode, "1") + with(cell::serialModeCharacter, "17"), "XON / XOFF"},
        {free + flow + with(cell::serialControlPin, "B3"), "XON / XOFF"},
        {free + flow + crc, "XON / XOFF"},
        {table + flow + frameTables(u"02,06"_s), "XON / XOFF"},
        {table + flow + frameTables(u"19,06"_s), "XON / XOFF"},
        {free + flow + with(cell::serialIdentity, "17"), "LA IDENTIDAD NO PUEDE SER 17"},
        {table, "TABLA DE RECEPCION"},
        {free + frameTables(u"05,06,07,FF"_s), "TRAMAS LIBRES"},
        {serialPortAs(5) + with(cell::serialSmallest, "04 CANTIDAD")
             + with(cell::serialLargest, "06 DATOS"),
         "TRAMAS LIBRES"},
        {serialPortAs(2) + frameTables(u"NADIE"_s), "TABLA DE TRANSMISION"},
        {table + frameTables(u"04,06,06"_s), "TABLA"},
        {table + frameTables(u"07,07"_s), "TABLA"},
        {table + frameTables(u"05,,06"_s), "TABLA DE RECEPCION"},
        {table + frameTables(u"00,06"_s), "TABLA"},
        {table + frameTables(u"06,13"_s), "TABLA"},
        {table + frameTables(u"06,UNO"_s), "TABLA"},
        {table + frameTables(u"05,04,06"_s) + with(cell::serialCommands, "1"), "TABLA"},
        {serialPortAs(4), "VALOR NO VALIDO EN PUERTO SERIAL ASINCRONO"},
        {free + with(cell::serialReceiveLength, "128"),
         "VALOR NO VALIDO EN LONGITUD DEL BUFFER RX"},
        {free + with(cell::serialCheck, "101"), "VALOR NO VALIDO EN DETECCION"},
        {free + with(cell::serialIdentityRegister, "PIDE"), "VALOR NO VALIDO EN REGISTRO DE IDENT"},
        {free + with(cell::serialIdentity, "0X11"), "VALOR NO VALIDO EN CODIGO DE IDENT"},
        {free + with({pinCell::e0, row::outputs}, "LUZ"), "UN PIN DE SERIAL SCI"},
        {free + routineOn(13), "INTERRUPCION DEL SCI"},
        {spi + with(cell::spiRate, "16"), "VALOR NO VALIDO EN TASA"},
        {spi + with(cell::spiControlFlag, "PIDE"), "FALTA ASIGNAR LA LONGITUD"},
        {spi + with(cell::spiMaster, "0") + with({pinCell::d0, row::inputLevels}, "A"),
         "UN PIN DE SPI"},
        {spi + with(cell::spiReceiveLength, "1") + routineOn(10), "INTERRUPCION DEL SPI"},
        {emulator, "FALTA ASIGNAR REGISTRO DE DESPLAZAMIENTO"},
        {emulator + with(cell::spiMaster, "0"), "EL EMULADOR DE SPI"},
        {bus, "FALTA ASIGNAR BANDERA"},
        {bus + with(cell::softwareI2cClock, "A2"), "UN PIN DE I2C"},
        {nrz, "FALTA ASIGNAR EL CONTADOR"},
        {nrz + counter + with(cell::frameInputLength, "21"), "VALOR NO VALIDO EN CANTIDAD"},
        {nrz + counter, "FALTA LLAMAR LA RUTINA NRZDEVICE"},
    };
    for (const auto &[settings, about] : cases)
        EXPECT_THAT(TalkingProgram(settings).build().toStdString(),
                    testing::AllOf(testing::StartsWith("ERROR: "), testing::HasSubstr(about)));
}

TEST(CommunicationRefusals, WhatOnlyTheOtherDirectionUsesDoesNoHarm) {
    const Settings sevenBits{{cell::serialDataBits, u"7"_s}, {cell::serialParityFlag, u"P"_s}};
    for (const Settings &settings :
         {serialPortAs(5) + sevenBits + Settings{{cell::serialFinalCharacter, u"255"_s}},
          serialPortAs(5)
              + Settings{{cell::serialMode, u"0"_s}, {cell::serialFinalCharacter, u"65"_s}},
          serialPortAs(7) + Settings{{cell::serialFinalCharacter, u"65"_s}},
          serialPortAs(5)
              + Settings{{cell::serialMode, u"3"_s}, {cell::serialFinalCharacter, u"17"_s}},
          serialPortAs(6)
              + Settings{{cell::serialSmallest, u"50"_s}, {cell::serialLargest, u"20"_s}}})
        EXPECT_EQ(TalkingProgram(settings).build(), u"Compilacion Exitosa"_s);
}

TEST(CommunicationRefusals, ALineIsNotServedByARoutineThatNobodyRuns) {
    TalkingProgram program({{cell::frameInputPin, u"A4"_s},
                            {cell::frameInputStart, u"DATOS"_s},
                            {cell::frameCounter, u"UNO"_s},
                            {routineName(0), u"VELOZ"_s}});
    program.add(segment::routines, {call(u"NRZDEVICE"_s)});
    EXPECT_EQ(program.build(),
              u"ERROR: NADIE EJECUTA ESTA RUTINA, Y SOLO ELLA LLAMA A NRZDEVICE"_s);
    program.set(routineOn(cell::externalInterrupt.cell));
    EXPECT_EQ(program.build(), u"Compilacion Exitosa"_s);
}

/// He builds what he has drawn so far, or has taken the call out for a while.
TEST(CommunicationRefusals, ARoutineThatNobodyRunsNeedsNoBus) {
    HmiProgram program(u"4,61=A2 4,62=A3 5,61=B2 5,62=B2 7,62=0"_s);
    program.set({{routineName(0), u"LEE_LA_HORA"_s}});
    program.draw(u"MVFF F, F"_s);
    program.draw(u"RDBMKKW B0, 2, 2, [RTC_DSXX], W; LLBM TRUE, I2CDEVICE"_s, segment::routines);
    program.chip().run(100ms);
}

TEST(CommunicationRefusals, ABlockCannotUseADirectionThatIsOff) {
    TalkingProgram program(serialPortAs(5));
    program.add(segment::normalTasks, {increment(u"[CONT_TX]"_s)});
    EXPECT_EQ(program.build(), u"ERROR: FALTA ASIGNAR LA TRANSMISION DEL PUERTO SERIAL"_s);
}
