// Plays the game from outside, by what it tells of its screen: on a desktop with a window and a pointer of its own, or
// in a browser.
import {execFileSync, spawn} from "node:child_process";
import {mkdirSync, writeFileSync} from "node:fs";
import path from "node:path";
import {createInterface} from "node:readline";
import {launch, skip_films} from "../../web/browser.mjs";

const nap = (ms) => new Promise((wake) => setTimeout(wake, ms));

class Hands {
    lines = [];
    screen = {w: []};
    pieces = [];

    hear(line) {
        this.lines.push(line);
        const piece = line.match(/\[tev-e2e-ui\] \d+ (\d+)\/(\d+) (.*)/s);
        if (!piece) return;
        if (piece[1] === "1") this.pieces = [];
        this.pieces.push(piece[3]);
        if (piece[1] !== piece[2]) return;
        this.screen = JSON.parse(this.pieces.join(""));
        const skip = this.find("Skip intro video");
        if (skip) this.click_on(skip);
    }

    // The topmost of that name.
    find(name) {
        return this.screen.w.findLast(({t}) => name instanceof RegExp ? name.test(t) : t === name);
    }
    names() {
        return this.screen.w.filter(({k}) => k !== "e").map(({k, t}) => `${k} ${t}`);
    }

    // Until it is so: what `so` gives then.
    async until(so, what, within_ms = 90_000) {
        for (const end = Date.now() + within_ms; Date.now() < end; await nap(100)) {
            const found = so();
            if (found) return found;
        }
        const log = this.lines.filter((line) => !/CLIENT_|tev-e2e-ui/.test(line)).slice(-15);
        throw new Error(`Waited for ${what} in vain. On the screen: ${this.names().join("; ")}\n${log.join("\n")}`);
    }
    see(name) {
        return this.until(() => this.find(name), name);
    }
    see_off(name) {
        return this.until(() => !this.find(name), `the end of ${name}`);
    }

    click_on({r}) {
        const [across, down] = this.screen.win.map((size, i) => size / this.screen.view[i]);
        return this.click((r[0] + r[2] / 2) * across, (r[1] + r[3] / 2) * down);
    }
    // Until what it leads to is there: a busy screen tells late where things have come to stand.
    async press_until(so, name) {
        for (const end = Date.now() + 90_000; Date.now() < end && !so();) {
            await this.click_on(await this.see(name));
            for (let i = 0; i < 40 && this.find(name) && !so(); ++i) await nap(100);
            if (!this.find(name)) break;
        }
    }
    async press(name, leads_to) {
        await this.press_until(() => this.find(leads_to), name);
        return this.see(leads_to);
    }
    async press_away(name) {
        await this.press_until(() => !this.find(name), name);
        return this.see_off(name);
    }
}

export class Desktop extends Hands {
    async open(program, args, folder) {
        const files = path.join(folder, "quillhaven");
        mkdirSync(files, {recursive: true});
        writeFileSync(path.join(files, "director_override.txt"), "");
        this.x = spawn("Xvfb", ["-displayfd", "1", "-screen", "0", "1600x900x24"], {stdio: ["ignore", "pipe", "ignore"]});
        const display = await new Promise((told) => this.x.stdout.once("data", (text) => told(`:${String(text).trim()}`)));
        this.env = {...process.env, DISPLAY: display, XDG_DATA_HOME: folder};
        this.game = spawn(program, args, {env: this.env, stdio: ["ignore", "pipe", "inherit"]});
        createInterface(this.game.stdout).on("line", (line) => this.hear(line));
    }
    do(...what) {
        return execFileSync("xdotool", what.map(String), {env: this.env}).toString().trim();
    }
    title() {
        return this.do("search", "--class", "quillhaven", "getwindowname");
    }
    click(x, y) {
        this.do("search", "--class", "quillhaven", "mousemove", "--window", "%1", Math.round(x), Math.round(y));
        this.do("click", 1);
    }
    async hold(key, ms) {
        this.do("keydown", key);
        await nap(ms);
        this.do("keyup", key);
    }
    type(text) {
        this.do("type", "--delay", 30, text);
    }
    close() {
        this.game?.kill();
        this.x?.kill();
    }
}

export class Browser extends Hands {
    async open(address, device = {}, prepare = () => {}) {
        this.browser = await launch();
        this.page = await this.browser.newPage({viewport: {width: 844, height: 390}, ...device});
        this.pixels = device.deviceScaleFactor ?? 1;  // of the screen for each of the page's
        this.page.on("console", (message) => this.hear(message.text()));
        this.page.on("pageerror", (error) => this.hear(String(error)));
        await skip_films(this.page);
        await prepare(this.page);
        await this.page.addInitScript(() => {
            let program;
            const onRuntimeInitialized = () => {
                for (const player of ["/player", "/player/players/2"]) {
                    FS.mkdirTree(player);
                    FS.writeFile(`${player}/director_override.txt`, "");
                }
            };
            Object.defineProperty(window, "Module", {
                get: () => program,
                set: (given) => program = Object.assign(given, {onRuntimeInitialized}),
            });
        });
        await this.page.goto(address);
    }
    title() {
        return this.page.title();
    }
    click(x, y) {
        return this.page.mouse.click(x / this.pixels, y / this.pixels);
    }
    async hold(key, ms) {
        await this.page.keyboard.down(key);
        await nap(ms);
        await this.page.keyboard.up(key);
    }
    type(text) {
        return this.page.keyboard.type(text, {delay: 30});
    }
    close() {
        return this.browser?.close();
    }
}
