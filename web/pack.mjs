// node web/pack.mjs PACK ASSETS WORLD FAR: the files of the world in one, as the game reads it (engine/core/src/pack.cpp),
// with a list of those that the page fetches one by one. WORLD and FAR are folders among the assets, by commas.
import {readdirSync, readFileSync, writeFileSync} from "node:fs";
import path from "node:path";

const [pack, assets, world, far] = process.argv.slice(2);
const files_in = (folders) => folders.split(",").flatMap((folder) =>
    readdirSync(path.join(assets, folder), {recursive: true, withFileTypes: true})
        .filter((entry) => entry.isFile())
        .map((entry) => path.relative(assets, path.join(entry.parentPath ?? entry.path, entry.name)))).sort();

const fetched = new Set(files_in(far));
const files = files_in(world).filter((name) => !fetched.has(name)).map((name) => [name, readFileSync(path.join(assets, name))]);
files.push(["far.txt", Buffer.from([...fetched].join("\n"))]);

const places = {};
let at = 0;
for (const [name, {length}] of files) {
    places[name] = {at, size: length};
    at += length;
}
const index = Buffer.from(JSON.stringify(places));
writeFileSync(pack, Buffer.concat([Buffer.from(`QUILLPACK 1 ${index.length}\n`), index, ...files.map(([, content]) => content)]));
