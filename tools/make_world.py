#!/usr/bin/env python3
"""Makes the world's files in `content` from the drawings in tools/world: one letter for each cell.

A drawing begins with lines that say what the area is and what its own marks mean, then an empty line, then the
picture. A letter of THINGS, or a mark, stands on the ground to its left, and at the rim on that to its right.
"""
import json
import math
import pathlib
import random
import shlex
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
CONTENT = ROOT / "content"
DRAWINGS = ROOT / "tools" / "world"

# The grounds of each letter, and how many cells a spot of one of them is wide.
GROUNDS = {
    " ": (1, [0]),                        # nothing: the island ends here
    ".": (5, [8, 2, 2, 2, 2, 23, 2]),     # meadow
    '"': (2, [20, 35, 16, 20]),           # flowers
    "'": (1, [8]),                        # a bed where nothing is picked
    "-": (1, [12, 12, 12, 45]),           # path
    "=": (1, [37]),                       # planks
    "^": (1, [11]),                       # high meadow
    "%": (2, [26, 5]),                    # high flagstones
    "+": (1, [1, 1, 1, 43]),              # high path
    "/": (1, [9]),                        # ramp up to the high ground, from its own side
    "_": (1, [41]),                       # low ground
    ":": (1, [10, 10, 58]),               # low path
    "\\": (1, [61]),                      # ramp down to the low ground
    "~": (3, [29, 59, 29, 7]),            # shallows
    "w": (4, [38, 19, 19, 54]),           # deep water
    "s": (3, [57, 46, 57]),               # sand
    ",": (1, [50]),                       # dark sand
    "m": (1, [48]),                       # mud
    ";": (5, [24, 24, 3, 24]),            # snow
    "L": (3, [30, 30, 49]),               # lava
    "A": (1, [52]),                       # mountain
    "V": (1, [56]),                       # volcano
    "O": (1, [15]),                       # boulders
}
THINGS = {
    "T": "large-tree", "b": "round-bush", "i": "spiky-bush", "f": "fern-clump", "B": "bushberry-bush",
    "r": "reed-clump", "l": "lily-pad", "n": "frogspawn", "k": "rock-outcrop", "g": "snail-log", "x": "campfire",
    "*": "lamp", "h": "player-home", "P": "pigeon-roost", "c": "cat-basket", "d": "dark-outcrop", "E": "ember-fire",
    "M": "rams-rock", "N": "narwhal",
}
# What rocks shed now and then. Those of the drawings alone, and none on players' own land: there rocks cost nothing.
RARITIES = {"rock-outcrop": {"kw": 62, "oneIn": 120}, "dark-outcrop": {"kw": 39, "oneIn": 8}}
# What lies about a patch of one ingredient: all the time, or now and then, and one at a time.
PATCHES = {"patch": {}, "rare-patch": {"maxOnGround": 1, "minIntervalSec": 120, "maxIntervalSec": 240}}
WAYS = {"north": (0, -1), "east": (1, 0), "south": (0, 1), "west": (-1, 0)}


# What each line of a drawing's head says, and each word with an "=" in it. None: whatever one likes.
LINES = {"name": None, "at": "number", "type": "type", "rules": "rule", "tag": "answer", "room": "kind",
         "inside": "area"}
KEYS = {"rules": "rule", "spellId": "spell", "kw": "element", "to": "area", "facing": "way", "front": "way",
        "look": "look", "mode": "mode", "region": "region", "of": "villager", "title": None, "text": None,
        **dict.fromkeys(("count", "timeoutSec", "firstSec", "everySec", "maxAlive", "stopToWin"), "number")}
# How many words a line has at least, and which key some can't do without.
LEAST = {"at": 2, "region": 3}
NEEDS = {"region": "rules", "door": "to", "spell": "spellId", "element": "kw", "patch": "kw", "rare-patch": "kw"}


def words_known():
    """What may stand in a drawing."""
    def table(path):
        return json.loads((ROOT / path).read_text())

    kinds, spells, elements, rules = (table(f"assets/ui/data/{name}.json")
                                      for name in ("kinds", "spells", "elements", "rules"))
    return {"kind": kinds["kinds"],
            "spell": [row["id"] for row in spells["spells"]],
            "element": [str(row["kw"]) for row in elements["elements"]],
            "rule": [*(row["key"] for row in rules["rules"]), *(f"cast:{row['id']}" for row in spells["categories"])],
            "type": rules["rules"][0]["defaults"],
            "villager": [row["id"] for row in table("content/quillhaven.people.json")["villagers"]],
            "area": [path.stem for path in DRAWINGS.glob("*.txt")],
            "way": WAYS, "look": ["great"], "mode": ["duel", "free_for_all"], "answer": ["yes", "no"],
            "line": [*LINES, "region"], "key": KEYS}


WORDS = words_known()


