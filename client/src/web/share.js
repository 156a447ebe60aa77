// Shares a link in the browser's own way, or copies it. Says which; nothing where neither is offered.
Module.share = (title, text, url) => {
    const ignore = () => {};  // also that the player thinks better of it
    if (navigator.share) {
        navigator.share({title, text, url}).catch(ignore);
        return "sheet";
    }
    if (!navigator.clipboard) return "";
    navigator.clipboard.writeText(url).catch(ignore);
    return "copied";
};
