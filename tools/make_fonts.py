#!/usr/bin/python3
"""Makes the fonts of assets/fonts from their packages: plain outlines, without hints and without what is never used.

From Debian: woff2 python3-fonttools fonts-open-sans fonts-dejavu-core fonts-noto-core fonts-droid-fallback
From npm, in node_modules: @fontsource/pixelify-sans @fontsource/press-start-2p
"""
import pathlib
import shutil
import subprocess
import sys
import tempfile

from fontTools import merge, subset
from fontTools.ttLib import TTFont

HERE = pathlib.Path(__file__).parent.parent
OUT = HERE / "assets" / "fonts"
DEBIAN = pathlib.Path("/usr/share/fonts/truetype")
NPM = HERE / "node_modules" / "@fontsource"
EVERYTHING = [range(0x20, 0x110000)]


def pared(font, ranges, features=("kern",)):
    options = subset.Options(hinting=False, layout_features=list(features), notdef_outline=True, name_IDs=[0, 1, 2, 13])
    options.drop_tables += ["DSIG", "GSUB", "GDEF", "kern"] if "GPOS" in font else ["DSIG", "GSUB", "GDEF"]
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
    font.save(OUT / name)
    (OUT / "licences").mkdir(exist_ok=True)
    shutil.copy(licence, OUT / "licences" / pathlib.Path(name).with_suffix(".txt"))
    print(f"{name}: {len(font.getBestCmap())} letters, {(OUT / name).stat().st_size // 1024} KB")


def noto(*scripts):
    return [str(DEBIAN / "noto" / f"NotoSans{script}-Regular.ttf") for script in scripts]


def main():
    OUT.mkdir(exist_ok=True)
    pixelify = pared(from_npm("pixelify-sans", ["latin", "latin-ext", "cyrillic"]), EVERYTHING)
    save(pixelify, "pixelify_sans.ttf", NPM / "pixelify-sans" / "LICENSE")
    tiny = pared(from_npm("press-start-2p", ["latin", "latin-ext", "greek", "cyrillic"]), EVERYTHING)
    for name in tiny["name"].names:
        if name.nameID == 1:
            tiny["name"].setName("Quillhaven Eight", 1, name.platformID, name.platEncID, name.langID)  # as it asks
    save(tiny, "press_start_2p.ttf", NPM / "press-start-2p" / "LICENSE")
    apache = "/usr/share/common-licenses/Apache-2.0"
    save(pared(TTFont(DEBIAN / "open-sans" / "OpenSans-Semibold.ttf"), EVERYTHING), "open_sans.ttf", apache)
    save(pared(TTFont(DEBIAN / "open-sans" / "OpenSans-ExtraBold.ttf"), EVERYTHING), "open_sans_bold.ttf", apache)


if __name__ == "__main__":
    sys.exit(main())
