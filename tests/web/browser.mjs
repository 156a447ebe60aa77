// Opens a program of the browser build in headless Chromium.
import {createReadStream} from "node:fs";
import {createServer} from "node:http";
import path from "node:path";
import {chromium} from "playwright-core";

const TYPES = {".html": "text/html", ".js": "text/javascript", ".wasm": "application/wasm"};

// Serves a folder to this machine alone; gives the server and its address.
export async function serve(folder, port = 0) {
    const server = createServer((request, response) => {
        const {pathname} = new URL(request.url, "http://localhost");
        const place = path.join(folder, decodeURIComponent(pathname));
        if (!place.startsWith(path.join(folder, "/"))) return response.writeHead(404).end();
        const file = createReadStream(place);
        file.on("open", () => {
            const type = TYPES[path.extname(pathname)] ?? "application/octet-stream";
            response.writeHead(200, {"Content-Type": type, "Cache-Control": "no-cache"});
            file.pipe(response);
        });
        file.on("error", () => response.writeHead(404).end());
    });
    await new Promise((ready, failed) => server.on("error", failed).listen(port, "127.0.0.1", ready));
    return {server, address: `http://127.0.0.1:${server.address().port}`};
}

export function launch() {
    return chromium.launch({
        executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
        args: ["--disable-quic", "--use-angle=swiftshader", "--enable-unsafe-swiftshader"],
    });
}

// As players do who have seen them: at once, wherever that is offered.
export function skip_films(page) {
    return page.addInitScript(() => new MutationObserver(() => {
        for (const button of document.querySelectorAll("button")) if (button.textContent === "Skip intro video") button.click();
    }).observe(document, {childList: true, subtree: true}));
}

// Gives the page `hide(on)`. A browser keeps back the frames of a page that nobody sees.
export function make_hideable(page, hidden = false) {
    return page.addInitScript((hidden) => {
        const next = window.requestAnimationFrame.bind(window), kept = [];
        window.requestAnimationFrame = (frame) => next((time) => hidden ? kept.push(frame) : frame(time));
        Object.defineProperty(document, "hidden", {get: () => hidden});
        window.hide = (on) => {
            hidden = on;
            document.dispatchEvent(new Event("visibilitychange"));
            if (!on) kept.splice(0).forEach((frame) => next(frame));
        };
    }, hidden);
}

// Starts build/web/bin/<name>.js. `ended` gives the exit code; until then `page` can be looked at and played with. The
// device is what the browser poses as; the program finds the folders empty, and the files, which lie beside it, among its
// own.
export async function open(program, {args = [], env = {}, folders = [], files = [], device = {}, print = console.log, print_error = console.error, prepare = () => {}} = {}) {
    const {server, address} = await serve(path.dirname(program));
    const browser = await launch();
    const page = await browser.newPage(device);
    let may_try_again = true, is_leaving = false;  // a busy machine can lose what it sends to itself
    const ended = new Promise((end) => {
        const fail = async (reason) => {
            if (is_leaving) return;
            print_error(reason);
            if (!may_try_again) return end(1);
            may_try_again = false;
            is_leaving = true;
            print_error("It could not begin, and is opened once more");
            await page.reload({waitUntil: "commit"});
            is_leaving = false;
        };
        page.on("crash", () => fail("The page crashed"));
        page.on("pageerror", (error) => fail(error?.stack ?? String(error)));
        page.on("response", (answer) => {
            if (!answer.ok() && answer.url().startsWith(address)) fail(`${answer.status()} for ${answer.url()}`);
        });
        page.on("requestfailed", (request) => {  // of a script, the page itself tells nothing
            if (may_try_again && request.resourceType() === "script") fail(`${request.url()} did not arrive`);
        });
        page.exposeFunction("report", (what, value) => ({print, print_error, end, begin: () => may_try_again = false})[what](value));
    });
    await prepare(page);
    await page.addInitScript(([args, env, folders, files]) => {
        window.Module = {
            arguments: args,
            preRun: [() => {
                Object.assign(window.ENV ?? {}, env);
                folders.forEach((folder) => FS.mkdirTree(folder));
                for (const file of files) {
                    addRunDependency(file);
                    fetch(file).then((answer) => answer.arrayBuffer()).then((bytes) => {
                        FS.mkdirTree(`/${file.slice(0, file.lastIndexOf("/"))}`);
                        FS.writeFile(`/${file}`, new Uint8Array(bytes));
                        removeRunDependency(file);
                    });
                }
            }],
            onRuntimeInitialized: () => report("begin"),
            print: (text) => report("print", text),
            printErr: (text) => report("print_error", text),
            onExit: (code) => report("end", code),
        };
    }, [args, env, folders, files]);
    await page.goto(`${address}/${path.basename(program, ".js")}.html`);
    const close = async () => {
        await browser.close();
        server.close();
    };
    return {page, ended, close};
}
