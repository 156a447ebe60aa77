#!/usr/bin/env python3
"""Lays out the game's tables for people who read them, and brings the placeholder rows of the kinds up to date.

Run it after a change in assets/ui/data."""
import hashlib
import json
import pathlib

TABLES = pathlib.Path(__file__).resolve().parent.parent / "assets" / "ui" / "data"
WIDTH = 120
# What a client is told of a kind that its own table lacks.
STAND_IN_KEYS = ("standIn", "family", "name", "colour", "footprint", "height",
                 "hpMax", "speed", "flies", "blocks", "flat", "jumpOver")


def laid_out(value, depth=0, used=0):
    """A row stands in one line when it fits, else in as few as it needs."""
    line = json.dumps(value, ensure_ascii=False)
    is_row = depth > 1
    if not isinstance(value, (dict, list)) or not value or (is_row and used + len(line) < WIDTH):
        return line
    indent = "  " * (depth + 1)
    if isinstance(value, list):
        ends = "[]"
        parts = [laid_out(item, depth + 1, len(indent)) for item in value]
    else:
        ends = "{}"
        heads = [json.dumps(key, ensure_ascii=False) + ": " for key in value]
        parts = [head + laid_out(item, depth + 1, len(indent + head)) for head, item in zip(heads, value.values())]
    lines = []
    for part in parts:
        fits = is_row and lines and "\n" not in lines[-1] + part and len(indent + lines[-1] + part) < WIDTH - 2
        if fits:
            lines[-1] += ", " + part
        else:
            lines.append(part)
    return ends[0] + "\n" + ",\n".join(indent + line for line in lines) + "\n" + "  " * depth + ends[1]


def number(text):
    real = float(text)
    return int(real) if real.is_integer() else real


def with_stand_ins(table):
    rows = {kind: {key: row[key] for key in STAND_IN_KEYS if key in row} for kind, row in table["kinds"].items()}
    text = json.dumps(rows, ensure_ascii=False, sort_keys=True, separators=(",", ":"))
    digest = hashlib.sha256(text.encode()).hexdigest()[:12]
    return {"kinds": table["kinds"], "standIns": rows, "standInsHash": digest}


for path in sorted(TABLES.glob("*.json")):
    table = json.loads(path.read_text(), parse_float=number)
    if path.name == "kinds.json":
        table = with_stand_ins(table)
    path.write_text(laid_out(table) + "\n")
