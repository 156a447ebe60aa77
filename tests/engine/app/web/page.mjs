// node page.mjs PROGRAM: what a browser takes from a page, and gives back: its graphics context, its frames, and what it
// has kept, also for other tabs. One that can't be fetched says so.
import {make_hideable, open} from "../../../web/browser.mjs";

const opened_behind_another = (page) => make_hideable(page, true);
const {page, ended, close} = await open(process.argv[2], {args: ["--page=materials"], prepare: opened_behind_another});
ended.then(() => { throw new Error("The program ended"); });
const complaints = [];
page.on("console", (message) => message.text().startsWith("WebGL: ") && complaints.push(message.text()));

const run = (count) => page.evaluate(async (wanted) => {
    let frames = 0;
    Module.postMainLoop = () => ++frames;
    if (window.MainLoop) window.MainLoop.postMainLoop = [Module.postMainLoop];  // newer toolchains ask only once
    const end = performance.now() + 60_000;
    while (frames < wanted && performance.now() < end) await new Promise((wake) => setTimeout(wake, 20));
    return frames >= wanted;
}, count);
const expect = (so, what) => { if (!so) throw new Error(what); };

try {
    expect(await run(3), "Behind another page it runs no frames");
    await page.evaluate(() => window.hide(false));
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
    expect(complaints.length === 0, `The browser complains: ${complaints[0]}`);

    await page.evaluate(() => window.hide(true));
    expect(await run(5), "A hidden page runs no frames");
    await page.evaluate(() => window.hide(false));
    expect(await run(5), "A page that is shown again runs no frames");

    await page.evaluate(() => Object.defineProperty(navigator, "maxTouchPoints", {value: 10}));
    expect(!await page.evaluate(() => window.fingersFirst()), "A laptop whose screen can be touched counts as a phone");

    const open_tab = async () => {
        const [tab] = await Promise.all([page.waitForEvent("popup"), page.evaluate(() => void window.open(location.href))]);
        await tab.waitForFunction(() => window.Module?.calledRun);
        return tab;
    };
    const keep = (tab, name) => tab.evaluate((place) => {
        FS.mkdirTree("/player/kept");
        FS.writeFile(place, "kept");
        Module.keepPlayerFile(place);
    }, `/player/kept/${name}`);
    const [one, other] = [await open_tab(), await open_tab()];
    await keep(one, "one");
    await keep(other, "other");
    await other.waitForTimeout(500);
    const kept = await (await open_tab()).evaluate(() => FS.readdir("/player/kept").slice(2).sort().join());
    expect(kept === "one,other", `Of two tabs' files there are: ${kept}`);
    const fault = await other.evaluate(async () => {
        IDBFS.dbs = {};
        IDBFactory.prototype.open = () => {  // as where the player lets no page keep anything
            const request = {};
            queueMicrotask(() => request.onerror({target: request, preventDefault() {}}));
            return request;
        };
        const failed = new Promise((tell) => addEventListener("error", ({message}) => tell(message)));
        Module.keepPlayerFile("/player/kept/other");
        return Promise.race([failed, new Promise((wake) => setTimeout(wake, 200))]);
    });
    expect(!fault, `Where nothing can be kept, the page fails: ${fault}`);

    await page.route("**/engine_gallery.js", (request) => request.abort());
    await page.reload();
    await page.waitForFunction(() => document.querySelector("[role=status]")?.textContent, undefined, {timeout: 20_000});
    console.log("The page goes on");
} finally {
    await close();
}
