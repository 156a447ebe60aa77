// Objects of the page for the program. Without arguments a member is read, else a method is called; with a listener it
// gets a function besides, which may be called as long as the page lives.
Module.askPage = (object, name, args, listener) => {
    let answer;
    try {
        const target = object.split(".").reduce((at, part) => at[part], window);
        answer = target[name];
        if (args) {
            const given = JSON.parse(args);
            if (listener >= 0) given.push((...told) => Module.tellProgram(listener, JSON.stringify(told)));
            answer = answer.apply(target, given);
        }
        answer = JSON.stringify(answer);
    } catch (error) {
        answer = null;
    }
    Module.pageAnswer = answer || "null";
    return lengthBytesUTF8(Module.pageAnswer);
};

Module.tellProgram = (listener, text) => {
    const size = lengthBytesUTF8(text) + 1;
    stringToUTF8(text, Module._page_text(size), size);
    Module._page_told(listener);
};
