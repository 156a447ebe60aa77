// node play.mjs LOCAL_REALM PAGE: a new player opens the game in the browser, and takes a few steps through the village.
import {spawn} from "node:child_process";
import {mkdtempSync, rmSync, writeFileSync} from "node:fs";
import {tmpdir} from "node:os";
import path from "node:path";
import {createInterface} from "node:readline";
import {launch, make_hideable} from "../../../web/browser.mjs";

const [local_realm, game, picture] = process.argv.slice(2);
const folder = mkdtempSync(path.join(tmpdir(), "play-"));
const realm = spawn(local_realm, ["--port=0", `--folder=${folder}`, "--content=content", `--web=${game}`],
    {stdio: ["ignore", "pipe", "inherit"]});
const log = [];
const browser = await launch();

// The first line that fits, from now or from before.
async function hear(what, within_ms = 120_000) {
    for (const end = Date.now() + within_ms; Date.now() < end;) {
        const line = log.find((said) => what.test(said));
        if (line) return line.match(what);
        await new Promise((wake) => setTimeout(wake, 50));
    }
    throw new Error(`Nothing was heard of ${what}. The last lines:\n${log.slice(-30).join("\n")}`);
}

// The first pictures take long on a machine that draws without a graphics card.
function settle(page) {
    return page.evaluate(async () => {
        const next = () => new Promise(requestAnimationFrame);
        for (let quick = 0, last = await next(); quick < 3;) {
            const now = await next();
            quick = now - last < 1500 ? quick + 1 : 0;
            last = now;
        }
    });
}

// How many different colours there are, roughly: an empty screen has one or two.
async function colours(page) {
    const shot = `data:image/png;base64,${(await page.screenshot()).toString("base64")}`;
    return page.evaluate(async (address) => {
        const image = await createImageBitmap(await (await fetch(address)).blob());
        const canvas = new OffscreenCanvas(64, 36), brush = canvas.getContext("2d");
        brush.drawImage(image, 0, 0, 64, 36);
        const bytes = brush.getImageData(0, 0, 64, 36).data, seen = new Set();
        for (let i = 0; i < bytes.length; i += 4) seen.add(bytes.slice(i, i + 3).map((part) => part >> 4).join());
        return seen.size;
    }, shot);
}

try {
    createInterface(realm.stdout).on("line", (line) => log.push(line));
    const [, address] = await hear(/Play at (\S+)/);
    const page = await browser.newPage({viewport: {width: 422, height: 195}});
    page.on("console", (message) => log.push(message.text()));
    page.on("pageerror", (error) => log.push(String(error)));
    await make_hideable(page);
    await page.addInitScript(() => {
        const send = WebSocket.prototype.send;
        window.messages = 0;
        WebSocket.prototype.send = function(...message) { ++window.messages, send.apply(this, message); };
    });
    await page.goto(address);
    await hear(/type=hello_ack/);
    await settle(page);
    await page.keyboard.down("s");
    await hear(/type=intent_ack seq=3 /);
    await page.keyboard.up("s");
    if (picture) writeFileSync(picture, await page.screenshot());
    const seen = await colours(page);
    if (seen < 20) throw new Error(`The picture of the village has only ${seen} colours`);
    const refused = log.find((line) => /intent_rejected|reconcile_correction/.test(line));
    if (refused) throw new Error(refused);

    // Else the area would take the player for gone.
    await page.evaluate(() => {
        window.hide(true);
        window.messages = 0;
    });
    await page.waitForFunction(() => window.messages > 1, null, {polling: 100, timeout: 30_000});
    console.log(`Three steps through the village, in ${seen} colours`);
} finally {
    await browser.close();
    realm.kill("SIGTERM");
    await new Promise((ended) => realm.on("exit", ended));
    rmSync(folder, {recursive: true, force: true});
}
