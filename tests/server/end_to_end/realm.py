"""A director, players and server processes for the stories. Shares no code with the server."""
import asyncio
import collections
import contextlib
import itertools
import json
import os
import random
import signal
import socket
import subprocess
import tempfile
import time

import websockets

PROGRAMS = None  # the folder of area_server and pool_host
_marks = []  # of the ports that were given out


def free_port():
    """Below those from which calls of other programs take theirs at any moment, and kept from all other tests."""
    while True:
        port = random.randrange(10_000, 32_000)
        mark = socket.socket(socket.AF_UNIX)
        with socket.socket() as probe, contextlib.suppress(OSError):
            mark.bind(f"\0test port {port}")
            probe.bind(("127.0.0.1", port))
            _marks.append(mark)
            return port


async def until(holds, seconds=20.0):
    end = time.monotonic() + seconds
    while not holds():
        assert time.monotonic() < end, "waited in vain"
        await asyncio.sleep(0.01)


class Talk:
    """One end of a connection: keeps all that it hears."""

    def __init__(self, line):
        self.line = line
        self.heard = []
        self.closed = False
        self._count = itertools.count(1)
        self.listening = asyncio.create_task(self._listen())

    async def _listen(self):
        try:
            async for frame in self.line:
                message = json.loads(frame)
                assert message["v"] in (5, 6), message
                self.id_heard = message["id"]
                self.hear(message["type"], message["payload"], len(frame))
        except websockets.ConnectionClosed:
            pass
        self.closed = True

    def hear(self, kind, payload, size):
        self.heard.append((kind, payload))

    async def say(self, kind, payload=None, id=None):
        await self.line.send(json.dumps({"v": 6, "id": id or f"t-{next(self._count)}", "type": kind, "payload": payload or {}}))

    def of(self, kind):
        return [payload for each, payload in self.heard if each == kind]

    async def next(self, kind, seconds=20.0, **of):
        """The newest of its kind that has these values, which may still be to come; it counts as heard then."""
        def told():
            return [payload for payload in self.of(kind) if all(payload.get(name) == of[name] for name in of)]

        await until(told, seconds)
        payload = told()[-1]
        self.heard = [each for each in self.heard if each[0] != kind]
        return payload


class AreaLink(Talk):
    """The director's end of one area's control link."""

    def __init__(self, director, line):
        super().__init__(line)
        self.director = director

    def hear(self, kind, payload, size):
        super().hear(kind, payload, size)
        if kind == "area_register":
            asyncio.create_task(self._welcome(payload["areaId"]))
        if kind == "area_snapshot" and self.director.acknowledges:
            self.director.saved[payload["areaId"]] = payload["state"]
            asyncio.create_task(self.say("area_snapshot_ack", {"seq": payload["seq"]}))
        if self.director.bags:
            self.director.bags.hear(payload["areaId"], self.id_heard, kind, payload)

    async def _welcome(self, area_id):
        await self.say("area_registered")
        self.director.areas[area_id] = self  # what is said before that is passed over

    async def grant(self, account, **more):
        grant = f"grant-{account}-{time.monotonic_ns()}"
        await self.say("register_join_grant", {"grant": grant, "accountId": account, "entityId": f"p-{account}",
                                               "displayName": account, "expiresAtMs": time.time() * 1000 + 60000,
                                               "unlocks": ["cauldron"], **more})
        await until(lambda: any(each["grant"] == grant for each in self.of("join_grant_ack")))
        return grant


