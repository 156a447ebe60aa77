// Text fields of the browser's, of which one lies unseen over the field of ours that is edited. The program tells which
// field lies under a finger.
if (typeof document !== "undefined") {
    const plain = makePageInput(), login = makePageLogin();
    const KINDS = [[plain, "text", "text"], [plain, "text", "numeric"], [login[0], "text", "email"], [login[1], "password", "text"]];
    const form = document.createElement("form");
    form.onsubmit = (event) => event.preventDefault();
    for (const one of [plain, ...login]) {
        one.tabIndex = -1;
        Object.assign(one.style, {position: "fixed", opacity: 0, border: 0, padding: 0, pointerEvents: "none"});
    }

    let input = plain, open = null, edited = null, known = "", found = null, ask = () => {}, tell = () => {};
    const points = (text, end) => Array.from(text.slice(0, end)).length;  // ours are counted in code points
    const units = (text, end) => Array.from(text).slice(0, end).join("").length;

    const selection = () => {
        try {
            if (input.selectionStart !== null) return [input.selectionStart, input.selectionEnd];
        } catch {}  // not every kind tells
        return [input.value.length, input.value.length];
    };
    const report = () => {
        if (open === null) return;
        const [from, to] = selection(), now = JSON.stringify([input.value, from, to]);
        if (now === known) return;
        known = now;
        tell(open, input.value, points(input.value, from), points(input.value, to));
    };
    const show = (field) => {
        const [wanted, type, mode] = KINDS[field.kind];
        Object.assign(wanted.style, {left: `${field.x}px`, top: `${field.y}px`, width: `${field.width}px`, height: `${field.height}px`});
        if (open === field.id) return;
        open = field.id;
        setPageLogin(login[1], field.isNew);
        Object.assign(wanted, {type, inputMode: mode, ariaLabel: field.placeholder});
        if (input !== wanted) {
            input = wanted;
            known = JSON.stringify([input.value, ...selection()]);
        }
        const needed = login.includes(input) ? login : [input];
        for (const one of needed) one.ariaHidden = one !== input;
        if (!form.contains(input)) form.replaceChildren(...needed);
        if (!form.isConnected) document.body.append(form);
        input.focus({preventScroll: true});
    };
    const close = () => {
        open = null;
        form.remove();
    };
    const write = () => {
        show(edited);
        for (const one of login) if (one !== input) one.value = edited.beside?.text ?? "";
        const [from, to] = [units(edited.text, edited.from), units(edited.text, edited.to)];
        const now = JSON.stringify([edited.text, from, to]);
        if (now === known) return;
        known = now;
        if (input.value !== edited.text) input.value = edited.text;
        try { input.setSelectionRange(from, to); } catch {}
    };

    // A password keeper writes both at once.
    form.addEventListener("input", ({target}) => {
        if (target === input) report();
        else if (edited?.beside) tell(edited.beside.id, target.value);
    });
    document.addEventListener("selectionchange", report);
    let handed = false;  // such a key may lead the program to another field: until the next frame, it writes what is typed
    form.addEventListener("keydown", (event) => {
        if (["Enter", "Escape", "Tab"].includes(event.key) && !isComposing(event)) {
            handed = true;
            requestAnimationFrame(() => { handed = false; });
        } else if (handed) {
            event.preventDefault();
        } else {
            event.stopPropagation();  // it writes itself
        }
    });
    form.addEventListener("keyup", (event) => event.stopPropagation());
    form.addEventListener("focusout", ({target}) => {
        // Whoever looks something up in another tab goes on here.
        if (open === null || target !== input || document.activeElement === input) return;
        const id = open;
        close();
        tell(id);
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
