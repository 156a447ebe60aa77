// What phones type into: a bar at the top of the page, out of their keyboard's way, for the form's field that was
// tapped. The program tells where its fields stand, in shares of the canvas.
if (typeof document !== "undefined") {
    const make = (name, style, text = "") => {
        const element = document.createElement(name);
        element.style.cssText = style;
        element.textContent = text;
        return element;
    };
    const bar = make("form", `
        position: fixed; z-index: 1; box-sizing: border-box; display: flex; flex-wrap: wrap; align-items: center; gap: 10px;
        left: calc(12px + env(safe-area-inset-left)); right: calc(12px + env(safe-area-inset-right));
        top: calc(12px + env(safe-area-inset-top)); margin: 0; padding: 10px 12px 10px 14px; touch-action: manipulation;
        background: #2a2135; border: 2px solid #f0b429; border-radius: 14px; box-shadow: 0 6px 18px #1c1426d0;
        font: 15px "Quill text", sans-serif`);
    const WHOLE_LINE = "(480px - 100vw) * 999";  // where a line has no room for the field beside it
    const title = make("label", `
        flex: 0 1 auto; min-width: clamp(0px, ${WHOLE_LINE}, 100%); max-width: clamp(35%, ${WHOLE_LINE}, 100%);
        overflow: hidden; text-overflow: ellipsis; white-space: nowrap;
        color: #f5d98a; font: 15px "Quill title", "Quill text", sans-serif`);
    const makeInput = (name, autocomplete) => {
        const made = makePageInput(name, autocomplete);
        made.style.cssText += `
            flex: 1 1 0; min-width: 0; height: 44px; box-sizing: border-box; margin: 0; padding: 0 12px; outline: none;
            background: #fdf6e6; color: #2c2115; caret-color: #2c2115; border: 2px solid #f0b429; border-radius: 8px;
            font-family: "Quill text", sans-serif`;
        return made;
    };
    // The one of them that is not edited stays in the form, unseen.
    const EMAIL = 5, PASSWORD = 6;
    const login = {};
    [login[EMAIL], login[PASSWORD]] = makePageLogin(makeInput);
    const plain = makeInput();
    const inputs = [plain, ...Object.values(login)];
    let input = plain;
    const edit_in = (wanted) => {
        input = wanted;
        setPageLogin(login[PASSWORD], Object.values(fields).some(({isNew}) => isNew));
        for (const {keyboardType, text} of Object.values(fields)) if (login[keyboardType]) login[keyboardType].value = text;
        for (const one of inputs) {
            const seen = one === input;
            Object.assign(one.style, {position: seen ? "" : "absolute", opacity: seen ? 1 : 0, pointerEvents: seen ? "" : "none"});
            one.tabIndex = seen ? 0 : -1;
            one.ariaHidden = !seen;
        }
        plain.style.display = plain === input ? "" : "none";
    };
    const go = make("button", `
        flex: none; height: 44px; padding: 0 18px; background: #2a2135; color: #f5d98a; border: 2px solid #f0b429;
        border-radius: 10px; font: inherit`);
    bar.append(title, ...inputs, go);
    const KINDS = ["text", "text", "numeric", "decimal", "tel", "email", "text", "url"];

    let fields = {}, open = null, known = "", before = "", tell = () => {};
    const say = (submitted = false) => {
        known = input.value;
        tell(open, known, submitted, false);
    };
    // What a password keeper has written beside the field that is edited.
    const take_filled = (other) => {
        const found = Object.entries(fields).find(([, field]) => login[field.keyboardType] === other);
        if (open === null || !found) return;
        tell(found[0], other.value, false, false);
        say();  // that one is edited still
    };
    const write = (text) => {
        known = text;
        if (input.value !== text) input.value = text;
    };
    const label = (field) => {
        title.textContent = input.ariaLabel = field.placeholder;
        go.textContent = field.next ? "Next" : "Done";
        input.enterKeyHint = field.next ? "next" : "done";
    };
    const close = () => {
        if (open === null) return;
        if (input.value !== known) say();  // the closing call brings no text
        const id = open;
        open = null;
        bar.remove();
        tell(id, "", false, true);
    };
    const show = (id) => {
        if (id === open) return;
        close();
        const field = fields[id];
        open = id;
        edit_in(login[field.keyboardType] ?? plain);
        label(field);
        if (input === plain) input.type = field.secret ? "password" : "text";
        input.inputMode = KINDS[field.keyboardType];
        if (field.maxLength) input.maxLength = field.maxLength;
        else input.removeAttribute("maxlength");
        write(before = field.text);
        document.body.append(bar);
        input.focus({preventScroll: true});
        input.setSelectionRange(field.text.length, field.text.length);
        say();
    };

    for (const one of inputs) {
        one.addEventListener("input", () => one === input ? say() : take_filled(one));
        one.addEventListener("blur", () => { if (one === input) close(); });
    }
    bar.addEventListener("submit", (event) => {
        event.preventDefault();
        const id = open, {next} = fields[id];
        say(true);
        if (next && fields[next]) show(next);
        else if (open === id) close();
    });
    go.addEventListener("mousedown", (event) => event.preventDefault());  // the input keeps the focus
    for (const type of ["keydown", "keyup", "keypress"])
        bar.addEventListener(type, (event) => {
            event.stopPropagation();
            if (type !== "keydown" || event.key !== "Escape" || isComposing(event)) return;
            input.value = before;
            close();
        });

    const field_at = ({clientX, clientY, target}) => {
        if (bar.contains(target)) return null;
        const canvas = Module.canvas.getBoundingClientRect();
        const x = (clientX - canvas.left) / canvas.width, y = (clientY - canvas.top) / canvas.height;
        const found = Object.entries(fields).find(([, at]) => x >= at.x && y >= at.y && x < at.x + at.w && y < at.y + at.h);
        return found ? {id: found[0]} : null;
    };
    hearPageTaps(field_at, (field, touch) => {
        if (field) show(field.id);
        else if (!bar.contains(touch.target)) close();
    });

    window.tevTextInput = {
        get touch() { return fingersFirst(); },
        bind(callback) {
            tell = callback;
            for (const [name, file] of [["Quill title", "pixelify_sans"], ["Quill text", "open_sans"]])
                document.fonts.add(new FontFace(name, FS.readFile(`/assets/fonts/${file}.ttf`)));
        },
        setFields(text) {
            fields = JSON.parse(text);
            if (open === null) return;
            if (!fields[open]) return close();
            label(fields[open]);
            write(fields[open].text);
        },
    };
}
