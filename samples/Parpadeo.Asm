;PARPADEO: un LED en PTB0, con una resistencia de 1 k a tierra, se enciende y se apaga
;Lo primero que se puede cambiar: VUELTAS_, el tiempo entre un cambio y el siguiente

;El chip para el que es el texto
MCULIB_:	EQU	ZVP32SYS

;*** Registros
PORTB_:		EQU	$01	; lo que sale por PTB0 a PTB7
DDRB_:		EQU	$05	; un 1 hace del pin una salida
CONFIG1_:	EQU	$1F

;*** Constantes
LUZ_:		EQU	0	; bit del pin PTB0
VUELTAS_:	EQU	8	; de 0.1 segundos cada una, con un cristal de 32768 Hz

;*** Variables
		ORG	$0040
CUENTA_:	DS.B	1

;*** Programa
		ORG	$8000
INICIO_:	MOV	#%00000001,CONFIG1_	; sin perro guardián
		LDHX	#$0240			; la pila baja desde el final de la RAM
		TXS
		BSET	LUZ_,DDRB_
LAZO_:		LDA	PORTB_			; cambia la luz
		EOR	#%00000001
		STA	PORTB_
		MOV	#VUELTAS_,CUENTA_
ESPERA_:	JSR	DECIMA_
		DBNZ	CUENTA_,ESPERA_
		BRA	LAZO_

;Espera 0.1 segundos. Sin el PLL hay 8192 ciclos por segundo: 102 vueltas de 8 ciclos
DECIMA_:	LDX	#!102
DECIMA1_:	NOP
		NOP
		NOP
		NOP
		NOP
		DBNZX	DECIMA1_
		RTS

;*** El micro empieza donde dice su vector de arranque
		ORG	$FFFE
		DC.W	INICIO_
