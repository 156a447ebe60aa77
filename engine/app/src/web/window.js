// What notches and rounded corners cover at each edge, in the page's own pixels: its body is padded by as much.
window.coveredEdges = () => {
    const style = getComputedStyle(document.body);
    return [style.paddingLeft, style.paddingTop, style.paddingRight, style.paddingBottom].map(parseFloat);
};

// That somebody has turned his phone. Only the window hears of it in every browser.
{
    let tell = () => {};
    addEventListener("orientationchange", () => tell());
    window.hearTurns = (callback) => { tell = callback; };
}

// What somebody plays with: laptops may have a screen that can be touched, too.
window.fingersFirst = () => matchMedia("(pointer: coarse)").matches;

// The browser's back, while the program answers it: the page then has entries of history of its own to go back from.
// Browsers pass over those that are added between one back and the next touch, so there are some in store.
if (typeof history !== "undefined") {
    const STORE = 6;
    const held = () => history.state ?? 0;
    let taken = false, touched = false, dropping = false, at = 0, tell = () => {}, covers = null, next_page = null;
    const settle = () => {
        if (dropping) return;
        if (taken && touched) for (let next = held(); next < STORE;) history.pushState(++next, "");
        dropping = !taken && held() > 0;
        if (dropping) history.go(-held());
        at = held();
    };
    window.pageBack = {
        hear(callback) {
            tell = callback;
            settle();  // the page may have been loaded anew at one of them
        },
        take(yes) {
            taken = yes;
            settle();
        },
        // For another page. The browser gives its load up when it is told to go back meanwhile.
        leave(address) {
            taken = false;
            settle();
            if (dropping) next_page = address;
            else location.assign(address);
        },
        // What the page shows over the program answers in its place.
        cover(answer = null) {
            covers = answer;
        },
    };
    addEventListener("popstate", () => {
        const asked = taken && !dropping && held() < at;
        touched = dropping = false;
        settle();
        if (next_page) location.assign(next_page);
        next_page = null;
        if (asked) (covers ?? tell)();
    });
    for (const touch of ["pointerup", "keydown"])
        addEventListener(touch, () => {
            touched = true;
            settle();
        }, true);
}
