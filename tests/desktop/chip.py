"""The test chip at the other end of a desktop's serial cable."""

import math
import re
import subprocess

from desktop import wait_for

SCC2, RECEIVER_ON = 0x14, 0x04


class Chip:
    """It starts blank, with the cable on the monitor's pin; or with an image in its flash, as another
    programmer would have left it there, and the cable on its serial port."""

    def __init__(self, desktop, pin, image=None):
        self._cable = desktop.cable
        self._log = desktop.home / "chip.log"
        start = ["--image", image] if image else ["--monitor"]
        with self._log.open("w") as log:
            self._process = desktop.start(desktop.build / "bin/gp32", *start, "--serial", "E0,E1",
                                          "--watch", pin, stdin=subprocess.PIPE, stdout=log, text=True)
        ports = wait_for("the chip's ports", lambda: re.search(r'ZVD_PORTS="(.+)"', self.said()))
        self._ports = re.findall(r"\d=([^,]+)", ports[1])  # the serial port's is the first
        self._cable.symlink_to(self._ports[-1])
        if image:
            wait_for("the bootloader to listen", lambda: self._byte(SCC2) & RECEIVER_ON)

    def move_cable_to_serial_port(self):
        self._cable.unlink()
        self._cable.symlink_to(self._ports[0])

    def said(self):
        return self._log.read_text()

    def tell(self, line):
        print(line, file=self._process.stdin, flush=True)

    def _byte(self, address):
        known = len(self.said())
        self.tell(f"show {address:04X} 1")
        shown = wait_for("the chip to answer", lambda: re.search(r"\w{4}: (\w\w)", self.said()[known:]))
        return int(shown[1], 16)

    def switch(self, supply):
        self.tell(supply)
        self._byte(SCC2)  # it obeys its lines in turn

    def see_blinking(self, seconds):
        """From now on, until the pin has kept three levels in a row for that much of the chip's own time."""
        def blinks():
            edges = [float(time) for time in re.findall(r"^([\d.]+) s \w+=[01]$", self.said()[known:], re.M)]
            kept = "".join("y" if math.isclose(end - start, seconds, rel_tol=0.02) else "n"
                           for start, end in zip(edges, edges[1:]))
            return "yyy" in kept

        known = self.said().rindex("\n")
        wait_for(f"the pin to change every {seconds} s", blinks)
