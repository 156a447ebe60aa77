// node form.mjs PROGRAM: on a page that poses as a phone a form is filled in by touch alone, and sent once. A mouse opens
// its fields, too. On a desktop no letter is lost that follows a click or Tab within a slow frame, and the browser's own
// helpers find there what they need. A film that goes in jerks ends.
import {open} from "../../web/browser.mjs";

const sent = [];
const {page, ended, close} = await open(process.argv[2], {
    args: ["--page=form"],
    device: {viewport: {width: 844, height: 390}, deviceScaleFactor: 2, isMobile: true, hasTouch: true},
    print: (line) => { if (line.startsWith("sent ")) sent.push(line); },
});
ended.then(() => { throw new Error("The program ended"); });
const expect = (so, what) => { if (!so) throw new Error(what); };

try {
    const end = Date.now() + 60_000;
    while (!await page.evaluate(() => document.activeElement.tagName === "INPUT")) {
        expect(Date.now() < end, "A tap on the first field opens no field of the page");
        await page.touchscreen.tap(422, 126);
        await page.waitForTimeout(200);
    }
    expect(await page.evaluate(() => document.querySelector("[type=password]").autocomplete) === "new-password",
           "A saved login gets into that of somebody new");
    await page.keyboard.type("!!");
    const input_method = await page.context().newCDPSession(page);
    await input_method.send("Input.imeSetComposition", {text: "おば", selectionStart: 2, selectionEnd: 2});
    await page.keyboard.press("Escape");  // which is the input method's own
    expect(await page.locator("form").count() === 1, "Who thinks better of what is being composed loses the field");
    await input_method.send("Input.imeSetComposition", {text: "", selectionStart: 0, selectionEnd: 0});
    await page.keyboard.press("Escape");  // which takes all of it back
    await page.waitForTimeout(200);
    await page.touchscreen.tap(422, 126);
    for (const [title, text] of [["your name", " of Tev"], ["email", "oba@tev.example"], ["password", "quillfeather"]]) {
        expect(await page.textContent("form label") === title, `The page asks for another text than ${title}`);
        await page.keyboard.type(text);
        if (title === "email") await page.keyboard.press("Enter");
        else await page.tap("form button");
    }
    await page.waitForTimeout(500);
    expect(await page.locator("form").count() === 0, "The page's field stays open");
    expect(sent.join() === "sent Esmeralda of Tev, oba@tev.example and 12 letters", `It was sent like this: ${sent}`);
    await page.mouse.click(422, 126);
    expect(await page.locator("form").count() === 1, "A click on a field opens none of the page");
    console.log("The form was sent once");
} finally {
    await close();
}

sent.length = 0;
const desktop = await open(process.argv[2], {
    args: ["--page=form"],
    device: {viewport: {width: 844, height: 390}},
    print: (line) => { if (line.startsWith("sent ")) sent.push(line); },
});
try {
    const written = () => desktop.page.evaluate(() => document.activeElement.value);
    for (const end = Date.now() + 60_000; await written() === undefined && Date.now() < end;) {
        await desktop.page.mouse.click(422, 126);
        await desktop.page.waitForTimeout(200);
    }
    await desktop.page.evaluate(() => {
        const next = window.requestAnimationFrame.bind(window);
        window.requestAnimationFrame = (frame) => setTimeout(() => next(frame), 250);
    });
    await desktop.page.mouse.click(422, 170);
    await desktop.page.keyboard.type("ewt");
    await desktop.page.waitForTimeout(1500);
    expect(await written() === "ewt", `Of "ewt" the field has "${await written()}"`);
    await desktop.page.mouse.click(await desktop.page.evaluate(() => document.activeElement.getBoundingClientRect().x) + 4, 170);
    await desktop.page.waitForTimeout(1500);
    await desktop.page.keyboard.type("N");
    expect(await written() === "Newt", `What is typed before "ewt" makes it "${await written()}"`);
    await desktop.page.keyboard.press("End");
    const input_method = await desktop.page.context().newCDPSession(desktop.page);
    await input_method.send("Input.imeSetComposition", {text: "oba", selectionStart: 3, selectionEnd: 3});
    await desktop.page.keyboard.press("Enter");  // which accepts the word
    await desktop.page.evaluate(() => {  // another tab is looked at
        for (const type of ["blur", "focusout"])
            document.activeElement.dispatchEvent(new FocusEvent(type, {bubbles: type === "focusout"}));
    });
    await desktop.page.waitForTimeout(1500);
    expect(await written() === "Newtoba", `The field is closed, or has "${await written()}"`);
    await input_method.send("Input.imeSetComposition", {text: "", selectionStart: 0, selectionEnd: 0});
    await desktop.page.keyboard.press("Tab");
    await desktop.page.keyboard.type("eight");
    await desktop.page.waitForTimeout(1500);
    expect(await written() === "eight", `Of "eight" the next field has "${await written()}"`);

    const login = await desktop.page.evaluate(() => {
        const all = [...document.querySelector("form").elements].map((one) => `${one.autocomplete} ${one.value} ${one.ariaHidden}`);
        for (const one of document.querySelector("form").elements) {  // a password keeper writes both
            one.value = one.name === "username" ? "oba@tev.example" : "quillfeather";
            one.dispatchEvent(new Event("input", {bubbles: true}));
        }
        return all.join();
    });
    expect(login === "username Newt true,new-password eight false", `Password keepers find this login: ${login}`);
    await desktop.page.waitForTimeout(500);
    await desktop.page.keyboard.press("Enter");
    await desktop.page.waitForTimeout(500);
    expect(sent.join() === "sent Esmeralda, oba@tev.example and 12 letters", `What a keeper wrote was sent like this: ${sent}`);

    const end = await desktop.page.evaluate(() => {
        let look, at = 0;
        window.setInterval = (then) => { look = then; };
        Object.defineProperty(HTMLMediaElement.prototype, "currentTime", {get: () => at += 0.1});
        const told = new Promise((tell) => tevFilm.bind((...words) => tell(words.join())));
        tevFilm.play(URL.createObjectURL(new MediaSource()), "", "no", "");
        for (let seconds = 0; seconds < 30; ++seconds) look();
        return Promise.race([told, "nothing"]);
    });
    expect(end === "failed,it stands still", `Of a film that goes in jerks the game hears: ${end}`);
} finally {
    await desktop.close();
}
