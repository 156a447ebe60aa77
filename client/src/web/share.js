// Shares a link in the browser's own way, or copies it. Says which; nothing where neither is offered. `copied` tells what
// became of the copy, once the browser knows.
Module.share = (title, text, url) => {
    if (navigator.share) {
        navigator.share({title, text, url}).catch(() => {});  // also that the player thinks better of it
        return "sheet";
    }
    if (!navigator.clipboard) return "";
    Module.copied = null;
    navigator.clipboard.writeText(url).then(() => { Module.copied = true; }, () => { Module.copied = false; });
    return "copied";
};
