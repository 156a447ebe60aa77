// node thumbs.mjs LOCAL_REALM PAGE [PICTURES]: on a page that poses as a phone, one thumb walks and runs through the
// village for a minute, the other jumps and casts, and a third finger turns the camera.
import {spawn} from "node:child_process";
import {mkdtempSync, rmSync, writeFileSync} from "node:fs";
import {tmpdir} from "node:os";
import path from "node:path";
import {createInterface} from "node:readline";
import {Browser} from "./hands.mjs";

const [local_realm, game, pictures] = process.argv.slice(2);
const SECONDS = 60;
const folder = mkdtempSync(path.join(tmpdir(), "thumbs-"));
const phone = new Browser();
const realm = spawn(local_realm, ["--port=0", `--folder=${folder}`, "--content=content", `--web=${game}`],
    {stdio: ["ignore", "pipe", "inherit"]});
const expect = (so, what) => { if (!so) throw new Error(what); };
const told = (what, since = 0) => phone.lines.slice(since).filter((line) => line.includes(what)).length;

try {
    const address = await new Promise((heard) => createInterface(realm.stdout).on("line", (line) => {
        const found = line.match(/Play at (\S+)/);
        if (found) heard(found[1]);
    }));
    await phone.open(`${address}&area=village-of-tev`, {isMobile: true, hasTouch: true});
    await phone.press("Start Game", "jump");
    await phone.until(() => phone.find(/^me@/), "the player's body");

    const line = await phone.page.context().newCDPSession(phone.page);
    const fingers = new Map();
    const touch = (type) => line.send("Input.dispatchTouchEvent", {type, touchPoints: [...fingers.values()]});
    const down = (id, x, y) => (fingers.set(id, {id, x, y}), touch("touchStart"));
    const up = (id) => (fingers.delete(id), touch(fingers.size ? "touchMove" : "touchEnd"));  // who is missing lets go

    const since = phone.lines.length, begun = Date.now(), places = new Set();
    await down(0, 150, 260);
    for (let i = 0; Date.now() - begun < SECONDS * 1000; ++i) {
        const angle = i / 12, reach = i % 90 < 45 ? 100 : 45;  // now a run, now a walk
        fingers.set(0, {id: 0, x: 150 + reach * Math.cos(angle), y: 260 + reach * Math.sin(angle)});
        if (fingers.has(2)) fingers.get(2).x += 4;
        await touch("touchMove");
        const pad = phone.find(i % 40 === 5 ? "jump" : /^(bar:|jump)/);  // none while the player swims
        if (i % 20 === 5 && pad) await down(1, pad.r[0] + pad.r[2] / 2, pad.r[1] + pad.r[3] / 2);
        if (i % 20 === 8 && fingers.has(1)) await up(1);
        if (i % 60 === 30) await down(2, 420, 150);
        if (i % 60 === 55 && fingers.has(2)) await up(2);
        places.add(phone.find(/^me@/)?.t);
        if (pictures && i === 30) writeFileSync(path.join(pictures, "thumbs.png"), await phone.page.screenshot());
        await phone.page.waitForTimeout(30);
    }
    for (const id of [...fingers.keys()]) await up(id);

    const refused = told("type=intent_rejected", since), corrected = told("type=reconcile_correction", since);
    const tapped = told("type=tap_", since), steps = told("type=intent_ack", since);
    console.log(`${steps} steps to ${places.size} places: ${refused} refused, ${corrected} corrected, ${tapped} taps on the world`);
    expect(places.size > 15, "The walk halts");
    expect(refused === 0 && corrected === 0, "The area refuses steps");
    expect(tapped === 0, "Presses on the HUD reach the world");
} finally {
    await phone.close();
    realm.kill("SIGKILL");
    rmSync(folder, {recursive: true, force: true});
}