class Bags:
    """What players hold, and how the director answers whoever spends of it: after so many seconds, each time.
    With no answer at all, he has not heard of it."""

    def __init__(self, director, **bags):
        self.director = director
        self.held = {account: collections.Counter(bag) for account, bag in bags.items()}
        self.answers_after = [0]
        self._settled = set()

    def hear(self, area_id, question, kind, payload):
        if kind not in ("inventory_spend", "inventory_grant") or not self.answers_after:
            return
        bag = self.held[payload["accountId"]]
        result = {"entityId": payload["entityId"]}
        if kind == "inventory_grant":
            if question not in self._settled:
                bag[payload["kw"]] += payload["delta"]
            result.update(kw=payload["kw"], delta=payload["delta"], taken=payload["delta"], quantity=bag[payload["kw"]])
        else:
            assert question not in self._settled, "asked twice for one price"
            price = collections.Counter(item["kw"] for item in payload["items"])
            result["ok"] = price <= bag
            result["items"] = []
            if result["ok"]:
                bag.subtract(price)
        self._settled.add(question)
        for seconds in self.answers_after if kind == "inventory_spend" else [0]:
            asyncio.create_task(self._answer(seconds, area_id, kind + "_result", result, question))

    async def _answer(self, seconds, area_id, kind, result, question):
        await asyncio.sleep(seconds)
        await until(lambda: area_id in self.director.areas)
        await self.director.areas[area_id].say(kind, result, question)


class Director:
    def __init__(self):
        self.bags = None
        self.port = free_port()
        self.areas = {}
        self.saved = {}
        self.acknowledges = True
        self._server = None

    async def open(self):
        async def serve(line):
            link = AreaLink(self, line)
            await link.listening
            self.areas = {area_id: each for area_id, each in self.areas.items() if each is not link}

        self._server = await websockets.serve(serve, "127.0.0.1", self.port, max_size=None, compression=None)
        return self

    async def close(self):
        self._server.close()
        await self._server.wait_closed()
        self.areas.clear()


class Process:
    """An area server or a pool host with its first area. Ends with the story."""

    def __init__(self, director, area_id, world=None, program="area_server", **settings):
        self.port = free_port()
        self.area_id = area_id
        self.folder = tempfile.TemporaryDirectory()
        arguments = area_arguments(director, area_id, self.port, self.folder.name, world, **settings)
        self.log = open(os.path.join(self.folder.name, "log"), "w+")
        self.process = subprocess.Popen([os.path.join(PROGRAMS, program), *arguments], stdout=self.log,
                                        stderr=subprocess.STDOUT, env={**os.environ, "TEV_SPAWN_TOKEN": "token-" + area_id})

    def lines(self):
        self.log.seek(0)
        return self.log.read()

    async def ended(self, seconds=5.0):
        await until(lambda: self.process.poll() is not None, seconds)
        return self.process.returncode

    def kill(self):
        self.process.send_signal(signal.SIGKILL)
        self.process.wait()

    def __enter__(self):
        return self

    def __exit__(self, kind, *_):
        if kind:
            print(self.lines()[-4000:])
        self.kill()
        self.log.close()
        self.folder.cleanup()


def area_arguments(director, area_id, port, folder, world=None, **settings):
    arguments = {"area-id": area_id, "game-port": port, **settings}
    if director:
        arguments["control-url"] = f"ws://127.0.0.1:{director.port}"
    if world is not None:
        arguments["hydrate-path"] = os.path.join(folder, area_id + ".json")
        with open(arguments["hydrate-path"], "w") as file:
            json.dump(world, file)
    return [f"--{key.replace('_', '-')}={value}" for key, value in arguments.items()]


async def connect(port):
    for _ in range(200):
        try:
            return Talk(await websockets.connect(f"ws://127.0.0.1:{port}", max_size=None, compression=None))
        except OSError:
            await asyncio.sleep(0.02)
    raise AssertionError("nobody listens")


async def join(director, process, account, spells=(), **hello):
    await until(lambda: process.area_id in director.areas)
    player = await connect(process.port)
    grant = await director.areas[process.area_id].grant(account, spells=list(spells))
    await player.say("hello", {"joinGrant": grant, **hello})
    player.ack = await player.next("hello_ack")
    return player


async def walk(player, *directions):
    for seq, direction in enumerate(directions):
        await player.say("move_intent", {"entityId": player.ack["entityId"], "direction": direction, "seq": seq})
        await until(lambda: any(each["seq"] == seq for each in player.of("intent_ack") + player.of("intent_rejected")))
        await asyncio.sleep(0.2)
