"""What users do again and again, on a Desktop."""

from desktop import Failure, wait_for

SHEET = {"name": "Picturetsk"}
MESSAGE = {"name": "StatusBar1_4"}
PENDING = {"name": "StatusBar1_2"}  # "G": to be saved; "C", "E": to be built
BURNED = "PROGRAMA GRABADO Y VERIFICADO"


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


def set_value(user, label, value):
    user.click(label=label, kind="StepField")
    user.type(str(value), label=label, kind="StepField")


def choose_monitor_cable(user):
    """A plain adapter at port 1, the usual crystal, and the supply in the user's hand. The adapter is
    said to be slow: unlike a real chip, ours is late whenever a busy machine holds its process back."""
    user.click(text="Abrir el Asistente de Conexión")
    user.click(label="Puerto Serial a Utilizar COM")
    user.click(kind="item", text="1 (")
    user.see(text="=>  COM1")
    user.click(text="Puerto Serial a través de USB")
    set_value(user, "Retardo de Respuesta para USB", 1000)
    user.click(window="frmDialog61", kind="item", text="Monitor")
    set_value(user, "Frecuencia del Cristal XTAL", 32768)
    user.click(text="Apagado / Encendido en Forma Manual")
    user.click(window="frmDialog61", text="Aceptar")
    user.see_no(window="frmDialog61")


def burn_in_monitor_mode(user, chip):
    def obey():
        """Answers the outcome, once there is one."""
        for text, supply in ("Apague la Tarjeta", "off"), ("Encienda la Tarjeta", "on"):
            if user.find(window="QMessageBox", text=text):
                chip.switch(supply)
                user.click(window="QMessageBox", text="Aceptar")
                user.see_no(window="QMessageBox", text=text)
        return user.find(window="BurnConsole", text="Grabar", enabled=True) and user.see(**MESSAGE)["text"]

    user.command("Herramientas", "Modo Monitor")
    user.click(window="BurnConsole", text="Grabar")
    user.click(window="QMessageBox", text="&Sí")
    user.see(window="QMessageBox", text="Apague la Tarjeta")
    expect_burned(wait_for("the end of the burn", obey))
    user.click(window="BurnConsole", text="Salir")
    user.see_no(window="BurnConsole")


def burn(user, button="Quemar Programa en MCU"):
    user.click(text=button)
    expect_burned(user.see(**MESSAGE)["text"])


def expect_burned(message):
    if not message.startswith(BURNED):
        raise Failure(f"The chip has not been burned: {message}")
