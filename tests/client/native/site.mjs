// A site that misbehaves: the first part of the path says how. It offers a film, a pack of one body and invites, and prints
// its port.
import {createServer} from "node:http";

const SIZE = 300_000;
const film = Buffer.alloc(SIZE, "film");

function pack(files) {
    const index = {};
    let body = "";
    for (const [path, content] of Object.entries(files)) {
        index[path] = {at: body.length, size: content.length};
        body += content;
    }
    const places = JSON.stringify(index);
    return Buffer.from(`QUILLPACK 1 ${places.length}\n${places}${body}`);
}
const PACKS = {
    well: pack({"bodies/moth/moth.glb": "a moth"}),
    newer: pack({"bodies/moth/moth.glb": "a newer moth"}),
    lacking: pack({"bodies/wasp/wasp.glb": "a wasp"}),
    meddling: pack({"bodies/moth/moth.glb": "a moth", "ui/data/kinds.json": "{}"}),
    garbled: Buffer.alloc(1000, "?"),
};

// What can happen to an answer.
const WAYS = {
    well: (response, file) => response.end(file),
    late: (response, file) => setTimeout(() => response.end(file), 500),
    half: (response, file) => {
        response.writeHead(200, {"Content-Length": file.length});
        response.write(file.subarray(file.length / 2), () => response.socket.destroy());
    },
    standstill: (response, file) => response.write(file.subarray(file.length / 2)),
    endless: (response, file) => {
        const more = () => response.write(file, () => setImmediate(more));
        more();
    },
    smaller: (response, file) => response.end(file.subarray(1)),
    missing: (response) => response.writeHead(404).end("no such film"),
    moved: (response) => response.writeHead(302, {Location: "/well/film.ogv"}).end(),
    elsewhere: (response) => response.writeHead(302, {Location: `http://127.0.0.1:${other.address().port}/well/film.ogv`}).end(),
};

function answer(request, response) {
    const {pathname, searchParams} = new URL(request.url, "http://here");
    const invite = searchParams.get("code");  // which says the way of its answer
    if (invite) return (WAYS[invite] ?? WAYS.well)(response, Buffer.from(JSON.stringify({url: "ws://127.0.0.1:9"})));
    const [, way, name] = pathname.split("/");
    const bodies = PACKS[way] ?? PACKS.well;
    if (name === "films.json")
        return response.end(JSON.stringify({films: [{slug: "opening-film", ogv: "film.ogv", ogvBytes: SIZE}]}));
    if (name === "characters.json")
        return response.end(JSON.stringify(way === "vague" ? {bytes: 3} : {version: way, file: "bodies.pack", bytes: bodies.length}));
    const file = name === "bodies.pack" ? bodies : film;
    (WAYS[way] ?? WAYS.well)(response, file);
}

const site = createServer(answer), other = createServer(answer);
other.listen(0, "127.0.0.1", () => site.listen(0, "127.0.0.1", () => console.log(site.address().port)));
