"""What users do again and again, on a Desktop."""

from desktop import Failure, wait_for

SHEET = {"name": "Picturetsk"}
MESSAGE = {"name": "StatusBar1_4"}
PENDING = {"name": "StatusBar1_2"}  # "G": to be saved; "C", "E": to be built
BURN_ATTEMPTS = 20


def first_start(user):
    user.start_program()
    user.type("Taller", label="Digite el Nombre de su Empresa")
    user.key("Return")
    user.see(kind="item", text="ZVP32SYS.Zvl")
    user.click(window="QFileDialog", text="&Abrir")
    user.see(text="Asistente de Conexión")  # since no programmer has answered
    user.click(window="frmDialog61", text="Cancel")
    user.see_no(window="frmDialog61")


def open_sample(user, name):
    def chosen():  # the list may still be sorting itself
        user.click(window="QFileDialog", kind="item", text=name)
        return user.find(name="fileNameEdit", text=name)

    user.command("Archivo", "Abrir")
    wait_for(f"{name} to be chosen", chosen)
    user.click(window="QFileDialog", text="&Abrir")
    user.see_no(window="QFileDialog")
    wait_for(f"{name} to open", lambda: name in user.see(name="MDIfrmPpal61")["text"])


def build(user):
    """Answers the path of the image."""
    user.click(text='Compilar Programa a "S19"')
    wait_for("the build", lambda: not set("CE") & set(user.see(**PENDING)["text"]))
    return user.program_folder / "X.Sx"


def build_with_bootloader(user):
    user.command("Herramientas", "Pegar Bootloader")
    return build(user)


def burn(user, chip):
    """The link gives up on a chip that is a tenth of a second late: one that is still starting, or whose
    process a busy machine holds back. Then the user burns again."""
    for _ in range(BURN_ATTEMPTS):
        user.click(text="Quemar Programa en MCU")
        message = user.see(**MESSAGE)["text"]
        if user.find(window="BurnConsole"):
            user.click(window="BurnConsole", text="Salir")
            user.see_no(window="BurnConsole")
        if message.startswith("PROGRAMA GRABADO Y VERIFICADO"):
            return chip.tell("reset")  # the order to start is given only once
        print("Burning again:", message)
    raise Failure("The chip could not be burned.")
