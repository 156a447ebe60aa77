"""A body's two pictures: its colours, with the face on top, and where its clothes take their dye: the shirt's where
the mask is red, the trousers' where it is green."""
import math
import pathlib
import struct
import zlib

ASSETS = pathlib.Path(__file__).resolve().parent.parent.parent / "assets"
SIZE, FACE_HIGH, COLUMN = 256, 160, 8
FACE_WIDE = 0.68  # cells across the picture
FACE_TOP = 0.215  # over the head's middle
DIAMETER = 0.44  # the unit in which the pictures of faces are placed


def read_png(path):
    data = path.read_bytes()
    wide, high, depth, kind, *_, woven = struct.unpack(">IIBBBBB", data[16:29])
    assert (depth, kind, woven) == (8, 6, 0), path
    at, packed = 8, b""
    while at < len(data):
        size, name = struct.unpack(">I4s", data[at:at + 8])
        packed += data[at + 8:at + 8 + size] if name == b"IDAT" else b""
        at += 12 + size
    raw, row, rows = zlib.decompress(packed), bytearray(wide * 4), []
    for y in range(high):
        how, line = raw[y * (wide * 4 + 1)], bytearray(raw[y * (wide * 4 + 1) + 1:(y + 1) * (wide * 4 + 1)])
        for i in range(wide * 4):
            left, up, corner = (line[i - 4], row[i], row[i - 4]) if i > 3 else (0, row[i], 0)
            if how == 1:
                line[i] = (line[i] + left) & 255
            elif how == 2:
                line[i] = (line[i] + up) & 255
            elif how == 3:
                line[i] = (line[i] + (left + up) // 2) & 255
            elif how == 4:
                guess = left + up - corner
                line[i] = (line[i] + min((left, up, corner), key=lambda near: abs(guess - near))) & 255
        rows.append(line)
        row = line
    return wide, high, rows


def write_png(path, rows):
    """Rows of (red, green, blue) from 0 to 1."""
    lines = b"".join(b"\0" + bytes(round(255 * min(max(shade, 0), 1)) for dot in row for shade in dot) for row in rows)
    chunk = lambda name, data: struct.pack(">I", len(data)) + name + data + struct.pack(">I", zlib.crc32(name + data))
    path.write_bytes(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", len(rows[0]), len(rows), 8, 2, 0, 0,
                                                                       0)) +
                     chunk(b"IDAT", zlib.compress(lines, 9)) + chunk(b"IEND", b""))


def rgb(colour):
    return tuple(int(colour[i:i + 2], 16) / 255 for i in (0, 2, 4))


def mix(a, b, share):
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def smooth(low, high, at):
    share = min(max((at - low) / (high - low), 0), 1)
    return share * share * (3 - 2 * share)


# Each with the share of the shirt's and of the trousers' dye that it takes.
USUAL = {"ink": "33221e", "cloth": ("ffffff", 1), "deep": ("a9a4b8", 1), "pants": ("ffffff", 0, 1), "cream": "fff1d6",
         "gold": "efb43e", "leather": "7a4f35", "sole": "4a3430", "lining": ("8d7f96", 0.6)}


class Paints:
    """Each has a column of its own, from its shade up to its light."""

    def __init__(self, **own):
        self.all = {}
        for name, paint in {**USUAL, **own}.items():
            colour, *dyes = [paint] if isinstance(paint, str) else paint
            self.all[name] = rgb(colour), *dyes, *[0] * (2 - len(dyes))

    def uv(self, name, shade):
        column = list(self.all).index(name)
        return (COLUMN * (column + 0.5) / SIZE,
                (FACE_HIGH + 4 + (1 - min(max(shade, 0), 1)) * (SIZE - FACE_HIGH - 8)) / SIZE)

    def face_uv(self, x, y):
        """For a place on the face, from the head's middle."""
        fit = lambda at, most: min(max(at, 3), most - 3) / SIZE
        return fit((x / FACE_WIDE + 0.5) * SIZE, SIZE), fit((FACE_TOP - y) / FACE_WIDE * SIZE, FACE_HIGH)

    def _shade(self, colour, shade):
        r, g, b = colour
        dark = (r * 0.56, g * 0.5, b * 0.6)
        return mix(dark, colour, shade / 0.75) if shade < 0.75 else mix(colour, (1, 1, 0.97), (shade - 0.75) * 0.9)

    def write(self, folder, face):
        folder.mkdir(parents=True, exist_ok=True)
        columns = list(self.all.values())
        ramps = []
        for y in range(SIZE - FACE_HIGH):
            shade = 1 - min(max((y - 3.5) / (SIZE - FACE_HIGH - 8), 0), 1)
            row = [self._shade(colour, shade) for colour, *_ in columns for _ in range(COLUMN)]
            ramps.append(row + [(0, 0, 0)] * (SIZE - len(row)))
        write_png(folder / "albedo.png", self._face(face) + ramps)
        dyes = [(shirt, pants, 0) for _, shirt, pants in columns for _ in range(COLUMN // 2)]
        dyes += [(0, 0, 0)] * (SIZE // 2 - len(dyes))
        write_png(folder / "mask.png", [[(0, 0, 0)] * (SIZE // 2)] * (FACE_HIGH // 2) +
                  [dyes] * ((SIZE - FACE_HIGH) // 2))

    def _face(self, face):
        """From the pictures that all faces are made of: {part: (file, x, y, width)} in head diameters."""
        skin = self.all["skin"][0]
        parts = [(read_png(ASSETS / "faces" / file), x, y, wide) for file, x, y, wide in face]
        rows = []
        for py in range(FACE_HIGH):
            row = []
            for px in range(SIZE):
                x = ((px + 0.5) / SIZE - 0.5) * FACE_WIDE / DIAMETER
                y = (FACE_TOP - (py + 0.5) / SIZE * FACE_WIDE) / DIAMETER
                cheek = smooth(0.17, 0.04, math.dist((abs(x), y), (0.36, -0.17)))
                dot = mix(skin, (skin[0] * 1.1, skin[1] * 0.64, skin[2] * 0.6), cheek * 0.55)
                for (wide, high, lines), at_x, at_y, size in parts:
                    u, v = (x - at_x) / size + 0.5, 0.5 - (y - at_y) / (size * high / wide)
                    dot = over(dot, lines, u * wide - 0.5, v * high - 0.5, wide, high)
                row.append(dot)
            rows.append(row)
        return rows


def over(dot, lines, x, y, wide, high):
    """With the picture's colour there laid over it."""
    left, top = math.floor(x), math.floor(y)
    sum_, much = [0, 0, 0], 0
    for i, j, share in ((left, top, (left + 1 - x) * (top + 1 - y)), (left + 1, top, (x - left) * (top + 1 - y)),
                        (left, top + 1, (left + 1 - x) * (y - top)), (left + 1, top + 1, (x - left) * (y - top))):
        if 0 <= i < wide and 0 <= j < high:
            r, g, b, a = lines[j][4 * i:4 * i + 4]
            share *= a / 255
            much += share
            for k, shade in enumerate((r, g, b)):
                sum_[k] += shade / 255 * share
    return tuple(own * (1 - much) + new for own, new in zip(dot, sum_))
