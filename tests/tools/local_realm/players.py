"""A real local realm, those who play there, and what is told of them."""
import asyncio
import contextlib
import inspect
import json
import pathlib
import re
import signal
import subprocess
import sys
import tempfile
import time
import traceback
import urllib.error
import urllib.request

import websockets

sys.path.append(str(pathlib.Path(__file__).parents[2] / "server" / "end_to_end"))
from realm import Talk, until  # noqa: E402

PROGRAMS = pathlib.Path(sys.argv[1])
VILLAGE, WILDS = "village-of-tev", "ember-wilds"
NIGHT_MS = 2_200_000  # of the realm's clock: some minutes into a night
SPELLS = [spell["id"] for spell in json.loads(pathlib.Path("assets/ui/data/spells.json").read_text())["spells"]]
ADA = {"displayName": "Ada", "email": "ada@example.com", "password": "eight legs", "characterSeed": "0123456789abcdef"}


class Refused(Exception):
    pass


class Realm:
    """A realm with a folder of its own, which outlives it."""

    def __init__(self, folder, programs=PROGRAMS, **settings):
        self.folder = pathlib.Path(folder)
        arguments = [f"--{key}={value}" for key, value in {"port": 0, "folder": folder, **settings}.items()]
        self._command = [programs / "local_realm", *arguments]
        self._begin()

    def _begin(self):
        log = open(self.folder / "log", "a")
        self.start = log.tell()
        # With Python's own signals, a file that may not grow is an error, as on a full disk.
        self.process = subprocess.Popen(self._command, stdout=log, stderr=subprocess.STDOUT, restore_signals=False)

    def lines(self):
        with open(self.folder / "log") as log:  # on its own: where the realm writes is no place to read from
            log.seek(self.start)
            return log.read()

    async def opened(self):
        await until(lambda: re.search(r"Open on port \d+,", self.lines()), 20)
        self.port = int(re.search(r"Open on port (\d+)", self.lines())[1])
        return self

    def fetch(self, path, **headers):
        try:
            with self.ask_for(path, **headers) as answer:
                return answer.read().decode()
        except urllib.error.HTTPError as refusal:
            return refusal.code

    def ask_for(self, path, **headers):
        return urllib.request.urlopen(urllib.request.Request(f"http://127.0.0.1:{self.port}{path}", headers=headers))

    def pools(self):
        """The areas' processes, told by the folder that they start from."""
        found = subprocess.run(["pgrep", "-f", f"pool_host .*{self.folder}/"], capture_output=True, text=True)
        return [int(process) for process in found.stdout.split()]

    async def end(self, by):
        self.process.send_signal(by)
        await until(lambda: self.process.poll() is not None, 10)
        await until(lambda: not self.pools())

    async def change(self, change):
        """Its records, by hand: it starts again with them."""
        await self.end(signal.SIGTERM)
        records = self.folder / "realm" / "realm.json"
        kept = json.loads(records.read_text())
        change(kept)
        records.write_text(json.dumps(kept))
        await self.begin_again()

    async def begin_again(self):
        self._begin()
        await self.opened()

    def __enter__(self):
        return self

    def __exit__(self, fault, *_):
        if fault:
            print(self.lines()[-3000:])
        self.process.kill()
        self.process.wait()


@contextlib.asynccontextmanager
async def new_realm(**settings):
    with tempfile.TemporaryDirectory() as folder:
        with await Realm(folder, **settings).opened() as realm:
            yield realm


