"""What the scripts of models share: sums with places in space, colours, turns, and the small file of a model."""
import json
import math
import struct


def add(a, b):
    return a[0] + b[0], a[1] + b[1], a[2] + b[2]


def times(a, k):
    return a[0] * k, a[1] * k, a[2] * k


def dot(a, b):
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]


def cross(a, b):
    return a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]


def unit(a):
    length = math.sqrt(dot(a, a)) or 1
    return times(a, 1 / length)


def linear(colour):
    shades = [int(colour[i:i + 2], 16) / 255 for i in (0, 2, 4)]
    return [s / 12.92 if s <= 0.04045 else ((s + 0.055) / 1.055) ** 2.4 for s in shades] + [1]


def quaternion(degrees):
    """Turned about x first, then z, then y."""
    def product(a, b):
        ax, ay, az, aw = a
        bx, by, bz, bw = b
        return (aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
                aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz)
    halves = [math.radians(d) / 2 for d in degrees]
    x = (math.sin(halves[0]), 0, 0, math.cos(halves[0]))
    y = (0, math.sin(halves[1]), 0, math.cos(halves[1]))
    z = (0, 0, math.sin(halves[2]), math.cos(halves[2]))
    return product(y, product(z, x))


class File:
    TYPES = {1: "SCALAR", 2: "VEC2", 3: "VEC3", 4: "VEC4", 16: "MAT4"}
    FORMS = {"f": 5126, "b": 5120, "B": 5121, "h": 5122, "H": 5123}

    def __init__(self):
        self.block = b""
        self.about = {"asset": {"version": "2.0"}, "bufferViews": [], "accessors": []}

    def numbers(self, rows, form="f", shown=None, **more):
        """Rows of equally many numbers. What goes beyond the `shown` ones only fills the row."""
        width = len(rows[0])
        data = b"".join(struct.pack(f"<{width}{form}", *row) for row in rows)
        self.block += b"\0" * (-len(self.block) % 4)
        view = {"buffer": 0, "byteOffset": len(self.block), "byteLength": len(data)}
        self.about["bufferViews"].append({**view, "byteStride": len(data) // len(rows)} if shown else view)
        self.block += data
        self.about["accessors"].append({"bufferView": len(self.about["bufferViews"]) - 1, "count": len(rows),
                                        "componentType": self.FORMS[form], "type": self.TYPES[shown or width], **more})
        return len(self.about["accessors"]) - 1

    def write(self, path):
        self.block += b"\0" * (-len(self.block) % 4)
        self.about["buffers"] = [{"byteLength": len(self.block)}]
        text = json.dumps(self.about, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        whole = struct.pack("<4sII", b"glTF", 2, 28 + len(text) + len(self.block))
        whole += struct.pack("<I4s", len(text), b"JSON") + text
        whole += struct.pack("<I4s", len(self.block), b"BIN\0") + self.block
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(whole)
