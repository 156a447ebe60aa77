// One text field of the browser's, unseen over the field of ours that is edited. The program tells which field lies under
// a finger.
if (typeof document !== "undefined") {
    const input = makePageInput();
    input.tabIndex = -1;
    Object.assign(input.style, {position: "fixed", opacity: 0, border: 0, padding: 0, pointerEvents: "none"});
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
    let handed = false;  // such a key may lead the program to another field: until the next frame, it writes what is typed
    input.addEventListener("keydown", (event) => {
        if (["Enter", "Escape", "Tab"].includes(event.key)) {
            handed = true;
            requestAnimationFrame(() => { handed = false; });
        } else if (handed) {
            event.preventDefault();
        } else {
            event.stopPropagation();  // it writes itself
        }
    });
    input.addEventListener("keyup", (event) => event.stopPropagation());
    input.addEventListener("blur", () => {
        const id = open;
        close();
        if (id !== null) tell(id);
    });

    // A finger opens the field on which it came down and is lifted, unless the program then thinks otherwise.
    const field_at = ({clientX, clientY}) => {
        found = null;
        ask(clientX, clientY);
        return found;
    };
    const fingers = hearPageTaps(field_at, (field) => {
        if (!field) return;
        show(field);
        setTimeout(() => { if (open === field.id && edited?.id !== open) close(); }, 500);
    }, () => { if (edited) write(); });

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
