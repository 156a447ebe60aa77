// One text field of the browser's, unseen over the field of ours that is edited. Phones only show their keyboard when it
// is focused within the touch itself, so the page knows where all fields lie.
if (typeof document !== "undefined") {
    const input = document.createElement("input");
    Object.assign(input.style, {position: "fixed", opacity: 0, border: 0, padding: 0, fontSize: "16px", pointerEvents: "none"});
    Object.assign(input, {autocomplete: "off", autocapitalize: "off", spellcheck: false, tabIndex: -1});
    const KINDS = [["text", "text"], ["text", "numeric"], ["email", "email"], ["password", "text"]];

    let fields = [], open = null, known = "", tell = () => {}, opened_at = 0;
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
        opened_at = performance.now();
        [input.type, input.inputMode] = KINDS[field.kind];
        if (!input.isConnected) document.body.append(input);
        input.focus({preventScroll: true});
    };
    const close = () => {
        open = null;
        input.remove();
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
        if (id !== null) tell(id, null);
    });
    document.addEventListener("touchend", (event) => {
        const {clientX: x, clientY: y} = event.changedTouches[0];
        const field = fields.findLast((at) => x >= at.x && y >= at.y && x < at.x + at.width && y < at.y + at.height);
        if (field) show(field);
    }, {capture: true});

    window.quillFields = {
        bind(callback) { tell = callback; },
        set(all) {
            fields = all;
            const edited = all.find((field) => "text" in field);
            if (!edited) {
                if (open !== null && performance.now() - opened_at > 500) close();
                return;
            }
            show(edited);
            const [from, to] = [units(edited.text, edited.from), units(edited.text, edited.to)];
            const now = JSON.stringify([edited.text, from, to]);
            if (now === known) return;
            known = now;
            if (input.value !== edited.text) input.value = edited.text;
            try { input.setSelectionRange(from, to); } catch {}
        },
    };
}
