// node story.mjs LOCAL_REALM GAME: from the title into the village and back, again and again, and through the loss of the
// realm. The game is a program, or the page of the browser build.
import {spawn} from "node:child_process";
import {mkdtempSync, rmSync} from "node:fs";
import {tmpdir} from "node:os";
import path from "node:path";
import {createInterface} from "node:readline";
import {Browser, Desktop} from "./hands.mjs";

const [local_realm, game] = process.argv.slice(2);
const in_browser = game.endsWith(".html");
const folder = mkdtempSync(path.join(tmpdir(), "story-"));
const hands = in_browser ? new Browser() : new Desktop();
const expect = (so, what) => { if (!so) throw new Error(what); };
let realm;

// Gives where to play.
function open_realm(port) {
    const page = in_browser ? game : "web/page.html";  // it brings the player along
    realm = spawn(local_realm, [`--port=${port}`, `--folder=${path.join(folder, "realm")}`, "--content=content", `--web=${page}`],
        {stdio: ["ignore", "pipe", "inherit"]});
    return new Promise((told) => createInterface(realm.stdout).on("line", (line) => {
        const address = line.match(/Play at (\S+)/);
        if (address) told(address[1]);
    }));
}
function end_realm() {
    return new Promise((ended) => realm.kill() ? realm.on("exit", ended) : ended());
}

const AWAY = /closing for a moment|Reconnecting|updating/;
const me = () => hands.find(/^me@/)?.t;

// Somewhere else, whatever stands in the way.
async function walk() {
    const stood = await hands.until(me, "the player's body");
    for (let i = 0; i < 12 && me() === stood; ++i) await hands.hold("sdwa"[i % 4], 800);
    expect(me() !== stood, `The player stays at ${stood}`);
}

// With Aldous, who stands beside where everybody begins. A look at the map and the quests, too.
async function look_around() {
    await hands.press("talk:wizard", "talk:bye");
    await hands.see_off("jump");
    await hands.press("talk:0", /north, the great door/i);
    await hands.press(/north, the great door/i, "jump");
    for (const [paper, close] of [["World Map", "map_close"], ["Quests", "quests_close"]]) {
        await hands.press(/^Signed in as /, paper);
        await hands.press(paper, close);
        await hands.press_away(close);
    }
}

try {
    const address = await open_realm(0);
    if (in_browser) {
        await hands.open(address);
    } else {
        const token = (await (await fetch(address)).text()).match(/--session-token=(\w+)/)[1];
        await hands.open(game, [`--director=ws://127.0.0.1:${new URL(address).port}`, `--session-token=${token}`],
            path.join(folder, "player"));
    }

    await hands.see("Start Game");
    let title;
    for (let round = 0; round < 3; ++round) {
        await hands.press(/^(Start Game|Continue)$/, "jump");
        await hands.see_off(/^(Start Game|Continue)$/);
        if (round === 0) await look_around();
        await walk();
        await hands.press(/^Signed in as /, "Main Menu");
        await hands.press("Main Menu", "Continue");
        await hands.see_off(/^me@/);
        await hands.see_off("jump");
        await hands.see_off("Main Menu");
        const now = hands.names().join("; ");
        expect(!title || title === now, `The title isn't what it was:\n${title}\n${now}`);
        title = now;
    }
    console.log("Three times into the village and back");

    await hands.press("Continue", "jump");
    const {port} = new URL(address);
    await end_realm();
    await hands.see(AWAY);
    await open_realm(port);
    await hands.see_off(AWAY);
    await walk();
    console.log("The realm was away, and the player walks on");
} finally {
    await hands.close();
    await end_realm();
    rmSync(folder, {recursive: true, force: true});
}
