// The player's files: read from the browser's database before the program starts, written back when they change.
// Without a database they last as long as the page.
Module["preRun"] = [].concat(Module["preRun"] || [], () => {
    FS.mkdir("/player");
    FS.mount(IDBFS, {}, "/player");
    addRunDependency("player files");
    FS.syncfs(true, () => removeRunDependency("player files"));

    let writing = false, changed = false;
    Module.keepPlayerFiles = () => {
        changed = true;
        if (writing) return;
        writing = true;
        changed = false;
        FS.syncfs(false, () => {
            writing = false;
            if (changed) Module.keepPlayerFiles();
        });
    };
});
