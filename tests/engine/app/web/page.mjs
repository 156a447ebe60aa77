// node page.mjs PROGRAM: what a browser takes from a page, and gives back: its graphics context, and its frames.
import {open} from "../../../../web/browser.mjs";

const {page, ended, close} = await open(process.argv[2], {args: ["--page=materials"], prepare: (page) =>
    page.addInitScript(() => {
        // A browser keeps back the frames of a page that it hides.
        const next = window.requestAnimationFrame.bind(window), kept = [];
        window.hidden = false;
        window.requestAnimationFrame = (frame) => next((time) => window.hidden ? kept.push(frame) : frame(time));
        Object.defineProperty(document, "hidden", {get: () => window.hidden});
        window.hide = (on) => {
            window.hidden = on;
            document.dispatchEvent(new Event("visibilitychange"));
            if (!on) kept.splice(0).forEach((frame) => next(frame));
        };
        window.frames_run = 0;
    })});
ended.then(() => { throw new Error("The program ended"); });

const run = (count) => page.evaluate(async (wanted) => {
    Module.postMainLoop = () => ++window.frames_run;
    const end = performance.now() + 60_000, from = window.frames_run;
    while (window.frames_run < from + wanted && performance.now() < end) await new Promise((wake) => setTimeout(wake, 20));
    return window.frames_run - from >= wanted;
}, count);
const expect = (so, what) => { if (!so) throw new Error(what); };

try {
    expect(await run(3), "The page draws nothing");
    const before = await page.screenshot();

    await page.evaluate(() => {
        window.context = document.getElementById("canvas").getContext("webgl2").getExtension("WEBGL_lose_context");
        window.context.loseContext();
    });
    expect(await run(3), "Without its graphics context the program stands still");
    await page.evaluate(() => window.context.restoreContext());
    expect(await run(5), "The program does not go on with its new graphics context");
    expect(before.equals(await page.screenshot()), "The picture has not come back");

    await page.evaluate(() => window.hide(true));
    expect(await run(5), "A hidden page runs no frames");
    await page.evaluate(() => window.hide(false));
    expect(await run(5), "A page that is shown again runs no frames");
    console.log("The page goes on");
} finally {
    await close();
}
