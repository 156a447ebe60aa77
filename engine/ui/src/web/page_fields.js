// One text field of the browser's, unseen over the field of ours that is edited. Phones only show their keyboard when it
// is focused as a finger is lifted, so the page asks which field lies there.
if (typeof document !== "undefined") {
    const input = document.createElement("input");
    Object.assign(input.style, {position: "fixed", opacity: 0, border: 0, padding: 0, fontSize: "16px", pointerEvents: "none"});
    Object.assign(input, {autocomplete: "off", autocapitalize: "off", spellcheck: false, tabIndex: -1});
    const KINDS = [["text", "text"], ["text", "numeric"], ["email", "email"], ["password", "text"]];

    let open = null, edited = null, known = "", found = null, ask = () => {}, tell = () => {};
    const points = (text, end) => Array.from(text.slice(0, end)).length;  // ours are counted in code points
    const units = (text, end) => Array.from(text).slice(0, end).join("").length;

    const report = () => {
        if (open === null) return;
        let from = input.value.length, to = from;
        try {
            if (input.selectionStart !== null) [from, to] = [input.selectionStart, input.selectionEnd];
        } catch {}  // not every kind tells
        const now = JSON.stringify([input.value, from, to]);
        if (now === known) return;
        known = now;
        tell(open, input.value, points(input.value, from), points(input.value, to));
    };
    const show = (field) => {
        Object.assign(input.style, {left: `${field.x}px`, top: `${field.y}px`, width: `${field.width}px`, height: `${field.height}px`});
        if (open === field.id) return;
        open = field.id;
        [input.type, input.inputMode] = KINDS[field.kind];
        if (!input.isConnected) document.body.append(input);
        input.focus({preventScroll: true});
    };
    const close = () => {
        open = null;
        input.remove();
    };
    const write = () => {
        show(edited);
        const [from, to] = [units(edited.text, edited.from), units(edited.text, edited.to)];
        const now = JSON.stringify([edited.text, from, to]);
        if (now === known) return;
        known = now;
        if (input.value !== edited.text) input.value = edited.text;
        try { input.setSelectionRange(from, to); } catch {}
    };

    input.addEventListener("input", report);
    document.addEventListener("selectionchange", report);
    input.addEventListener("keydown", (event) => {
        if (!["Enter", "Escape", "Tab"].includes(event.key)) event.stopPropagation();  // it writes itself
    });
    input.addEventListener("keyup", (event) => event.stopPropagation());
    input.addEventListener("blur", () => {
        const id = open;
        close();
        if (id !== null) tell(id);
    });

    // A finger opens the field on which it came down and is lifted, unless the program then thinks otherwise.
    const fingers = new Map();
    const field_at = ({clientX, clientY}) => {
        found = null;
        ask(clientX, clientY);
        return found;
    };
    const lift = (event) => {
        for (const touch of event.changedTouches) {
            const began = fingers.get(touch.identifier), field = event.type === "touchend" ? field_at(touch) : null;
            fingers.delete(touch.identifier);
            if (!field || field.id !== began) continue;
            show(field);
            setTimeout(() => { if (open === field.id && edited?.id !== open) close(); }, 500);
        }
        if (edited) write();
    };
    document.addEventListener("touchstart", (event) => {
        if (event.touches.length <= event.changedTouches.length) fingers.clear();  // some are lifted unheard
        for (const touch of event.changedTouches) fingers.set(touch.identifier, field_at(touch)?.id);
    }, {capture: true});
    document.addEventListener("touchend", lift, {capture: true});
    document.addEventListener("touchcancel", lift, {capture: true});

    window.quillFields = {
        hearTouches(callback) { ask = callback; },
        hearWriting(callback) { tell = callback; },
        answer(field) { found = field; },
        edit(field) {
            const had = edited;
            edited = field;
            if (field && fingers.size === 0) write();
            if (!field && had?.id === open) close();
        },
    };
}
