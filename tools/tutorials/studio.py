"""A desktop that films what its user does, with a pointer and a line of text, as an animated GIF."""

import textwrap
import time

from PIL import Image, ImageChops, ImageDraw, ImageFont, ImageGrab

from desktop import Desktop, Failure

SCREEN = (1024, 680)
TITLE_BAR, TEXT_BAND = 19, 72  # pixels: cut off above, and added below
LARGEST_FILE = 1_000_000
FONT = ImageFont.truetype("DejaVuSans.ttf", 22)
BAND, RING = "#1f3a5f", "#ff8c00"
ARROW = [(0, 0), (0, 23), (6, 18), (10, 27), (14, 25), (10, 17), (17, 17)]

# Milliseconds of the movie.
GLIDE_STEPS, GLIDE_STEP, AIMING, CLICKING, RESULT, MOMENT, PER_LETTER = 7, 50, 350, 200, 600, 200, 55


class Studio(Desktop):
    """It films from the first `say`."""

    def __init__(self, build):
        super().__init__(build, SCREEN)
        self._frames, self._text, self._screen = [], None, None
        self._pointer = (SCREEN[0] // 2, SCREEN[1] // 2)

    def say(self, text):
        self._text = text
        self.film(max(len(text) * PER_LETTER, 2000))

    def film(self, milliseconds):
        """Holds the screen as it is when it has come to rest."""
        if self._text is None:
            return
        for _ in range(10):  # live values never rest
            self.scene()
            before, self._screen = self._screen, self._grab()
            if before and not ImageChops.difference(before, self._screen).getbbox():
                break
            time.sleep(0.1)
        self._add_frame(milliseconds)

    def film_live(self, seconds):
        """What moves by itself, at its own speed."""
        for _ in range(round(seconds * 1000 / MOMENT)):
            self._film_moment()

    def point(self, at=None, **wanted):
        self.see(enabled=True, **wanted)
        self.film(RESULT)
        place = super().point(at, **wanted)
        start = self._pointer
        for step in range(1, GLIDE_STEPS + 1):
            share = 1 - (1 - step / GLIDE_STEPS) ** 2
            self._pointer = tuple(round(a + (b - a) * share) for a, b in zip(start, place))
            self._add_frame(GLIDE_STEP)
        self._add_frame(AIMING)
        return place

    def press(self, right):
        self._add_frame(CLICKING, clicking=True)
        super().press(right)
        while self.scene()["busy"]:
            self._film_moment()

    def type(self, text, **field):
        self.see(focused=True, **field)
        self.film(RESULT)
        super().type(text, **field)
        self.film(2 * RESULT)

    def save(self, path):
        pictures, times = zip(*self._frames)
        colours = self._colours(pictures[::GLIDE_STEPS])
        first, *others = (picture.quantize(palette=colours, dither=Image.Dither.NONE) for picture in pictures)
        raw = self.home / "raw.gif"
        first.save(raw, save_all=True, append_images=others, duration=times, optimize=False)
        self.run("gifsicle", "-O3", raw, "-o", path)
        if path.stat().st_size > LARGEST_FILE:
            raise Failure(f"{path} has become too large.")

    def _film_moment(self):
        self._screen = self._grab()
        self._add_frame(MOMENT)
        time.sleep(MOMENT / 1000)

    def _grab(self):
        return ImageGrab.grab(xdisplay=self.environment["DISPLAY"])

    def _add_frame(self, milliseconds, clicking=False):
        if self._text is None:
            return
        width, height = SCREEN[0], SCREEN[1] - TITLE_BAR
        frame = Image.new("RGB", (width, height + TEXT_BAND), BAND)
        frame.paste(self._screen, (0, -TITLE_BAR))
        pen = ImageDraw.Draw(frame)
        pen.multiline_text((width / 2, height + TEXT_BAND / 2), textwrap.fill(self._text, 80),
                           "white", FONT, anchor="mm", align="center")
        x, y = self._pointer[0], self._pointer[1] - TITLE_BAR
        if clicking:
            pen.ellipse((x - 16, y - 16, x + 16, y + 16), outline=RING, width=4)
        pen.polygon([(x + dx, y + dy) for dx, dy in ARROW], "black", "white")
        self._frames.append((frame, milliseconds))

    @staticmethod
    def _colours(pictures):
        """One palette for all frames, so that what stays the same need not be stored again."""
        width, height = pictures[0].size
        strip = Image.new("RGB", (width, height * (len(pictures) + 1)), RING)
        for number, picture in enumerate(pictures):
            strip.paste(picture, (0, height * number))
        return strip.quantize(255, Image.Quantize.FASTOCTREE)
