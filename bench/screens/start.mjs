// node bench/screens/start.mjs [PAGE]: the way into the world in the browser, without drawing: how long the page takes
// until it can be entered, and how long the ball of light hangs there before the area stands below it. Without a page it
// is that of the browser build.
import {Browser} from "../../tests/screens/e2e/hands.mjs";
import {Realm} from "../../tests/screens/e2e/realm.mjs";

const ENTER = /^(Start Game|Continue)$/;
const realm = new Realm("build/dev/bin/local_realm", process.argv[2] ?? "build/web/bin/quillhaven.html", "--site=build/dev/site");
const hands = new Browser();

function draw_nothing() {
    for (const name of ["clear", "drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced", "blitFramebuffer"])
        WebGL2RenderingContext.prototype[name] = () => {};
}

try {
    await realm.prepare((account) => Object.assign(account, {seen: ["opening-film"], under13: false}));
    const address = await realm.open();
    for (const how of ["opened", "reloaded", "reloaded"]) {
        Object.assign(hands, {lines: [], screen: {w: []}});
        const begun = Date.now();
        if (hands.page) await hands.page.reload();
        else await hands.open(address, {}, (page) => page.addInitScript(draw_nothing));
        await hands.see(ENTER);
        const opened = Date.now();
        await hands.press_until(() => !hands.find(ENTER), ENTER);
        const descent = await hands.until(() => hands.lines.find((line) => /phase=descent/.test(line)), "the descent");
        console.log(`${how}: ${((opened - begun) / 1000).toFixed(1)} s until the page can be entered,`,
                    `${descent.match(/t=([\d.]+)/)[1]} s from there until the world stands (goal: 3.2)`);
    }
} finally {
    await hands.close();
    realm.close();
}
