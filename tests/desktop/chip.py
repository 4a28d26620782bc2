"""The test chip at the other end of a desktop's serial cable."""

import math
import re
import subprocess

from desktop import wait_for


class Chip:
    """It starts with an image in its flash, as another programmer would have left it there."""

    def __init__(self, desktop, image, pin):
        self._log = desktop.home / "chip.log"
        with self._log.open("w") as log:
            self._process = desktop.start(desktop.build / "bin/gp32", "--image", image, "--serial", "E0,E1",
                                          "--watch", pin, stdin=subprocess.PIPE, stdout=log, text=True)
        port = wait_for("the chip's port", lambda: re.search(r'ZVD_PORTS="1=(.+)"', self.said()))
        desktop.cable.symlink_to(port[1])

    def said(self):
        return self._log.read_text()

    def tell(self, line):
        print(line, file=self._process.stdin, flush=True)

    def see_blinking(self, seconds):
        """From now on, until the pin has kept three levels in a row for that much of the chip's own time."""
        def blinks():
            edges = [float(time) for time in re.findall(r"^([\d.]+) s \w+=[01]$", self.said()[known:], re.M)]
            kept = "".join("y" if math.isclose(end - start, seconds, rel_tol=0.02) else "n"
                           for start, end in zip(edges, edges[1:]))
            return "yyy" in kept

        known = self.said().rindex("\n")
        wait_for(f"the pin to change every {seconds} s", blinks)
