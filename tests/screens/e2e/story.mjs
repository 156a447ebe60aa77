// node story.mjs LOCAL_REALM GAME: one player's way through the whole game: a film, the village and all that opens there,
// the title again and again, the loss of the realm, and out, for somebody else to begin. The game is a program, or the
// page of the browser build.
import path from "node:path";
import {Browser, Desktop} from "./hands.mjs";
import {Realm} from "./realm.mjs";

const [local_realm, game] = process.argv.slice(2);
const in_browser = game.endsWith(".html");
const hands = in_browser ? new Browser() : new Desktop();
const realm = new Realm(local_realm, in_browser ? game : "web/page.html");  // the page brings the player along
const expect = (so, what) => { if (!so) throw new Error(what); };
const AWAY = /closing for a moment|Reconnecting|updating/;
realm.bring_film();

// With all elements, of which there is no more news then, and a chest and a chair where everybody begins.
function equip(account, records) {
    account.collected = Array.from({length: 64}, (_, i) => i + 1);
    account.bag = account.collected.map((kw) => ({kw, quantity: 5}));
    account.spells = ["shield"];
    const thing = (kind, x, y) => ({id: `story-${kind}`, kind, areaId: "village-of-tev", x, y, layer: 0});
    records.carryables = [...records.carryables, thing("chest", 25, 27), thing("kitchen-chair", 25, 29)];
}

const me = () => hands.find(/^me@/)?.t;
const has_seen_film = (place) => realm.records().accounts[place].seen.includes("opening-film");

async function go_in() {
    await hands.press(/^(Start Game|Continue)$/, "jump");
    await hands.see_off(/^(Start Game|Continue)$/);
}
async function leave() {
    await hands.press(/^Signed in as /, "Main Menu");
    await hands.press("Main Menu", "Continue");
    for (const of_the_area of [/^me@/, "jump", "Main Menu"]) await hands.see_off(of_the_area);
    return hands.names().join("; ");
}

// Somewhere else, whatever stands in the way.
async function walk() {
    const stood = await hands.until(me, "the player's body");
    for (let i = 0; i < 12 && me() === stood; ++i) await hands.hold("sdwa"[i % 4], 800);
    expect(me() !== stood, `The player stays at ${stood}`);
}

// With Aldous, who stands beside where everybody begins.
async function talk() {
    await hands.press("talk:wizard", "talk:bye");
    await hands.see_off("jump");
    await hands.press("talk:0", /north, the great door/i);
    await hands.press("talk:0", "jump");
}

// The next walk gets the player up again.
async function sit_down_elsewhere() {
    await hands.press("carry:kitchen-chair", "Pick up");
    await hands.press("Pick up", "put_down");
    await hands.press_away("put_down");
    await hands.press("carry:kitchen-chair", "Sit down");
    await hands.press_away("Sit down");
}

async function open_all() {
    for (const [what, close] of [["hud:ingredients", "stuff_close"], ["hud:spells", "stuff_close"], ["hud:cauldron", "cauldron_close"]]) {
        await hands.press(what, close);
        await hands.press_away(close);
    }
    await hands.press("carry:chest", "Open");
    await hands.press("Open", "chest_close");
    await hands.press_away("chest_close");
    for (const [paper, close] of [["World Map", "map_close"], ["Quests", "quests_close"]]) {
        await hands.press(/^Signed in as /, paper);
        await hands.press(paper, close);
        await hands.press_away(close);
    }
}

async function sign_out() {
    await hands.press("Account", "Sign out");
    await hands.press("Sign out", /^Sign out of /);
    await hands.press("Sign out", "New Adventurer");
}
async function sign_up() {
    await hands.press("New Adventurer", "3");
    for (const digit of "30") await hands.click_on(await hands.see(digit));
    await hands.press("Next", "Yes");
    await hands.press("Yes", "your name in Tev");
    for (const [field, text] of [["your name in Tev", "Newt"], ["email address", "newt@tev.example"], ["password", "quillfeather"]]) {
        await hands.click_on(await hands.see(field));
        await hands.type(text);
    }
    await hands.press("Sign Up", "Begin");
    await hands.press("Begin", "Continue");  // on this device somebody has played
}

try {
    await realm.prepare(equip);
    const address = await realm.open(), {port} = new URL(address);
    if (in_browser) {
        await hands.open(address);
        // Whoever starts before the page has heard of its films sees none until the next time.
        await hands.page.waitForFunction(() => performance.getEntriesByType("resource").some(({name}) => /films\.json/.test(name)));
    } else {
        const token = (await (await fetch(address)).text()).match(/--session-token=(\w+)/)[1];
        await hands.open(game, [`--director=ws://127.0.0.1:${port}`, `--session-token=${token}`], path.join(realm.folder, "player"));
    }

    await go_in();
    expect(/^\S+ — Quillhaven$/.test(await hands.title()), "The window doesn't say whose it is");
    await hands.until(() => has_seen_film(0), "the end of the film");
    await talk();
    await open_all();
    await sit_down_elsewhere();
    await walk();
    const title = await leave();
    for (let round = 0; round < 2; ++round) {
        await go_in();
        await hands.until(me, "the player's body");
        const now = await leave();
        expect(title === now, `The title isn't what it was:\n${title}\n${now}`);
    }
    console.log("Three times into the village and back");

    await realm.end();
    await hands.see(/tap to run while/);
    await hands.press_away(/tap to run while/);
    await realm.open(port);
    await hands.press("The realm is back", "Continue");
    console.log("The player ran until the realm was back");

    await go_in();
    await hands.until(me, "the player's body");
    await realm.end();
    await hands.see(AWAY);
    await realm.open(port);
    await hands.see_off(AWAY);
    await walk();
    await leave();
    console.log("The realm was away, and the player walks on");

    await sign_out();
    await hands.press("I already have an account", "Quill");
    await hands.press("Quill", "Continue");
    console.log("Who has no password came back without one");

    await sign_out();
    await sign_up();
    await go_in();
    await hands.until(() => has_seen_film(1), "the end of the film for somebody new");
    await walk();
    expect(!hands.find("hud:ingredients"), "Somebody new has a bag already");
    console.log("Somebody else has begun");
} finally {
    await hands.close();
    await realm.end();
    realm.close();
}
