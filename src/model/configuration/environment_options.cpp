#include "model/configuration/environment_options.h"

#include "model/configuration/defaults.h"
#include "platform/settings.h"

namespace {

enum class OnReset { FirstValue, Kept };

struct EnvironmentOption {
    Cell place;
    QString key, first;
    OnReset onReset = OnReset::FirstValue;
};

const EnvironmentOption options[] = {
    {cell::askBeforeBurning, u"Dialogo de Grabacion_"_s, u"0"_s},
    {cell::restartButton, u"Zelvatronic Resetactualiza_"_s, u"1"_s},
    {cell::markVersions, u"Zelvatronic Marcaversion_"_s, u"0"_s},
    {cell::modemSignals, u"Zelvatronic Configuramodem_"_s, u"D,R"_s},
    {cell::menuMode, u"Zelvatronic Modomenu_"_s, u"0"_s},
    {cell::oscillatorTrim, u"Zelvatronic Ajuste_Frecuencia_"_s, u"AUTO"_s},
    {cell::linkTime, u"Zelvatronic Tiempo_Enlace_"_s, u"200"_s},
    {cell::showLink, u"Zelvatronic Show_Com_"_s, u"0"_s},
    {cell::burnProgramOnly, u"Zelvatronic Soloprograma_"_s, u"0"_s},
    {cell::saveBeforeBurning, u"Zelvatronic Salvar_Auto_"_s, u"0"_s},
    {cell::monitorFrequency, u"Zelvatronic Frecuencia_Monitor_"_s, u"16000000"_s},
    {cell::powerOffTime, u"Zelvatronic Time_off_"_s, u"1500"_s},
    {cell::showMonitorLink, u"Zelvatronic Show_Common_"_s, u"0"_s},
    {cell::irqVoltageOff, u"Zelvatronic Quitar_Irq_"_s, u"0"_s},
    {cell::monitorToPorts, u"Zelvatronic Monitor_Puertos_"_s, u"0"_s},
    {cell::burnBootloaderOnly, u"Zelvatronic Solo_Bootloader_"_s, u"0"_s},
    {cell::bootloaderRate, u"Zelvatronic Ajuste_Baudios_"_s, u"9600"_s},
    {cell::usbDelay, u"Zelvatronic Retardo_Usb_"_s, u"50"_s},
    {cell::terminalFormat, u"Terminal Serial_Presenta_"_s, u"ASCII"_s},
    {cell::terminalSettings, u"Terminal Serial_Configura_"_s, u"9600,N,8,1"_s},
    {cell::dedicatedPort, u"Puerto Dedicado_"_s, u"0"_s},
    {cell::portNumber, u"Zelvatronic Puerto_Serial_"_s, u"AUTO"_s},
    {cell::firmwareType, u"Zelvatronic Tipo_Bootloader_"_s, u"1 Firmware Externo"_s, OnReset::Kept},
    {cell::portList, u"Zelvatronic Lista_Puertos_"_s, u"1,2,3,4,5,6,7,8"_s},
    {cell::particularOptions, u"Zelvatronic Opciones_Particulares_"_s, u""_s},
    {cell::unifiedMemory, u"Zelvatronic Unificar_Memoria_"_s, u"0"_s},
    {cell::assemblerDelay, u"Zelvatronic Assembler_Timeout"_s, u"100"_s},
    {cell::forcedDelay, u"Zelvatronic Forzar_Usb_"_s, u"0"_s},
    {cell::bootloaderMode, u"Zelvatronic Buscar_Programador"_s, u"0 Búsqueda Automática"_s},
    {cell::userProfile, u"Zelvatronic Perfil_Usuario"_s, u"1 Avanzado"_s, OnReset::Kept},
    {cell::wirelessProgramming, u"Zelvatronic Programador_Inalambrico"_s, u"0"_s, OnReset::Kept},
};

/// Fast tracing belongs to the program; its page only shows it among the options.
void copyFastTracing(Sistema61 &sistema, Cell from, Cell to) {
    sistema.set(to, upper(trim(sistema[from])));
}

void read(Sistema61 &sistema, const QSettings &settings) {
    for (const EnvironmentOption &option : options)
        sistema.set(option.place, setting(settings, option.key, option.first));
    copyFastTracing(sistema, cell::fastTraceMark, cell::fastTracing);
}

void store(Sistema61 &sistema, QSettings &settings) {
    storeEnvironmentOptions(sistema, settings);
    copyFastTracing(sistema, cell::fastTracing, cell::fastTraceMark);
}

void reset(Sistema61 &sistema) {
    for (const EnvironmentOption &option : options)
        if (option.onReset == OnReset::FirstValue)
            sistema.set(option.place, option.first);
    copyFastTracing(sistema, cell::fastTraceMark, cell::fastTracing);
    Deflparams(sistema);
}

} // namespace

void Opcionesentorno(Sistema61 &sistema, QSettings &settings, EnvironmentStep step) {
    switch (step) {
    case EnvironmentStep::Read:
        return read(sistema, settings);
    case EnvironmentStep::Store:
        return store(sistema, settings);
    case EnvironmentStep::Reset:
        return reset(sistema);
    }
}

void storeEnvironmentOptions(const Sistema61 &sistema, QSettings &settings) {
    const bool hasCrystal = sistema[cell::frequencyTrim] == u"XTAL";
    for (const EnvironmentOption &option : options)
        if (!(hasCrystal && option.place == cell::oscillatorTrim)) // it has nothing to trim
            storeSetting(settings, option.key, sistema[option.place]);
}
