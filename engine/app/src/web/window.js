// What notches and rounded corners cover at each edge, in the page's own pixels: its body is padded by as much.
window.coveredEdges = () => {
    const style = getComputedStyle(document.body);
    return [style.paddingLeft, style.paddingTop, style.paddingRight, style.paddingBottom].map(parseFloat);
};

// The browser's back, while the program answers it: the page then has an entry of history of its own to go back from.
if (typeof history !== "undefined") {
    const OURS = "quillhaven";
    let taken = false, dropping = false, tell = () => {};
    const drop = () => {
        dropping = true;
        history.back();
    };
    window.pageBack = {
        hear(callback) {
            tell = callback;
            if (history.state === OURS) drop();  // the page was loaded anew there
        },
        take(yes) {
            taken = yes;
            if (dropping) return;
            if (yes) history.pushState(OURS, "");
            else if (history.state === OURS) drop();
        },
    };
    addEventListener("popstate", () => {
        if (dropping) {
            dropping = false;
            if (taken) history.pushState(OURS, "");
        } else if (history.state === OURS) {
            if (!taken) drop();  // the browser's forward
        } else if (taken) {
            taken = false;
            tell();
        }
    });
}
