"""From the first start of the installed program and a blank chip to a pin that follows a changed block.

Takes the build folder.
"""

import sys

import steps
from chip import Chip
from desktop import PATIENCE, Desktop, Failure, wait_for

FIRST_OPERAND = (100, 14)  # on a sheet


def a_changed_block_reaches_the_pin(user):
    steps.first_start(user)
    steps.open_sample(user, "01_Parpadeo")
    chip = Chip(user, "B0")
    steps.choose_monitor_cable(user)
    steps.build_with_bootloader(user)
    steps.burn_in_monitor_mode(user, chip)
    chip.see_blinking(0.8)
    chip.move_cable_to_serial_port()

    user.click(at=FIRST_OPERAND, **steps.SHEET)
    user.pick("Banderas de Tiempo", "[PULSO_0.4SEG]")
    user.see(text="G", **steps.PENDING)
    document = next(user.home.glob("*/Zelvatronic/Zvd/01_Parpadeo.Zvd"))
    delivered = document.read_bytes()
    user.command("Archivo", "Guardar")
    wait_for("the document to be saved", lambda: document.read_bytes() != delivered)
    steps.build(user)
    steps.burn(user, "Actualizar Programa en MCU")
    chip.see_blinking(0.2)

    user.command("Archivo", "Salir")
    user.see(text="Desea Salir del Programa ?")
    user.see(window="QMessageBox", text="Aceptar", focused=True)
    user.key("Return")
    if status := user.program.wait(PATIENCE):
        raise Failure(f"The program has ended with {status}.")


with Desktop(sys.argv[1]) as desktop:
    try:
        a_changed_block_reaches_the_pin(desktop)
    except Failure:
        if desktop.program.poll() is None:
            print("On the screen:", *desktop.texts(), sep="\n")
        raise
