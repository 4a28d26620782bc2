;Escriba aquí qué hace el programa y qué se conecta a cada pin

;El chip para el que es el texto
MCULIB_:	EQU	ZVP32SYS

;*** Registros
PORTA_:		EQU	$00
PORTB_:		EQU	$01
PORTC_:		EQU	$02
PORTD_:		EQU	$03
DDRA_:		EQU	$04	; un 1 hace del pin una salida
DDRB_:		EQU	$05
DDRC_:		EQU	$06
DDRD_:		EQU	$07
PORTE_:		EQU	$08
DDRE_:		EQU	$0C
PUEA_:		EQU	$0D	; un 1 conecta la resistencia del pin a +5 V
PUEC_:		EQU	$0E
PUED_:		EQU	$0F
CONFIG2_:	EQU	$1E
CONFIG1_:	EQU	$1F

;*** Variables: la RAM va de $0040 a $023F, y la pila ocupa el final
		ORG	$0040

;*** Programa: la memoria flash va de $8000 a $FDFF
		ORG	$8000
INICIO_:	MOV	#%00000001,CONFIG1_	; sin perro guardián
		LDHX	#$0240
		TXS
LAZO_:		NOP				; aquí va lo que el micro repite
		BRA	LAZO_

;*** Vector de arranque
		ORG	$FFFE
		DC.W	INICIO_
