// node play.mjs LOCAL_REALM PAGE [PICTURES]: a new player opens the game in the browser, takes a few steps through the
// village, loses the realm and stands there again when it is back. The bodies come as a pack, which the page keeps.
import {mkdirSync, writeFileSync} from "node:fs";
import path from "node:path";
import {launch, make_hideable} from "../../web/browser.mjs";
import {Realm} from "../../screens/e2e/realm.mjs";

const [local_realm, game, pictures] = process.argv.slice(2);
const log = [];
const browser = await launch();
const realm = new Realm(local_realm, game);
const site = path.join(realm.folder, "site");

function offer_bodies() {
    const packs = path.join(site, "download/packs"), places = JSON.stringify({"bodies/moth/moth.glb": {at: 0, size: 6}});
    const pack = `QUILLPACK 1 ${places.length}\n${places}a moth`;
    mkdirSync(packs, {recursive: true});
    writeFileSync(path.join(packs, "moths.pack"), pack);
    writeFileSync(path.join(packs, "characters.json"), JSON.stringify({version: "1", file: "moths.pack", bytes: pack.length}));
}

// The page's tables name one body, which it comes without.
function wear_moths(page) {
    return page.addInitScript(() => {
        let program;
        const onRuntimeInitialized = () => {
            const change = (table, how) => {
                const file = `/assets/ui/data/${table}.json`, content = JSON.parse(FS.readFile(file, {encoding: "utf8"}));
                how(content);
                FS.writeFile(file, JSON.stringify(content));
            };
            change("faces", (faces) => faces.characters = [{id: "moth", set: "moth"}]);
            change("kinds", ({kinds}) => Object.values(kinds).forEach((kind) => delete kind.bodySet));
        };
        Object.defineProperty(window, "Module", {
            get: () => program,
            set: (given) => program = Object.assign(given, {onRuntimeInitialized}),
        });
    });
}

// The first line that fits, of all since the given one.
async function hear(what, since = 0, within_ms = 120_000) {
    for (const end = Date.now() + within_ms; Date.now() < end;) {
        const line = log.slice(since).find((said) => what.test(said));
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

// From the title, once the realm has made the village ready.
async function start(page, since = 0) {
    await hear(/\[title\] warm_area \S+: /, since);
    await settle(page);
    await page.mouse.click(60, 20);
    return hear(/type=hello_ack entity=(\S+)/, since);
}

async function picture(page, name) {
    if (pictures) writeFileSync(path.join(pictures, `${name}.png`), await page.screenshot());
}

try {
    offer_bodies();
    realm.command[1].push(`--site=${site}`);
    const address = await realm.open();
    const page = await browser.newPage({viewport: {width: 422, height: 195}});
    page.on("console", (message) => log.push(message.text()));
    page.on("pageerror", (error) => log.push(String(error)));
    await make_hideable(page);
    await wear_moths(page);
    let packs = 0;
    page.on("request", (request) => packs += request.url().endsWith("moths.pack"));
    await page.addInitScript(() => {
        const send = WebSocket.prototype.send;
        window.messages = 0;
        WebSocket.prototype.send = function(...message) { ++window.messages, send.apply(this, message); };
    });
    await page.goto(address);
    await start(page);
    await settle(page);
    await page.keyboard.down("s");
    await hear(/type=intent_ack seq=3 /);
    await page.keyboard.up("s");
    let seen = 0;  // a busy browser may take its picture before the first frame is on it
    for (const end = Date.now() + 30_000; seen < 20 && Date.now() < end;) seen = await colours(page);
    await picture(page, "village");
    if (seen < 20) throw new Error(`The picture of the village has only ${seen} colours`);
    const refused = log.find((line) => /intent_rejected|reconcile_correction/.test(line));
    if (refused) throw new Error(refused);

    // Else the area would take the player for gone.
    await page.evaluate(() => {
        window.hide(true);
        window.messages = 0;
    });
    await page.waitForFunction(() => window.messages > 1, null, {polling: 100, timeout: 30_000});
    await page.evaluate(() => window.hide(false));
    console.log(`Three steps through the village, in ${seen} colours`);

    const stood = log.findLast((line) => /type=intent_ack/.test(line)).match(/x=\d+ y=\d+/)[0];
    let since = log.length;
    await realm.end();  // which saves the last step, too
    await hear(/type=notice word=updating/, since);
    await picture(page, "realm away");
    const new_address = await realm.open(new URL(address).port);
    const [, body, cell] = await hear(/type=hello_ack entity=(\S+) (x=\d+ y=\d+)/, since);
    if (cell !== stood) throw new Error(`The player stood at ${stood}, and is back at ${cell}`);
    console.log("Back in the same place after the realm was away");

    since = log.length;
    await page.reload();
    const [, same_body] = await start(page, since);
    if (same_body !== body) throw new Error("The page is somebody else after the realm's restart");
    console.log("The same player on the same page");

    if (packs !== 1) throw new Error(`The bodies were fetched ${packs} times, and not once for both visits`);
    since = log.length;
    const devtools = await page.context().newCDPSession(page);
    await devtools.send("Storage.clearDataForOrigin", {origin: new URL(address).origin, storageTypes: "all"});
    await page.goto(new_address);  // the old one brings nobody along any more
    await start(page, since);
    if (packs !== 2) throw new Error("The page had lost its storage, and didn't fetch the bodies again");
    console.log("The bodies came once, and again when they were lost");
} finally {
    await browser.close();
    realm.close();
}