def named_in(key, words):
    """What a line of a drawing's head names."""
    if len(key) > 1:
        yield "line", key
    if key in LINES:
        yield from ((LINES[key], word) for word in words)
        return
    if key == "region":
        yield from (("number", one) for one in words[2].split(","))
    elif words[0] not in ("entry", "door", "spell", "element", *PATCHES):
        yield "kind", words[0]
    for word in words[3 if key == "region" else 1:]:
        name, _, value = word.partition("=")
        yield "key", name
        if KEYS[name] == "way":
            value, _, away = value.partition(":")
            yield "number", away or "1"
        yield from ((KEYS[name], one) for one in (value.split(",") if name == "rules" else [value]))


def check_words(place, named, words=WORDS):
    for what, word in named:
        is_known = word.lstrip("-").isdigit() if what == "number" else what is None or word in words[what]
        if not is_known:
            sys.exit(f'{place}: there is no {what} "{word}"')


def check_whole(place, key, words):
    """Nothing is missing in a line of a drawing's head."""
    if len(words) < LEAST.get(key, 1):
        sys.exit(f'{place}: "{key}" wants more words')
    if key == "region" and words[2].count(",") != 3:
        sys.exit(f'{place}: "{words[2]}" are no cells: x,y,w,h')
    what = words[0] if len(key) == 1 else key
    keys = [word.partition("=")[0] for word in words]
    for need in (NEEDS.get(what), "mode" if "timeoutSec" in keys else None):
        if need and need not in keys:
            sys.exit(f'{place}: "{what}" has no key "{need}"')


def words_of(place, line):
    try:
        return shlex.split(line)
    except ValueError:
        sys.exit(f"{place}: a quotation mark is missing")


def spot(x, y, size, seed):
    """Smooth chance in [0, 1), the same at every run."""
    def corner(i, j):
        return random.Random(f"{seed} {i} {j}").random()
    i, j = math.floor(x / size), math.floor(y / size)
    u, v = x / size - i, y / size - j
    return ((corner(i, j) * (1 - u) + corner(i + 1, j) * u) * (1 - v)
            + (corner(i, j + 1) * (1 - u) + corner(i + 1, j + 1) * u) * v)


def region(slug, name, rect, *more):
    """Its cells as x,y,w,h, and what holds there. One with a mode is an arena."""
    more = dict(word.split("=", 1) for word in more)
    row = {"id": slug, "name": name, "type": "arena" if "mode" in more else "place",
           "rect": dict(zip("xywh", map(int, rect.split(","))))}
    if "mode" in more:
        row["arena"] = {"mode": more["mode"], "respawn": "outside"}
    if "timeoutSec" in more:
        row["arena"]["timeoutSec"] = int(more["timeoutSec"])
    return {**row, "rules": more["rules"].split(",")}


class Area:
    def __init__(self, path):
        self.slug = path.stem
        self.about = {"type": "shared", "rules": []}
        self.marks = {}
        self.regions = []
        self.entry = None
        self.doors, self.placements = [], []
        head, _, picture = path.read_text().partition("\n\n")
        lines = [words_of(f"{path.name}:{number}", line) for number, line in enumerate(head.splitlines(), 1)]
        known = {**WORDS, "region": [words[0] for key, *words in lines if key == "region"]}
        said = set()
        for number, (key, *words) in enumerate(lines, 1):
            place = f"{path.name}:{number}"
            check_whole(place, key, words)
            check_words(place, named_in(key, words), known)
            what = f"region {words[0]}" if key == "region" else key
            if what in said:
                sys.exit(f'{place}: "{what}" is there twice')
            said.add(what)
            if len(key) == 1:
                self.marks[key] = words
            elif key == "region":
                self.regions.append(region(*words))
            else:
                self.about[key] = words if key in ("rules", "at") else words[0]
        if "name" not in said:
            sys.exit(f"{path.name}: it has no name")
        self.rows = picture.rstrip("\n").split("\n")
        self.width, self.height = max(map(len, self.rows)), len(self.rows)
        self.rows = [row.ljust(self.width) for row in self.rows]
        self.ground = [self._ground_row(y) for y in range(self.height)]
        for y, row in enumerate(self.rows):
            for x, letter in enumerate(row):
                if not self._is_ground(letter):
                    self._place(letter, x, y)

    def _is_ground(self, letter):
        """A mark of the drawing's own comes before the common letters."""
        return letter in GROUNDS and letter not in self.marks

    def _ground_row(self, y):
        row, letter = [], " "
        for x, here in enumerate(self.rows[y]):
            if self._is_ground(here):
                letter = here
            elif letter == " ":
                letter = next(each for each in self.rows[y][x:] if self._is_ground(each))
            size, kws = GROUNDS[letter]
            row.append(kws[int(spot(x, y, size, self.slug + letter) * len(kws))])
        return row

    def _place(self, letter, x, y):
        if letter not in self.marks and letter not in THINGS:
            sys.exit(f'{self.slug}: nobody knows what "{letter}" is, at {x},{y}')
        what, *more = self.marks.get(letter) or [THINGS[letter]]
        more = {key: json.loads(value) if value.isdigit() else value for key, value in (word.split("=", 1) for word in more)}
        if what == "entry":
            self.entry = [x, y]
        elif what == "door":
            self.doors.append({"cell": (x, y), "front": "south", **more})
        elif what in ("spell", "element"):
            self.placements.append({"kind": what, "x": x, "y": y, **more})
        elif what in PATCHES:
            self.placements.append({"kind": "object", "objectKind": "ingredient-patch", "x": x, "y": y,
                                    "generates": {**more, **PATCHES[what]}})
        else:
            if what in RARITIES and self.about["type"] != "land":
                more = {"generates": {"instead": RARITIES[what]}, **more}
            self.placements.append({"kind": "object", "objectKind": what, "x": x, "y": y, **more})

    def before_door_to(self, slug):
        """Whoever comes from there stands here: right in front of the door, or so many cells away (east:3)."""
        door = next((door for door in self.doors if door["to"] == slug), None)
        if not door:
            sys.exit(f"{self.slug}: no door leads back to {slug}")
        way, _, away = door["front"].partition(":")
        return [at + step * int(away or 1) for at, step in zip(door["cell"], WAYS[way])]

    def entry_of_world(self):
        row = {"slug": self.slug, "name": self.about["name"], "areaType": self.about["type"], "entry": self.entry,
               "rules": self.about["rules"], "parentAreaSlug": self.about.get("inside")}
        if "tag" in self.about:
            row["tag"] = self.about["tag"] != "no"
        if self.regions:
            row["regions"] = self.regions
        if "room" in self.about:
            row["enclosure"] = self.about["room"]
        if "at" in self.about:
            row["mapX"], row["mapY"] = map(int, self.about["at"])
        return row


