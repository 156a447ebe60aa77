// node thumbs.mjs LOCAL_REALM PAGE [PICTURES]: on a page that poses as a phone, one thumb walks and runs through the
// village for a minute, the other jumps and casts, and a third finger turns the camera. A spell's picture is lost on its
// way there.
import {writeFileSync} from "node:fs";
import path from "node:path";
import {Browser} from "./hands.mjs";
import {Realm} from "./realm.mjs";

const [local_realm, game, pictures] = process.argv.slice(2);
const SECONDS = 60;
const phone = new Browser();
const realm = new Realm(local_realm, game);
const expect = (so, what) => { if (!so) throw new Error(what); };
const told = (what, since = 0) => phone.lines.slice(since).filter((line) => line.includes(what)).length;

// The player knows two spells that may be cast in the village, and all elements: no card of a new one stands in the way.
const elements = Array.from({length: 64}, (_, i) => i + 1);
const know_all = (account) =>
    Object.assign(account, {spells: ["shield", "stamina"], collected: elements, bag: elements.map((kw) => ({kw, quantity: 200}))});

let asked = 0;
const lose_once = (page) => page.route("**/signs/spell-shield.png", (picture) => asked++ ? picture.continue() : picture.abort());

try {
    await realm.prepare(know_all);
    const address = await realm.open();
    await phone.open(`${address}&area=village-of-tev`, {isMobile: true, hasTouch: true, deviceScaleFactor: 0.4}, lose_once);
    await phone.press("Start Game", "jump");
    await phone.until(() => phone.find(/^me@/), "the player's body");

    // The browser's own line to its fingers can't lift one of them alone.
    const fingers = new Map();
    const touch = (...events) => phone.page.evaluate((events) => {
        const canvas = document.querySelector("canvas");
        const points = (fingers) => fingers.map(({id, x, y}) => new Touch({identifier: id, target: canvas, clientX: x, clientY: y}));
        for (const {type, all, changed} of events)
            canvas.dispatchEvent(new TouchEvent(type, {touches: points(all), targetTouches: points(all), changedTouches: points(changed), bubbles: true, cancelable: true}));
    }, events);
    const event = (type, changed) => ({type, all: [...fingers.values()].map((one) => ({...one})), changed: changed.map((one) => ({...one}))});
    const set_down = (id, x, y) => (fingers.set(id, {id, x, y}), event("touchstart", [fingers.get(id)]));
    const lift = (id) => {
        const finger = fingers.get(id);
        fingers.delete(id);
        return event("touchend", [finger]);
    };
    const down = (...where) => touch(set_down(...where)), up = (id) => touch(lift(id));

    const since = phone.lines.length, begun = Date.now(), places = new Set();
    await down(0, 150, 260);
    for (let i = 0; Date.now() - begun < SECONDS * 1000; ++i) {
        const angle = i / 12, reach = i % 90 < 45 ? 100 : 45;  // now a run, now a walk
        fingers.set(0, {id: 0, x: 150 + reach * Math.cos(angle), y: 260 + reach * Math.sin(angle)});
        if (fingers.has(2)) fingers.get(2).x += 4;
        await touch(event("touchmove", [...fingers.values()]));
        const pad = i % 10 === 5 && phone.find([/^bar:shield/, "jump", /^bar:stamina/][Math.floor(i / 10) % 3]);  // none while the player swims
        if (pad) await touch(set_down(1, pad.r[0] + pad.r[2] / 2, pad.r[1] + pad.r[3] / 2), lift(1));
        if (i % 60 === 30) await down(2, 420, 150);
        if (i % 60 === 55 && fingers.has(2)) await up(2);
        places.add(phone.find(/^me@/)?.t);
        if (pictures && i === 30) writeFileSync(path.join(pictures, "thumbs.png"), await phone.page.screenshot());
        await phone.page.waitForTimeout(30);
    }
    for (const id of [...fingers.keys()]) await up(id);

    const refused = told("type=intent_rejected", since), corrected = told("type=reconcile_correction", since);
    const tapped = told("type=tap_", since), steps = told("type=intent_ack", since), casts = told("type=spell_seen", since);
    console.log(`${steps} steps to ${places.size} places: ${refused} refused, ${corrected} corrected, ${tapped} taps on the world, ${casts} casts`);
    expect(places.size > 15, "The walk halts");
    // A machine that halts for a second can cost a step.
    const reasons = phone.lines.slice(since).filter((line) => line.includes("type=intent_rejected")).join("\n");
    expect(refused < 3 && corrected < 3, `The area refuses steps\n${reasons}`);
    expect(tapped === 0, "Presses on the HUD reach the world");
    expect(casts > 0, "Nothing is cast");
    expect(asked > 1, "A picture that was lost is never fetched again");
} finally {
    await phone.close();
    realm.close();
}
