// A realm of a test's own, which can close and open again.
import {spawn} from "node:child_process";
import {cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync} from "node:fs";
import {tmpdir} from "node:os";
import path from "node:path";
import {createInterface} from "node:readline";

export class Realm {
    folder = mkdtempSync(path.join(tmpdir(), "realm-"));
    records_file = path.join(this.folder, "realm", "realm.json");

    constructor(program, page, ...more) {
        this.command = [program, [`--folder=${this.folder}`, "--content=content", `--web=${page}`, ...more]];
    }

    // The site that was built, with a film of the test's own.
    bring_film() {
        const [program, words] = this.command, site = path.join(this.folder, "site");
        cpSync(path.join(path.dirname(program), "../site/download/packs"), path.join(site, "download/packs"), {recursive: true});
        cpSync("tests/screens/e2e/films", path.join(site, "download/films"), {recursive: true});
        words.push(`--site=${site}`);
    }

    // Gives where to play.
    open(port = 0) {
        const [program, words] = this.command;
        this.process = spawn(program, [`--port=${port}`, ...words], {stdio: ["ignore", "pipe", "inherit"]});
        return new Promise((told) => createInterface(this.process.stdout).on("line", (line) => {
            const address = line.match(/Play at (\S+)/);
            if (address) told(address[1]);
        }));
    }
    end() {
        return new Promise((ended) => this.process?.kill() ? this.process.on("exit", ended) : ended());
    }

    // What it keeps.
    records() {
        return JSON.parse(readFileSync(this.records_file));
    }
    // The same, changed before the player of this machine begins.
    async prepare(change) {
        await (await fetch(await this.open())).text();  // which makes the account
        while (!this.records().accounts.length) await new Promise((wake) => setTimeout(wake, 50));
        await this.end();
        const records = this.records();
        change(records.accounts[0], records);
        writeFileSync(this.records_file, JSON.stringify(records));
    }

    close() {
        this.process?.kill("SIGKILL");
        rmSync(this.folder, {recursive: true, force: true});
    }
}
