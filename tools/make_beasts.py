#!/usr/bin/env python3
"""Makes the creatures that have bones and clips, all or those that are named: assets/models and assets/bodies.

They are soft clay (beasts/clay.py). Players who wear one have their own colours in place of the `dyes` in its meta.json,
and the flames of one that burns are stubs, which the game draws out."""
import sys

from beasts import cat, dragons, hound, little_dragon, pigeon, ram

ALL = {"pigeon": pigeon, "cat": cat, "ram": ram, "little_dragon": little_dragon, "dragons": dragons, "hound": hound}

for name in sys.argv[1:] or ALL:
    ALL[name].make()
