// WebSocket and web servers that are not ours; the path says how they behave.
//
//   node hosts.mjs [key.pem cert.pem]    prints its address; with a key, that of secure ones
import {readFileSync} from "node:fs";
import {createServer} from "node:http";
import {createServer as createSecureServer} from "node:https";
import {fileURLToPath} from "node:url";
import {WebSocketServer} from "ws";

const TALKS = {
    "/echo": (socket) => socket.on("message", (text, binary) => socket.send(text, {binary})),
    "/fragments": (socket) => {
        socket.ping("there?");
        socket.send("Well ", {fin: false});
        socket.send("fünd", {fin: false});
        socket.send("", {fin: false});
        socket.on("pong", () => {
            socket.send("en", {fin: true});
            socket.close(4001, "that was all");
        });
    },
    "/packed": (socket) => {
        socket.send("little words");
        socket.close(4002, socket.extensions);
    },
    "/close": (socket) => {
        socket.send("last words");
        socket.close(4003, "gone");
    },
    "/vanish": (socket) => socket.send("last words", () => socket.terminate()),
};

const PAGES = {
    "/hello": (request, response) => response.end(`hello ${request.headers["x-name"] ?? "stranger"}`),
    "/pieces": (request, response) => {
        response.write("one ");
        setTimeout(() => response.end("two"), 20);
    },
    "/empty": (request, response) => response.end(),
    "/missing": (request, response) => response.writeHead(404).end("no such page"),
    "/short": (request, response) => {
        response.writeHead(200, {"Content-Length": 1000});
        response.write("too short", () => request.socket.destroy());
    },
    "/standstill": (request, response) => response.write("and then "),
    "/large": (request, response) => response.end("x".repeat(3_000_000)),
    "/moved": (request, response) => response.writeHead(302, {Location: "hello?again"}).end(),
};

export async function start(certificate) {
    const server = certificate ? createSecureServer(certificate) : createServer();
    const talks = new WebSocketServer({noServer: true, perMessageDeflate: {threshold: 0}});
    const path_of = (request) => request.url.split("?")[0];
    server.on("request", (request, response) => {
        response.setHeader("Access-Control-Allow-Origin", "*");
        response.setHeader("Access-Control-Allow-Headers", "*");
        if (request.method === "OPTIONS") return response.end();
        (PAGES[path_of(request)] ?? PAGES["/missing"])(request, response);
    });
    server.on("upgrade", (request, socket, head) => {
        const talk = TALKS[path_of(request)];
        if (path_of(request) === "/silent") return;
        if (!talk) return socket.end("HTTP/1.1 403 Forbidden\r\n\r\n");
        talks.handleUpgrade(request, socket, head, talk);
    });
    await new Promise((ready) => server.listen(0, "127.0.0.1", ready));
    return {server, port: server.address().port};
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
    const [key, cert] = process.argv.slice(2).map((file) => readFileSync(file));
    console.log((await start(key && {key, cert})).port);
}
