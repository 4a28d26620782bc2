"""What each tutorial shows. Takes the build folder, the folder of the movies, and titles if not all."""

import sys
from pathlib import Path

import steps
from chip import Chip
from steps import SHEET
from studio import Studio

# Pixels on a sheet.
LEFT, BLOCK, RIGHT, FIRST_LINE, LINE = 100, 268, 530, 14, 24


def on_sheet(x, line=0):
    return {"at": (x, FIRST_LINE + line * LINE), **SHEET}


def choose(user, label, item):
    user.click(kind="QComboBox", label=label)
    user.film_live(0.6)  # a list ignores a click that comes as soon as it opens
    user.click(kind="item", text=item)


def accept(user):
    user.click(window="frmDialog61", text="Aceptar")
    user.see_no(window="frmDialog61")


def first_program(user):
    user.say("Vamos a hacer parpadear un LED conectado al pin PTB0.")
    user.say("Elija en la caja el dispositivo que copia un bit, y haga clic en la hoja.")
    user.click(label="Dispositivo COPIA de un booleano")
    user.click(**on_sheet(BLOCK))
    user.say("A la izquierda va su entrada. Haga clic en ella y elija un pulso del reloj.")
    user.click(**on_sheet(LEFT))
    user.pick("Banderas de Tiempo", "[PULSO_1.6SEG]")
    user.say("El pin necesita un nombre. Pulse el botón derecho sobre el bloque.")
    user.click(right=True, **on_sheet(BLOCK))
    user.pick("Agregar ...", "Agregar Banderas")
    user.click(window="frmDialog61", text="Salidas")
    user.say("Elija el pin y llámelo LUZ.")
    choose(user, "Seleccione el Puerto", "PORTB0")
    user.click(label="Nombre de la Salida")
    user.type("LUZ", label="Nombre de la Salida")
    accept(user)
    user.say("A la derecha va la salida del bloque: ahora puede ser LUZ.")
    user.click(**on_sheet(RIGHT))
    user.pick("Salidas Digitales", "LUZ")
    user.say("Guarde el programa.")
    user.click(text="Guardar Programa en Disco")
    user.type("Luz", name="fileNameEdit")
    user.key("Return")
    user.see_no(window="QFileDialog")
    user.say("Compílelo. La barra de estado dice cuánta memoria ocupa.")
    steps.build(user)
    user.point(at=(200, 16), **steps.MESSAGE)
    user.say("Ya solo falta grabarlo: vea el tutorial «Grabar y observar».")


def sequence(user):
    steps.open_sample(user, "05_Semaforo")
    user.say("Una secuencia hace una cosa a la vez. Este es el ejemplo del semáforo.")
    user.point(**on_sheet(BLOCK, 1))
    user.say("En cada vuelta de la tarea, este bloque ejecuta el estado presente.")
    user.click(kind="item", text="MODULOS")
    user.say("Cada estado tiene su hoja. CARROS pone las luces y espera.")
    user.point(at=(396, 185), **SHEET)
    user.say("Su último bloque cambia de estado, cuando pasó el tiempo y hay un pedido.")
    user.click(text="Regresar a Instancia Superior")
    user.say("Este botón dibuja la secuencia a partir de esos cambios.")
    user.say("Agreguemos un estado, con el botón derecho sobre la secuencia.")
    user.click(right=True, kind="item", text="SEMAFORO")
    user.pick("Agregar Estado")
    user.type("ALTO", name="Textinput")
    user.key("Return")
    user.click(kind="item", text="070=Alto")
    user.say("En su hoja va lo que debe hacer, y al final el cambio al estado siguiente.")
    user.click(label="Dispositivo CAMBIO de estado")
    user.click(**on_sheet(BLOCK))
    user.click(**on_sheet(RIGHT))
    user.pick("PEATONES")
    user.say("Falta llegar a él: PRECAUCION debe pasar ahora a ALTO.")
    user.click(kind="item", text="067=Precaucion")
    user.click(**on_sheet(RIGHT, 4))
    user.pick("ALTO")
    user.click(text="Regresar a Instancia Superior")
    user.say("El diagrama ya lo muestra. Una secuencia nueva se crea en Agregar, Agregar Módulos al Programa.")


def burning_and_watching(user):
    steps.open_sample(user, "03_Contador")
    chip = Chip(user, "B0", steps.build_with_bootloader(user))
    steps.burn(user)
    user.click(label="Ocultar el Explorador")  # the values of the outputs stand far right
    user.say("Un microcontrolador nuevo recibe el bootloader una vez, en modo monitor: la ayuda dice cómo.")
    user.say("Desde entonces basta un adaptador serial en PTE0 y PTE1. El asistente dice si lo encontró.")
    user.click(text="Abrir el Asistente de Conexión")
    user.point(label="Tipo de Programador Detectado")
    user.film(2000)
    user.click(window="frmDialog61", text="Cancel")
    user.say("Para ver valores, diga antes cuáles debe enviar el programa.")
    user.click(right=True, **on_sheet(BLOCK))
    user.pick("Configurar Trazador")
    user.click(label="Elegir: Velocidad de Bits")
    user.pick("Grupo de 1000")
    choose(user, "Variable Inicial", "[SALIDA_B]")
    choose(user, "Variable Final", "BANDERAS")
    accept(user)
    user.say("Este botón compila el programa, lo graba y lo verifica.")
    steps.burn(user)
    user.point(at=(200, 16), **steps.MESSAGE)
    user.say("El microcontrolador ya trabaja. Ahora pida sus valores.")
    user.click(text="Emulacion de variables")
    user.say("Cada operando muestra su valor. Aquí van pasando piezas frente al sensor.")
    for level in "01" * 12:
        chip.tell("D0=" + level)
        user.film_live(0.4)
    user.say("Con doce piezas la caja está llena: la banda se detiene y el aviso parpadea.")
    user.film_live(2)
    user.click(text="Emulacion de variables")
    user.say("El mismo botón termina el trazado.")


TUTORIALS = {"Un primer programa": first_program,
             "Una secuencia con estados": sequence,
             "Grabar y observar": burning_and_watching}

if __name__ == "__main__":
    build, folder, *titles = sys.argv[1:]
    for title in titles or TUTORIALS:
        with Studio(build) as studio:
            steps.first_start(studio)
            TUTORIALS[title](studio)
            studio.film(3000)
            studio.save(Path(folder, title + ".gif"))
