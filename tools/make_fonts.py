#!/usr/bin/python3
"""Makes the fonts of assets/fonts from their packages: plain outlines, without hints and without what is never used.

From Debian: woff2 python3-fonttools fonts-open-sans fonts-dejavu-core fonts-noto-core fonts-droid-fallback fonts-nanum
From npm, in node_modules: @fontsource/pixelify-sans @fontsource/press-start-2p
"""
import pathlib
import shutil
import subprocess
import sys
import tempfile

from fontTools import merge, subset
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont

HERE = pathlib.Path(__file__).parent.parent
OUT = HERE / "assets" / "fonts"
DEBIAN = pathlib.Path("/usr/share/fonts/truetype")
NPM = HERE / "node_modules" / "@fontsource"
OUTLINES = {"GlyphOrder", "OS/2", "cmap", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "name", "post"}
EAST_ASIAN = ["gb2312", "big5", "shift_jis", "euc_kr"]  # what people write there, without the rarest signs
EVERYTHING = [range(0x20, 0x110000)]

# Pixel letters that were easily taken for an 8 or an S, drawn anew.
CLEARER = {
    "2": [" ### ", "#   #", "    #", "   # ", "  #  ", " #   ", "#####"],
    "5": ["#####", "#    ", "#### ", "    #", "    #", "#   #", " ### "],
    "7": ["#####", "    #", "   # ", "  #  ", "  #  ", "  #  ", "  #  "],
    "B": ["#### ", "#   #", "#   #", "#### ", "#   #", "#   #", "#### "],
}


def pared(font, ranges):
    if "kern" in font and "GPOS" in font:
        del font["GPOS"]
        for pairs in font["kern"].kernTables:  # without what nobody sees
            pairs.kernTable = {pair: by for pair, by in pairs.kernTable.items() if abs(by) >= 40}
    for table in set(font.keys()) - OUTLINES - {"GPOS", "kern"}:
        del font[table]
    options = subset.Options(hinting=False, legacy_kern=True, layout_features=["kern"], notdef_outline=True,
                             name_IDs=[0, 1, 2, 13])
    maker = subset.Subsetter(options)
    maker.populate(unicodes=[point for points in ranges for point in points if point in font.getBestCmap()])
    maker.subset(font)
    return font


def from_npm(family, parts):
    with tempfile.TemporaryDirectory() as folder:
        files = []
        for part in parts:
            packed = NPM / family / "files" / f"{family}-{part}-400-normal.woff2"
            copy = pathlib.Path(folder) / packed.name
            shutil.copy(packed, copy)
            subprocess.run(["woff2_decompress", copy], check=True)
            files.append(str(copy.with_suffix(".ttf")))
        return merge.Merger().merge(files) if len(files) > 1 else TTFont(files[0])


def save(font, name, licence):
    # Some licences keep the name for the unchanged font.
    family = "Quillhaven " + pathlib.Path(name).stem.replace("_", " ").title().replace("Press Start 2P", "Tiny")
    for entry in font["name"].names:
        if entry.nameID == 1:
            font["name"].setName(family, 1, entry.platformID, entry.platEncID, entry.langID)
    font.save(OUT / name)
    shutil.copy(licence, OUT / "licences" / (OUT / name).with_suffix(".txt").name)
    print(f"{name}: {len(font.getBestCmap())} letters, {(OUT / name).stat().st_size // 1024} KB")


def runs(cells):
    """Of what is filled in a line: the first and the last of each."""
    edges = [i for i in range(len(cells) + 1) if (" " + cells)[i] != (cells + " ")[i]]
    return [(first, end - 1) for first, end in zip(edges[::2], edges[1::2])]


