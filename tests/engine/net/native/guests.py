"""WebSocket clients that are not ours, against a server that sends back what it gets.

Prints "ok" and what went well, or what went wrong.
"""
import asyncio
import sys

import websockets

ADDRESS = sys.argv[1]


def connect():
    return websockets.connect(ADDRESS, compression=None, max_size=None)


async def fragments():
    async with connect() as socket:
        await socket.send(["Well ", "fünd", "", "en"])
        return await socket.recv() == "Well fünden"


async def ping():
    async with connect() as socket:
        await asyncio.wait_for(await socket.ping("there?"), 3)
        return True


async def large():
    async with connect() as socket:
        text = "ä" * 100_000
        await socket.send(text)
        return await socket.recv() == text


async def own_close():
    async with connect() as socket:
        await socket.close(4000, "bye")
        return socket.close_code == 4000


async def their_close():
    async with connect() as socket:
        await socket.send("close me")
        last = await socket.recv()
        await socket.wait_closed()
        return last == "close me" and (socket.close_code, socket.close_reason) == (4001, "as you wish")


async def compression():
    async with websockets.connect(ADDRESS, max_size=None) as socket:
        for text in ("short", "fünd" * 40_000, "".join(str(i * i) for i in range(20_000))) * 2:
            await socket.send(text)
            if await socket.recv() != text:
                return text[:10]
        return len(getattr(socket, "protocol", socket).extensions) == 1  # where newer versions keep them


async def compressed_bomb():
    async with websockets.connect(ADDRESS) as socket:
        await socket.send("x" * 10_000_000)
        await socket.wait_closed()
        return socket.close_code == 1009


async def vanish():
    socket = await connect()
    socket.transport.abort()
    return True


async def main():
    for guest in (fragments, ping, large, own_close, their_close, compression, compressed_bomb, vanish):
        try:
            well = await asyncio.wait_for(guest(), 5)
        except Exception as trouble:
            well = repr(trouble)
        print("ok" if well is True else well, guest.__name__, flush=True)


asyncio.run(main())
