// node tests/web/run.mjs build/web/bin/<name>.js [arguments]: runs a program of the browser build as if it were a native one.
// What it writes into its --save=folder lands there on this machine.
import {mkdirSync, readdirSync, writeFileSync} from "node:fs";
import path from "node:path";
import {start} from "../engine/net/hosts.mjs";
import {open} from "./browser.mjs";

const [program, ...args] = process.argv.slice(2);
const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => name.startsWith("GTEST_")));
const hosts = await start();  // for tests that talk to servers
env.HOSTS_PORT = String(hosts.port);
const folder = args.find((arg) => arg.startsWith("--save="))?.slice("--save=".length);
// Nobody here waits for what the game fetches once its title stands, nor pictures for the painted skies and all letters.
const late = readdirSync(path.join(path.dirname(program), "assets"), {recursive: true});
const files = late.filter((file) => path.extname(file) && !file.endsWith(".gz") && (folder || !file.includes("/far/")))
    .map((file) => `assets/${file}`);
const {page, ended, close} = await open(program, {args, env, folders: folder ? [folder] : [], files});
process.exitCode = await ended;
if (folder) {
    mkdirSync(folder, {recursive: true});
    const names = await page.evaluate((at) => FS.readdir(at).filter((name) => !name.startsWith(".")), folder);
    for (const name of names) {
        const file = await page.evaluate((at) => new Promise((read) => {
            const reader = new FileReader();
            reader.onload = () => read(reader.result);
            reader.readAsDataURL(new Blob([FS.readFile(at)]));
        }), path.join(folder, name));
        writeFileSync(path.join(folder, name), Buffer.from(file.split(",")[1], "base64"));
    }
}
await close();
hosts.server.close();