class Player:
    """A client's link to the realm, and to one area at a time."""
    talks = Talk

    def __init__(self, realm):
        self.realm = realm
        self.token = ""
        self.game = None
        self.notices = []
        self._count = 0

    async def link(self):
        self.line = await websockets.connect(f"ws://127.0.0.1:{self.realm.port}", compression=None)
        return self

    async def _hear(self):
        message = json.loads(await asyncio.wait_for(self.line.recv(), 20))
        if message["type"] == "realm_notice":
            self.notices.append(message["payload"]["message"])
        return message

    async def reads(self, *words):
        """All of them, in that order, and nothing else."""
        while len(self.notices) < len(words):
            await self._hear()
        assert self.notices == list(words), self.notices
        self.notices.clear()

    async def ask(self, kind, **payload):
        self._count += 1
        question = f"ada-{self._count}"
        await self.line.send(json.dumps({"v": 6, "cv": "dev", "id": question, "type": kind,
                                         "payload": {"sessionToken": self.token, **payload}}))
        answer = await self._hear()
        while answer["id"].startswith("realm-news"):
            answer = await self._hear()
        assert answer["id"] == question, answer
        if answer["type"] == "error":
            raise Refused(answer["payload"]["code"], answer["payload"]["message"])
        return answer["type"], answer["payload"]

    async def sign_up(self, **details):
        kind, session = await self.ask("signup_email", **{**ADA, **details})
        assert kind == "session_created" and session["isNew"], session
        self.token, self.account = session["sessionToken"], session["accountId"]
        return self

    async def enter(self, way):
        """Through a grant of the realm's, or of a door's."""
        self.area = way.get("areaId") or way["destAreaId"]
        self.game = self.talks(await websockets.connect(f"ws://127.0.0.1:{way.get('gamePort') or way['destGamePort']}",
                                                        compression=None, max_size=None))
        await self.game.say("hello", {"joinGrant": way["joinGrant"], "placed": True})
        self.ack = await self.game.next("hello_ack")
        self.cell = self.ack["x"], self.ack["y"]
        assert way.get("interior", False) == self.ack["area"]["isInterior"], "the way there would look like another"
        return self.ack

    async def join(self, kind="join_start_area", **payload):
        answer, way = await self.ask(kind, **payload)
        assert answer == "area_state", answer
        return await self.enter(way)

    async def refusal_of(self, kind, **payload):
        try:
            return await self.ask(kind, **payload)
        except Refused as refusal:
            return refusal.args[0]

    async def walk(self, *directions):
        for direction in directions:
            self._count += 1
            await self.game.say("move_intent", {"entityId": self.ack["entityId"], "direction": direction, "seq": self._count})
            step = await self.game.next("intent_ack")
            self.cell = step["x"], step["y"]
            await asyncio.sleep(0.25)

    async def go(self, x, y, steps=1000):
        """Step by step, around what stands in the way. A door ends it."""
        ways = {"north": (0, -1), "south": (0, 1), "east": (1, 0), "west": (-1, 0),
                "northeast": (1, -1), "northwest": (-1, -1), "southeast": (1, 1), "southwest": (-1, 1)}
        been = {self.cell}
        for _ in range(steps):
            if self.cell == (x, y) or self.game.of("portal_result"):
                return
            def away(way):
                at = self.cell[0] + ways[way][0], self.cell[1] + ways[way][1]
                return at in been, max(abs(at[0] - x), abs(at[1] - y)), abs(at[0] - x) + abs(at[1] - y)
            for way in sorted(ways, key=away):
                self._count += 1
                self.game.heard = [each for each in self.game.heard if not each[0].startswith("intent_")]
                await self.game.say("move_intent", {"entityId": self.ack["entityId"], "direction": way, "seq": self._count})
                await until(lambda: self.game.of("intent_ack") or self.game.of("intent_rejected") or self.game.of("portal_result"))
                await asyncio.sleep(0.22)
                if step := self.game.of("intent_ack"):
                    self.cell = step[-1]["x"], step[-1]["y"]
                    been.add(self.cell)
                    break


async def new_player(realm, **details):
    return await (await Player(realm).link()).sign_up(**details)


async def tell(story, seconds):
    begun = time.monotonic()
    try:
        await asyncio.wait_for(story(), seconds)
        print("ok", story.__name__, f"{time.monotonic() - begun:.1f} s", flush=True)
        return True
    except Exception:
        print(story.__name__, traceback.format_exc(), flush=True)
        return False


async def tell_all(seconds=180):
    """Every coroutine function of the program that needs nothing, or those that it is asked for."""
    stories = {name: story for name, story in vars(sys.modules["__main__"]).items()
               if asyncio.iscoroutinefunction(story) and story.__module__ == "__main__"
               and not inspect.signature(story).parameters}
    chosen = [stories[name] for name in sys.argv[2:] or stories]
    return all(await asyncio.gather(*(tell(story, seconds) for story in chosen)))
