// node newcomer.mjs LOCAL_REALM PAGE [PICTURES]: somebody who has never played opens the game on a page that poses as a
// phone, and is in the village some taps later.
import {spawn} from "node:child_process";
import {mkdtempSync, rmSync, writeFileSync} from "node:fs";
import {tmpdir} from "node:os";
import path from "node:path";
import {createInterface} from "node:readline";
import {launch, skip_films} from "../../../web/browser.mjs";

const [local_realm, game, pictures] = process.argv.slice(2);
const folder = mkdtempSync(path.join(tmpdir(), "newcomer-"));
const log = [];
const realm = spawn(local_realm, ["--port=0", `--folder=${folder}`, "--content=content", `--web=${game}`],
    {stdio: ["ignore", "pipe", "inherit"]});
createInterface(realm.stdout).on("line", (line) => log.push(line));
const browser = await launch();

async function until(find, what, within_ms = 120_000) {
    for (const end = Date.now() + within_ms; Date.now() < end;) {
        const found = await find();
        if (found) return found;
        await new Promise((wake) => setTimeout(wake, 50));
    }
    throw new Error(`${what} never came. The last lines:\n${log.slice(-20).join("\n")}`);
}
const hear = (what) => until(() => log.find((line) => what.test(line))?.match(what), what);

// What the game says of its screen: the newest that is whole.
function on_screen() {
    const told = new Map();
    for (const line of log) {
        const [, number, part, parts, text] = line.match(/^\[tev-e2e-ui\] (\d+) (\d+)\/(\d+) (.*)/) ?? [];
        if (number) told.set(number, [...(part === "1" ? [] : told.get(number)), text]), told.parts = +parts;
    }
    const texts = [...told.values()].at(-1) ?? [];
    return texts.length === told.parts ? JSON.parse(texts.join("")).w : [];
}

try {
    const [, port] = await hear(/Open on port (\d+)/);
    const director = `ws://127.0.0.1:${port}`;
    const page = await browser.newPage({viewport: {width: 844, height: 390}, isMobile: true, hasTouch: true});
    page.on("console", (message) => log.push(message.text()));
    page.on("pageerror", (error) => log.push(String(error)));
    await skip_films(page);
    await page.addInitScript((own_realm) => {
        window.Module = {onRuntimeInitialized: () => FS.writeFile("/player/director_override.txt", own_realm)};
    }, director);
    await page.goto(`http://127.0.0.1:${port}/?director=${encodeURIComponent(director)}`);

    const place_of = (name) => until(() => on_screen().find(({t}) => t === name)?.r, `"${name}"`);
    const tap = async (name) => {
        let place, last;
        do {  // what has just opened may not have its place yet
            last = String(place);
            place = await place_of(name);
            await page.waitForTimeout(600);
        } while (String(place) !== last);
        const [x, y, width, height] = place;
        if (pictures) writeFileSync(path.join(pictures, `${name}.png`), await page.screenshot());
        await page.touchscreen.tap(x + width / 2, y + height / 2);
    };
    await until(() => on_screen().length > 0, "The title");
    const begun = Date.now();
    for (const name of ["New Adventurer", "3", "0", "Next", "Yes", "your name in Tev"]) await tap(name);
    for (const text of ["Newt", "newt@tev.example", "quillfeather"]) {
        await until(() => page.evaluate(() => document.activeElement.value === ""), "An empty field of the page");
        await page.keyboard.type(text);
        await page.tap("form button");
    }
    for (const name of ["Begin", "Start Game"]) await tap(name);
    await hear(/type=hello_ack/);
    const hand = await page.context().newCDPSession(page);
    const touch = (type, ...touchPoints) => hand.send("Input.dispatchTouchEvent", {type, touchPoints});
    for (let tries = 0; tries < 60 && !log.some((line) => /type=intent_ack/.test(line)); ++tries) {
        await touch("touchStart", {x: 120, y: 280});
        await touch("touchMove", {x: 120, y: 340});
        await page.waitForTimeout(1000);
        await touch("touchEnd");
    }
    await hear(/type=intent_ack/);
    if (pictures) writeFileSync(path.join(pictures, "village.png"), await page.screenshot());
    console.log(`The first step was taken ${Math.round((Date.now() - begun) / 1000)} s after the title stood`);
} finally {
    await browser.close();
    realm.kill("SIGKILL");
    rmSync(folder, {recursive: true, force: true});
}
