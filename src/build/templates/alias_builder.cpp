#include "build/templates/alias_builder.h"

#include "build/resources/display.h"
#include "build/resources/security_code.h"
#include "build/resources/timers.h"
#include "build/templates/alias_names.h"
#include "build/templates/alias_peripherals.h"
#include "build/templates/conditional_lines.h"
#include "model/configuration/defaults.h"
#include "platform/numbers.h"

namespace {

/// What every chip has. "%" stands for the name in the cell; without one there is no alias.
struct SystemName {
    QStringView alias, real;
    Cell name = {-1, -1};
};

constexpr SystemName systemNames[] = {
    {u"[%]", u"2,FLAG1_", cell::overflowBit},
    {u"%", u"2,FLAG1_", cell::overflowBit},
    {u"[%]", u"1,FLAG1_", cell::flashErasedBit},
    {u"[%]", u"0,FLAG1_", cell::flashWrittenBit},
    {u"[%]", u"6,FLAG0_", cell::coldStartFlag},
    {u"[FRIO_%]", u"7,FLAG0_", cell::coldStartFlag},
    {u"[ARRAN_FRIO]", u"7,FLAG0_"},
    {u"[%]", u"5,FLAG0_", cell::lowVoltageFlag},
    {u"[BAJO_VOLT]", u"5,FLAG0_"},
    {u"[PULSO_%]", u"4,FLAG0_", cell::lowVoltageFlag},
    {u"[CAE_VOLTA]", u"4,FLAG0_"},
    {u"[%B]", u"2,FLAG0_", cell::temporaryBitPrefix},
    {u"[%A]", u"1,FLAG0_", cell::temporaryBitPrefix},
    {u"[COMFLAG]", u"6,FLAG1_"},
    {u"[_ACUMULA_BOOL_]", u"0,FLAG0_"},
    {u"[VERDADERO]", u"[TRUE]"},
    {u"[%0]", u"ACUM0_", cell::temporaryRegisterPrefix},
    {u"[%1]", u"ACUM1_", cell::temporaryRegisterPrefix},
    {u"[%2]", u"ACUM2_", cell::temporaryRegisterPrefix},
    {u"[%3]", u"ACUM3_", cell::temporaryRegisterPrefix},
    {u"[%0]", u"CNTTM0_", cell::localCounterPrefix},
    {u"[%1]", u"CNTTM1_", cell::localCounterPrefix},
    {u"[%]", u"PTICKS_", cell::tickRegister},
    {u"[%]", u"WAVES_", cell::pulseRegister},
    {u"[%]", u"CLOCK_", cell::clockRegister},
    {u"NRZDEVICE", u"NRZDEVICE_"},
    {u"[RUTINA_BACKUP]", u"LOWPBACK_"},
    {u"I2CDEVICE", u"I2CDEVICE_"},
    {u"__NO_SERVICE__", u"NOTINT_"},
    {u"[IRQ_CTRL]", u"INTSCR_"},
    {u"[ TBM_FLAG ]", u"7,TBCR_"},
    {u"[ TBM_ACKN ]", u"3,TBCR_"},
    {u"[TMB_CTRL]", u"TBCR_"},
    {u"[VALOR_CERO]", u"0"},
    {u"[VALOR_UNO]", u"1"},
    {u"[VALOR_DOS]", u"2"},
    {u"[VALOR_TRES]", u"3"},
    {u"[VALOR_CUATRO]", u"4"},
    {u"[VALOR_OCHO]", u"8"},
    {u"[VALOR_DIEZ]", u"10"},
    {u"[VALOR_DIEZYSEIS]", u"16"},
    {u"[VALOR_CIEN]", u"100"},
    {u"[MASCARA_0x0F]", u"15"},
    {u"[MASCARA_0xF0]", u"240"},
    {u"[MASCARA_ESTADOS]", u"63"},
    {u"[_ESTADOS_]", u"ESTAD0_"},
    {u"[%]", u"VSPNT_", cell::displayCounter},
    {u"[%]", u"IVS0H_", cell::formatPointer},
    {u"[SALEA]", u"SALEA_"},
    {u"[SALEB]", u"SALEB_"},
    {u"[SALEC]", u"SALEC_"},
    {u"[SALED]", u"SALED_"},
    {u"[EEPROM_24XX]", u"160"},
    {u"[RTC_DSXX]", u"208"},
    {u"[VALOR_MEDIO_0x7F]", u"127"},
    {u"[VALOR_FINAL_0xFF]", u"255"},
    {u"[FLASH_BUFFER]", u"FSHRAM_"},
    {u"[PUNTOS_DISPLAY]", u"PUNTOS_"},
    {u"[NO_VECTOR]", u"0"},
    {u"[RUTINA_XON]", u"XON_RXD_"},
    {u"[RUTINA_LOADVIS]", u"LOADVISA_"},
    {u"[REG_A_INTERNO]", u"REGA_"},
    {u"[REG_B_INTERNO]", u"REGB_"},
    {u"[REG_C_INTERNO]", u"REGC_"},
    {u"[REG_D_INTERNO]", u"REGD_"},
    {u"[REG_1_INTERNO]", u"REGA_"},
    {u"[REG_2_INTERNO]", u"REGB_"},
    {u"[REG_3_INTERNO]", u"REGC_"},
    {u"[REG_4_INTERNO]", u"REGD_"},
    {u"[ RESET_FLAGS ]", u"SRSR_"},
    {u"[ FLASH_CNT ]", u"CNFLS_"},
    {u"[ DIGTXT_IND ]", u"INDSTR_"},
    {u"[ DIGTXT_FLG ]", u"7,TECSTR_"},
    {u"[CONTROL_ADC]", u"ADCCTRL_"},
    {u"[PARAMS_ADC]", u"ADCPARM_"},
    {u"[PUERTO_A]", u"PORTA_"},
    {u"[PUERTO_B]", u"PORTB_"},
    {u"[PUERTO_C]", u"PORTC_"},
    {u"[PUERTO_D]", u"PORTD_"},
    {u"[PUERTO_E]", u"PORTE_"},
    {u"[PUERTO_F]", u"PORTF_"},
    {u"[PUERTO_G]", u"PORTG_"},
    {u"[PUERTO_P]", u"PORTP_"},
    {u"[SC2_SUMA]", u"SCSUMA_"},
    {u"[TIM1_CHAN0_CONF]", u"CT1SC0_"},
    {u"[TIM1_CHAN1_CONF]", u"CT1SC1_"},
    {u"[TIM2_CHAN0_CONF]", u"CT2SC0_"},
    {u"[TIM2_CHAN1_CONF]", u"CT2SC1_"},
};

void addSystemNames(const Sistema61 &sistema, AliasTable &aliases) {
    aliases.add({}, u" "_s);
    for (const auto &[alias, real, name] : systemNames)
        if (!alias.contains(u'%') || !sistema[name].isEmpty())
            aliases.add(alias.toString().replace(u'%', sistema[name]), real.toString());
    aliases.add(u"[LONGITUD DE PAGINA]"_s, sistema[cell::flashPageLength]);
}

void addNamesOfLibrary(BuildContext &context) {
    addLibraryNames(context.sistema, context.prepared.aliases,
                    Recuperasignacion(context, u"[RECURSOS_ASIGNADOS]"_s));
}

template<void (*add)(const Sistema61 &, AliasTable &)>
void addFrom(BuildContext &context) {
    add(context.sistema, context.prepared.aliases);
}

/// Some look up what stands before them.
constexpr struct NameKind {
    QStringView words; ///< what the user calls them
    void (*add)(BuildContext &);
} nameKinds[] = {
    {u"SISTEMA", addFrom<addSystemNames>},
    {u"TECLADO", addFrom<addKeyboardNames>},
    {u"SECUENCIA", addFrom<addStateBackupNames>},
    {u"DISPLAY", addFrom<addDisplayNames>},
    {u"PUERTO SERIAL", addFrom<addSerialNames>},
    {u"PUERTO SPI", addFrom<addSynchronousNames>},
    {u"PUERTO", addFrom<addPortNames>},
    {u"PUERTO", addFrom<addInputRegisterNames>},
    {u"SISTEMA", addNamesOfLibrary},
    {u"SECUENCIA", addFrom<addSequenceRegisterNames>},
    {u"RELOJ", addFrom<addClockNames>},
    {u"PULSO", addFrom<addPulseNames>},
    {u"VECTOR DE FLASH", addFrom<addFlashVectorNames>},
    {u"PUERTO I2C", addFrom<addI2cNames>},
    {u"PUERTO SC2", addFrom<addSecondSerialNames>},
    {u"PIN", addFrom<addPinNames>},
    {u"TEMPORIZADOR", addFrom<addTimerNames>},
    {u"VARIABLE", addFrom<addVariableNames>},
    {u"VECTOR", addFrom<addRamVectorNames>},
    {u"BANDERA", addFrom<addFlagNames>},
    {u"TABLA", addFrom<addRomTableNames>},
    {u"SECUENCIA", addFrom<addSequenceNames>},
    {u"ESTADO", addFrom<addStateNames>},
    {u"RUTINA", addFrom<addRoutineNames>},
    {u"FUNCION", addFrom<addModuleNames>},
    {u"DEFINICION", addFrom<addDefinitionNames>},
    {u"CONSTANTE", addFrom<addConstantNames>},
    {u"PUERTO I2C", addFrom<addSoftwareI2cNames>},
};

void addNames(BuildContext &context) {
    AliasTable &aliases = context.prepared.aliases;
    aliases.clear();
    for (const auto &[words, add] : nameKinds) {
        aliases.beginKind(words);
        add(context);
    }
}

} // namespace

void Armanombres(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    Pordefecto(sistema, context.libraries);
    if (completeSecurityCode(sistema))
        context.programa.marks.codeIsNew = true;
    Armaplantillas(sistema); // counts the visualizers
    const int variableLength = Cuentalongvariables(sistema);
    addNames(context);
    context.prepared.aliases.add(u"[LONGITUD DE VARIABLES]"_s, decimal(variableLength));
}

AliasTable namesIn(const BuildContext &context, Sistema61 sistema) {
    Prepared prepared;
    BuildContext changed{sistema,       context.programa, prepared,         context.libraries,
                         context.board, context.folders,  context.settings, context.prompts};
    Armaplantillas(sistema); // a program that was never built does not know its display's fields
    addNames(changed);
    return prepared.aliases;
}
