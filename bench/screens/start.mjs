// node bench/screens/start.mjs [PAGE]: the way into the world in the browser, without drawing: how long the page takes
// until it can be entered, and how long the ball of light hangs there before the area stands below it. First the same as
// somebody new has it on a phone: over a line of 9 Mbit/s, with a processor four times slower, and with nothing of the
// game in the browser yet. Without a page it is that of the browser build.
import {Browser} from "../../tests/screens/e2e/hands.mjs";
import {Realm} from "../../tests/screens/e2e/realm.mjs";

const ENTER = /^(Start Game|Continue)$/;
const realm = new Realm("build/dev/bin/local_realm", process.argv[2] ?? "build/web/bin/quillhaven.html", "--site=build/dev/site");

function draw_nothing() {
    for (const name of ["clear", "drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced", "blitFramebuffer"])
        WebGL2RenderingContext.prototype[name] = () => {};
}

// Holds the page back; gives how many bytes have come over the line.
async function make_slow(page) {
    const line = await page.context().newCDPSession(page);
    let bytes = 0;
    line.on("Network.loadingFinished", ({encodedDataLength}) => bytes += encodedDataLength);
    await line.send("Network.enable");
    await line.send("Network.emulateNetworkConditions", {offline: false, latency: 40, downloadThroughput: 9e6 / 8, uploadThroughput: 3e6 / 8});
    await line.send("Emulation.setCPUThrottlingRate", {rate: 4});
    return () => (bytes / 1e6).toFixed(1);
}

async function enter(hands) {
    await hands.press_until(() => !hands.find(ENTER), ENTER);
    const descent = await hands.until(() => hands.lines.find((line) => /phase=descent/.test(line)), "the descent");
    return descent.match(/t=([\d.]+)/)[1];
}

async function as_somebody_new(address) {
    const phone = new Browser();
    const seconds_since = (begun) => ((Date.now() - begun) / 1000).toFixed(1);
    try {
        let megabytes, begun;
        await phone.open(address, {}, async (page) => {
            await page.addInitScript(draw_nothing);
            megabytes = await make_slow(page);
            begun = Date.now();
        });
        await phone.until(() => phone.screen.w.length, "the first picture");
        console.log(`on a phone: the title stands after ${seconds_since(begun)} s and ${megabytes()} MB (goals: 8 and 4),`);
        await phone.until(() => phone.find(ENTER), "the way in");
        const entered = seconds_since(begun);
        await enter(phone);
        console.log(`            can be entered after ${entered} s, and the world stands after ${seconds_since(begun)} s and ${megabytes()} MB (goal: 7)`);
    } finally {
        await phone.close();
    }
}

const hands = new Browser();
try {
    await realm.prepare((account) => Object.assign(account, {seen: ["opening-film"], under13: false}));
    const address = await realm.open();
    await as_somebody_new(address);
    for (const how of ["opened", "reloaded", "reloaded"]) {
        Object.assign(hands, {lines: [], screen: {w: []}});
        const begun = Date.now();
        if (hands.page) await hands.page.reload();
        else await hands.open(address, {}, (page) => page.addInitScript(draw_nothing));
        await hands.see(ENTER);
        const opened = Date.now();
        console.log(`${how}: ${((opened - begun) / 1000).toFixed(1)} s until the page can be entered,`,
                    `${await enter(hands)} s from there until the world stands (goal: 3.2)`);
    }
} finally {
    await hands.close();
    realm.close();
}
