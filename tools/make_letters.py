#!/usr/bin/env python3
"""Writes the table of the world's letters, numbers and their cases: engine/core/src/letters.inc."""
import pathlib
import sys
import unicodedata

POINTS = range(0x80, sys.maxunicode + 1)  # plain ASCII is judged without a table


def ranges(first_letter):
    found = []
    for point in POINTS:
        if unicodedata.category(chr(point))[0] != first_letter:
            continue
        if found and found[-1][1] == point - 1:
            found[-1][1] = point
        else:
            found.append([point, point])
    return found


def cases(change):
    """Runs of letters with the same distance to their other case, one or two code points apart."""
    found = []
    for point in POINTS:
        other = change(chr(point))
        if len(other) != 1 or ord(other) == point:
            continue
        distance = ord(other) - point
        if found and found[-1][2] == distance:
            first, last, _, step = found[-1]
            gap = point - last
            if gap in (1, 2) and (first == last or gap == step):
                found[-1][1] = point
                found[-1][3] = gap
                continue
        found.append([point, point, distance, 1])
    return found


def table(kind, name, rows):
    body = "\n".join("    {" + ", ".join(str(cell) for cell in row) + "}," for row in rows)
    return f"constexpr {kind} {name}[] = {{\n{body}\n}};\n"


path = pathlib.Path(__file__).parent.parent / "engine/core/src/letters.inc"
path.write_text(
    f"// Made by tools/make_letters.py from Unicode {unicodedata.unidata_version}.\n"
    + table("Range", "LETTERS", ranges("L"))
    + table("Range", "NUMBERS", ranges("N"))
    + table("Case", "TO_UPPER", cases(str.upper))
    + table("Case", "TO_LOWER", cases(str.lower))
)
