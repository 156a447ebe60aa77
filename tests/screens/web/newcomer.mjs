// node newcomer.mjs LOCAL_REALM PAGE [PICTURES]: somebody who has never played opens the game on a page that poses as a
// phone, and is in the village some taps later.
import {writeFileSync} from "node:fs";
import path from "node:path";
import {Browser} from "../e2e/hands.mjs";
import {Realm} from "../e2e/realm.mjs";

const [local_realm, game, pictures] = process.argv.slice(2);
const phone = new Browser();
const realm = new Realm(local_realm, game);
const has_heard = (what) => phone.lines.some((line) => line.includes(what));

try {
    const {host} = new URL(await realm.open());
    await phone.open(`http://${host}/?director=${encodeURIComponent(`ws://${host}`)}`, {isMobile: true, hasTouch: true});
    const {page} = phone;

    const tap = async (name) => {
        let place, last;
        do {  // what has just opened may not have its place yet
            last = String(place);
            place = (await phone.see(name)).r;
            await page.waitForTimeout(600);
        } while (String(place) !== last);
        const [x, y, width, height] = place;
        if (pictures) writeFileSync(path.join(pictures, `${name}.png`), await page.screenshot());
        await page.touchscreen.tap(x + width / 2, y + height / 2);
    };
    await phone.until(() => phone.screen.w.length > 0, "the title");
    const begun = Date.now();
    for (const name of ["New Adventurer", "3", "0", "Next", "Yes", "your name in Tev"]) await tap(name);
    for (const text of ["Newt", "newt@tev.example", "quillfeather"]) {
        await page.waitForFunction(() => document.activeElement.value === "");
        await page.keyboard.type(text);
        await page.tap("form button");
    }
    for (const name of ["Begin", "Start Game"]) await tap(name);
    await phone.until(() => has_heard("type=hello_ack"), "the village");
    const hand = await page.context().newCDPSession(page);
    const touch = (type, ...touchPoints) => hand.send("Input.dispatchTouchEvent", {type, touchPoints});
    for (let tries = 0; tries < 60 && !has_heard("type=intent_ack"); ++tries) {
        await touch("touchStart", {x: 120, y: 280});
        await touch("touchMove", {x: 120, y: 340});
        await page.waitForTimeout(1000);
        await touch("touchEnd");
    }
    await phone.until(() => has_heard("type=intent_ack"), "the first step");
    if (pictures) writeFileSync(path.join(pictures, "village.png"), await page.screenshot());
    console.log(`The first step was taken ${Math.round((Date.now() - begun) / 1000)} s after the title stood`);
} finally {
    await phone.close();
    realm.close();
}
