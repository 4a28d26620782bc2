"""The installed program on a virtual screen, and a user with mouse and keyboard.

Every step waits for what it needs to see, never for a time: the lookout, a plugin inside the program,
tells what is on the screen. PATIENCE only ends a wait that is in vain.
"""

import contextlib
import json
import os
import socket
import subprocess
import tempfile
import time
from pathlib import Path

PATIENCE = 120  # seconds
PORT_NUMBERS = range(1, 33)

# With one font, and no other, a sheet has the same measures on every machine.
FONTS = """<fontconfig>
  <dir>/usr/share/fonts/truetype/dejavu</dir>
  <cachedir prefix="xdg">fontconfig</cachedir>
  <match><edit name="family" mode="assign" binding="strong"><string>DejaVu Sans</string></edit></match>
</fontconfig>"""

# No keys and no animations of its own.
WINDOW_MANAGER = """<openbox_config xmlns="http://openbox.org/3.4/rc">
  <theme><name>Clearlooks</name><animateIconify>no</animateIconify></theme>
  <mouse><context name="Client">
    <mousebind button="Left" action="Press"><action name="Focus"/><action name="Raise"/></mousebind>
  </context></mouse>
</openbox_config>"""


class Failure(Exception):
    pass


def wait_for(what, look):
    """Answers what `look` finds, as soon as it finds something."""
    end = time.monotonic() + PATIENCE
    while not (found := look()):
        if time.monotonic() > end:
            raise Failure(f"Waited in vain for {what}.")
        time.sleep(0.02)
    return found


def fits(thing, wanted):
    """A text need only begin as wanted; anything else is equal."""
    return all(
        thing.get(key, "").strip().startswith(value) if key in ("text", "label") else thing.get(key) == value
        for key, value in wanted.items())


class Desktop(contextlib.ExitStack):
    """A machine on which the program of a build folder has just been installed, and never run.

    Things on its screen are called by what lookout.cpp says of them: text, name, label, kind, window.
    """

    def __init__(self, build, size=(1366, 768)):
        super().__init__()
        self.build, self.size = Path(build).resolve(), size

    def __enter__(self):
        with contextlib.ExitStack() as undo:
            undo.push(self)
            self.home = Path(self.enter_context(tempfile.TemporaryDirectory(prefix="zvd")))
            self.program_folder = self.home / "programa"
            self.cable = self.home / "cable"  # the only serial port, with nothing at its end yet
            self.environment = {"HOME": str(self.home), "XDG_RUNTIME_DIR": str(self.home),
                                "LANG": "C.UTF-8", "PATH": os.environ["PATH"],
                                "DBUS_SESSION_BUS_ADDRESS": "disabled:",
                                "FONTCONFIG_FILE": self._write("fonts.conf", FONTS)}
            self.run("cmake", "--install", self.build, "--prefix", self.home / "usr")
            self._start_screen()
            undo.pop_all()
        return self

    # --- Processes

    def run(self, *command):
        return subprocess.run(command, env=self.environment, check=True, stdout=subprocess.PIPE).stdout

    def start(self, *command, **options):
        """The process ends with the desktop."""
        process = self.enter_context(subprocess.Popen(command, cwd=self.home, **{"env": self.environment, **options}))
        self.callback(process.terminate)
        return process

    def _write(self, name, text):
        (self.home / name).write_text(text)
        return str(self.home / name)

    def _start_screen(self):
        # -r: a key that a busy machine releases late must not repeat.
        screen = self.start("Xvfb", "-displayfd", "1", "-screen", "0", "%dx%dx24" % self.size, "-dpi", "96",
                            "-r", "-noreset", "-nolisten", "tcp",
                            stdout=subprocess.PIPE, text=True)
        if not (number := screen.stdout.readline().strip()):
            raise Failure("Xvfb did not start.")
        self.environment["DISPLAY"] = ":" + number
        self.start("openbox", "--config-file", self._write("openbox.xml", WINDOW_MANAGER),
                   "--startup", "touch managed", stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        wait_for("the window manager", (self.home / "managed").exists)

    def start_program(self):
        lookout = self.home / "lookout"
        # Every number is named, so that the search for a programmer opens no device of this machine.
        ports = ",".join(f"{n}={self.cable if n == 1 else self.home / 'nothing'}" for n in PORT_NUMBERS)
        self.program = self.start(self.home / "usr/bin/zvd", env={
            **self.environment, "ZVD_FOLDER": str(self.program_folder), "ZVD_PORTS": ports,
            "QT_QPA_PLATFORM": "xcb", "QT_PLUGIN_PATH": str(self.build / "plugins"),
            "QT_QPA_GENERIC_PLUGINS": f"lookout:{lookout}"})
        line = self.enter_context(socket.socket(socket.AF_UNIX))
        wait_for("the program to start", lambda: line.connect_ex(str(lookout)) == 0)
        line.settimeout(PATIENCE)
        self._lookout = line, self.enter_context(line.makefile("rb"))

    # --- Looking

    def scene(self):
        line, answers = self._lookout
        line.sendall(b"\n")
        if not (answer := answers.readline()):
            raise Failure(f"The program has ended, with {self.program.wait(PATIENCE)}.")
        return json.loads(answer)

    def find(self, **wanted):
        """The thing that fits best, or None. While the program is at work nothing is ready."""
        scene = self.scene()
        found = [] if scene["busy"] else [thing for thing in scene["things"] if fits(thing, wanted)]
        return min(found, key=lambda thing: (len(thing["text"]), thing["box"]), default=None)

    def see(self, **wanted):
        return wait_for(wanted, lambda: self.find(**wanted))

    def see_no(self, **unwanted):
        wait_for(f"{unwanted} to go", lambda: not any(fits(t, unwanted) for t in self.scene()["things"]))

    def texts(self):
        """All that can be read, for the report of a failure."""
        return sorted({(thing["window"], thing["text"]) for thing in self.scene()["things"] if thing["text"]})

    # --- Mouse and keyboard

    def point(self, at=None, **wanted):
        """At the middle of a thing, or `at` pixels from its corner, until it has felt the pointer there."""
        def arrived():
            if not (thing := self.find(enabled=True, **wanted)):
                return None
            x, y, width, height = thing["box"]
            dx, dy = at or (width // 2, height // 2)
            place = [x + dx, y + dy]
            if thing["pointed"] and self.scene()["pointer"] == place:
                return place
            # In two steps: a window that has appeared under the pointer may not know of it.
            self.run("xdotool", "mousemove", str(place[0] - 1), str(place[1]), "mousemove", *map(str, place))
            return None
        return wait_for(f"the pointer to reach {wanted}", arrived)

    def click(self, at=None, right=False, **wanted):
        self.point(at, **wanted)
        self.press(right)

    def press(self, right):
        before = self.scene()["presses"]
        self.run("xdotool", "click", "--delay", "0", "3" if right else "1")
        wait_for("the click", lambda: (scene := self.scene())["presses"] > before and not scene["pressing"])

    def pick(self, *items):
        """In the open menu, and on through its submenus."""
        for item in items:
            self.click(window="QMenu", kind="item", text=item)

    def command(self, menu, *items):
        self.click(window="MDIfrmPpal61", kind="item", text=menu)
        self.pick(*items)

    def key(self, *keys):
        self.run("xdotool", "key", *keys)

    def type(self, text, **field):
        """Over what the field holds, when it has the keyboard."""
        self.see(focused=True, **field)
        self.key("ctrl+a")
        self.run("xdotool", "type", text)
        wait_for(f"{text} in {field}", lambda: (self.find(focused=True, **field) or {"text": ""})["text"].upper()
                 == text.upper())
