// The player's files: read from the browser's database before the program starts. Each is written back when it changes,
// and by itself, since other tabs of the game keep theirs there, too. Without a database they last as long as the page.
Module["preRun"] = [].concat(Module["preRun"] || [], () => {
    const FOLDER = "/player";
    FS.mkdir(FOLDER);
    FS.mount(IDBFS, {}, FOLDER);
    addRunDependency("player files");
    FS.syncfs(true, () => removeRunDependency("player files"));

    const changed = new Set();
    const write = () => IDBFS.getDB(FOLDER, (error, database) => {
        const paths = [...changed];
        changed.clear();
        if (!database) return;  // and not always an error
        const files = database.transaction([IDBFS.DB_STORE_NAME], "readwrite").objectStore(IDBFS.DB_STORE_NAME);
        for (const path of paths)
            IDBFS.loadLocalEntry(path, (gone, entry) =>
                gone ? IDBFS.removeRemoteEntry(files, path, () => {}) : IDBFS.storeRemoteEntry(files, path, entry, () => {}));
    });
    Module.keepPlayerFile = (path) => {
        if (changed.size === 0) Promise.resolve().then(write);
        for (; path.length > FOLDER.length; path = path.slice(0, path.lastIndexOf("/"))) changed.add(path);  // its folders, too
    };
});