def draw_pixels(font, letter, rows):
    """By strokes across and down, which don't quite touch."""
    left, top, across, down, gap = 60, 631, 93, 92, 2
    pen = TTGlyphPen(None)

    def stroke(x, y, last_x, last_y):
        west, east = left + x * across, left + (last_x + 1) * across - gap
        north, south = top - y * down, top - (last_y + 1) * down + gap
        pen.moveTo((west, north))
        for corner in ((east, north), (east, south), (west, south)):
            pen.lineTo(corner)
        pen.closePath()

    columns = ["".join(column) for column in zip(*rows)]
    for y, row in enumerate(rows):
        for x, last in runs(row):
            if x < last or (y, y) in runs(columns[x]):
                stroke(x, y, last, y)
    for x, column in enumerate(columns):
        for y, last in runs(column):
            if y < last:
                stroke(x, y, x, last)
    name = font.getBestCmap()[ord(letter)]
    font["glyf"][name] = pen.glyph()
    font["hmtx"][name] = (font["hmtx"][name][0], left)


def is_in(point, charset):
    try:
        return bool(chr(point).encode(charset))
    except UnicodeEncodeError:
        return False


def noto(*scripts):
    return [str(DEBIAN / "noto" / f"NotoSans{script}-Regular.ttf") for script in scripts]


def main():
    for folder in ["far", "licences"]:
        (OUT / folder).mkdir(parents=True, exist_ok=True)
    pixelify = pared(from_npm("pixelify-sans", ["latin", "latin-ext", "cyrillic"]), EVERYTHING)
    for letter, rows in CLEARER.items():
        draw_pixels(pixelify, letter, rows)
    save(pixelify, "pixelify_sans.ttf", NPM / "pixelify-sans" / "LICENSE")
    tiny = pared(from_npm("press-start-2p", ["latin", "latin-ext", "greek", "cyrillic"]), EVERYTHING)
    save(tiny, "press_start_2p.ttf", NPM / "press-start-2p" / "LICENSE")
    apache = "/usr/share/common-licenses/Apache-2.0"
    for weight, name in [("Semibold", "open_sans.ttf"), ("ExtraBold", "open_sans_bold.ttf")]:
        save(pared(TTFont(DEBIAN / "open-sans" / f"OpenSans-{weight}.ttf"), EVERYTHING), name, apache)

    # Letters that these lack, for players' names. What lies in `far` is only loaded when somebody needs it.
    dejavu = "/usr/share/doc/fonts-dejavu-core/copyright"
    near = [range(0x2000, 0x2c00), range(0x530, 0x700), range(0x10A0, 0x1100), range(0xFB13, 0xFF00)]
    save(pared(TTFont(DEBIAN / "dejavu" / "DejaVuSans.ttf"), near), "signs.ttf", dejavu)
    others = noto("Thai", "Lao", "Devanagari", "Bengali", "Gurmukhi", "Gujarati", "Oriya", "Tamil", "Telugu", "Kannada",
                  "Malayalam", "Sinhala", "Myanmar", "Khmer", "Ethiopic", "Cherokee", "Mongolian")
    with tempfile.TemporaryDirectory() as folder:
        parts = []
        for i, path in enumerate(others):
            parts.append(f"{folder}/{i}.ttf")
            font = pared(TTFont(path), [range(0x900, 0x2000)])
            for table in {"GPOS", "kern"} & set(font.keys()):
                del font[table]  # they can't be merged with these
            font.save(parts[-1])
        save(merge.Merger().merge(parts), "far/scripts.ttf", "/usr/share/doc/fonts-noto-core/copyright")
    save(pared(TTFont(DEBIAN / "nanum" / "NanumGothic.ttf"), [range(0xAC00, 0xD7A4)]), "far/hangul.ttf",
         "/usr/share/doc/fonts-nanum/copyright")
    east = [point for point in range(0x2E80, 0xFFF0) if any(is_in(point, charset) for charset in EAST_ASIAN)]
    save(pared(TTFont(DEBIAN / "droid" / "DroidSansFallbackFull.ttf"), [east]), "far/east.ttf", apache)


if __name__ == "__main__":
    sys.exit(main())
