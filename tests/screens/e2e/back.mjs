// node back.mjs LOCAL_REALM PAGE: on a page that poses as a phone, the browser's back ends a film, asks about the pot,
// leads from the area to the title, and only from there out of the game. Whoever went to a realm that isn't there comes
// back as whoever he was: here, as the second player, who isn't signed in.
import {Browser} from "./hands.mjs";
import {Realm} from "./realm.mjs";

const [local_realm, game] = process.argv.slice(2);
const phone = new Browser();
const realm = new Realm(local_realm, game);
const expect = (so, what) => { if (!so) throw new Error(what); };
const ENTER = /^(Start Game|Continue)$/;
const go_in = async () => {
    await phone.press(ENTER, "hud:cauldron");
    await phone.see_off(ENTER);
};
// A key, since Playwright waits for a page to load when it is told to go back.
const back = () => phone.page.evaluate(() => void setTimeout(() => history.back()));

try {
    realm.bring_film();
    const elements = Array.from({length: 64}, (_, i) => i + 1);
    await realm.prepare((account) => Object.assign(account, {
        seen: ["opening-film"], under13: false, collected: elements, bag: elements.map((kw) => ({kw, quantity: 5})),
    }));
    await phone.open(await realm.open(), {isMobile: true, hasTouch: true, deviceScaleFactor: 0.4});
    const address = phone.page.url();

    await phone.press("Account", "Watch intro video");
    await phone.click_on(phone.find("Watch intro video"));
    await phone.page.waitForSelector("video");
    await back();
    await phone.page.waitForSelector("video", {state: "detached"});
    await phone.page.waitForFunction(() => history.state === null);  // nothing is left to go back from
    await phone.hold("Escape", 50);
    await phone.see_off("Watch intro video");

    await go_in();
    await phone.press("hud:cauldron", "cauldron_close");
    // Browsers pass over entries that are added before the next touch.
    await phone.page.evaluate(() => void (history.pushState = () => {}));
    await back();
    await phone.see_off("cauldron_close");
    expect(phone.find("hud:cauldron"), "Back leads out of the area while the pot stands open");

    await back();
    await phone.see(ENTER);
    await phone.page.evaluate(() => delete history.pushState);
    await go_in();
    await phone.page.reload();  // which leaves the page at an entry of the game's own
    await phone.until(() => phone.find(ENTER), "the title");
    await phone.page.waitForTimeout(500);
    expect(await phone.page.evaluate(() => history.state) === null, "The title keeps the browser from going back");

    await back();
    await phone.page.waitForURL("about:blank");
    expect(phone.page.url() !== address, "Back stays on the title");

    await phone.page.goto(address.replace(/play=\w+/, "play=1"));
    await phone.see("New Adventurer");
    await phone.press(/^Realm · /, "Local director");
    await phone.press("Quillhaven", "Choose another realm");
    await phone.press("Choose another realm", "Local director");
    await phone.click_on(phone.find("Local director"));
    await phone.page.waitForURL(/director=ws%3A/);
    await phone.see("New Adventurer");
    console.log("The browser's back leads through the game and out of it");
} finally {
    await phone.close();
    realm.close();
}