def check_distances(areas):
    """On the map a cell is two units wide, and the roads between the areas want to be seen."""
    least = 12
    on_map = [(area, *map(int, area.about["at"])) for area in areas if "at" in area.about]
    for i, (one, x, y) in enumerate(on_map):
        for other, other_x, other_y in on_map[:i]:
            apart = max(abs(x - other_x) - one.width - other.width, abs(y - other_y) - one.height - other.height)
            if apart < least:
                sys.exit(f"{one.slug} and {other.slug} are {apart} units apart on the map: {least} are the least")


def check_signs(area):
    """Whoever stands beside a sign reads it, and sees little else."""
    if not area.entry:
        sys.exit(f"{area.slug}: it has no entry")
    signs = [(row["x"], row["y"]) for row in area.placements if row.get("objectKind") == "signpost"]
    for x, y in [area.entry, *(area.before_door_to(door["to"]) for door in area.doors)]:
        if any(max(abs(x - sign_x), abs(y - sign_y)) < 2 for sign_x, sign_y in signs):
            sys.exit(f"{area.slug}: who arrives at {x},{y} sees nothing but the sign there")


def portal(area, door, areas):
    to = areas[door["to"]]
    row = {"fromAreaSlug": area.slug, "fromCell": door["cell"], "toCell": to.before_door_to(area.slug)}
    row.update({"toSpecial": "home_area"} if to.about["type"] == "home" else {"toAreaSlug": to.slug})
    if "look" in door:
        row["look"] = door["look"]
    return row


def write(path, **lists):
    """One line for each row."""
    parts = []
    for key, rows in lists.items():
        text = json.dumps(rows, ensure_ascii=False)
        if isinstance(rows, list):
            text = "[\n" + ",\n".join("    " + json.dumps(row, ensure_ascii=False) for row in rows) + "\n  ]"
        parts.append(f'  "{key}": {text}')
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text("{\n" + ",\n".join(parts) + "\n}\n")


def drawn_in(folder):
    areas = {area.slug: area for area in map(Area, sorted(folder.glob("*.txt")))}
    for area in areas.values():
        write(CONTENT / "areas" / f"{area.slug}.ground.json", width=area.width, height=area.height, layers=1,
              rows=[" ".join(f"{kw:2}" for kw in row) for row in area.ground])
    return areas


check_words("THINGS", (("kind", kind) for kind in THINGS.values()))
areas = drawn_in(DRAWINGS)
check_distances(areas.values())
for area in areas.values():
    check_signs(area)
drawn_in(DRAWINGS / "small")  # islands that are only seen as models
for area in areas.values():
    write(CONTENT / "areas" / f"{area.slug}.placed.json", placements=area.placements)
write(CONTENT / "quillhaven.world.json", start="village-of-tev",
      areas=[area.entry_of_world() for area in areas.values()],
      portals=[portal(area, door, areas) for area in areas.values() for door in area.doors])
