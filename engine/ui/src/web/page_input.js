// Fields of the browser's that are typed into in place of ours. Phones only show their keyboard for one that is focused
// as a finger is lifted.
function makePageInput(name = "text", autocomplete = "off") {
    const input = document.createElement("input");
    Object.assign(input, {name, autocomplete, autocapitalize: "off", spellcheck: false});
    input.style.fontSize = "16px";  // phones zoom in on smaller ones
    return input;
}

// Password keepers know a login by these two, in one form.
function makePageLogin(make = makePageInput) {
    const [email, password] = [make("username", "username"), make("password", "current-password")];
    password.type = "password";
    return [email, password];
}

// As soon as the fields are in the page, the browser writes a saved login there, unless they are for a new one.
function setPageLogin(password, isNew) {
    password.autocomplete = isNew ? "new-password" : "current-password";
}

// Whether a key is the input method's, which accepts a word by Enter. Safari tells of that one when all is composed.
function isComposing(event) {
    return event.isComposing || event.keyCode === 229;
}

// `field_at` tells which field lies under a touch, by its `id`. For each finger that is lifted `lifted` hears the field
// on which it had come down too, if any: one that has moved scrolls. Gives the fingers that are down.
function hearPageTaps(field_at, lifted, settled = () => {}) {
    const SLIP = 10;  // pixels
    const fingers = new Map();
    const press = (touches) => {
        for (const touch of touches)
            fingers.set(touch.identifier, {id: field_at(touch)?.id, x: touch.clientX, y: touch.clientY});
    };
    const lift = (touches, counts = true) => {
        for (const touch of touches) {
            const began = fingers.get(touch.identifier), field = counts ? field_at(touch) : null;
            fingers.delete(touch.identifier);
            const stayed = began && Math.hypot(touch.clientX - began.x, touch.clientY - began.y) <= SLIP;
            lifted(stayed && field && field.id === began.id ? field : null, touch);
        }
        settled();
    };
    const hear = (type, then) => document.addEventListener(type, then, {capture: true});
    hear("touchstart", (event) => {
        if (event.touches.length <= event.changedTouches.length) fingers.clear();  // some are lifted unheard
        press(event.changedTouches);
    });
    hear("touchend", (event) => lift(event.changedTouches));
    hear("touchcancel", (event) => lift(event.changedTouches, false));

    // On a tablet a mouse is one finger more; elsewhere it needs no field before the program has chosen one. Pens come as
    // touches already.
    let target = null;  // of a touch it is where that began
    const hear_mouse = (type, then) => hear(type, (event) => {
        if (event.pointerType !== "mouse" || event.button !== 0 || !fingersFirst()) return;
        if (type === "pointerdown") target = event.target;
        then([{identifier: "mouse", clientX: event.clientX, clientY: event.clientY, target}]);
    });
    hear_mouse("pointerdown", press);
    hear_mouse("pointerup", lift);
    return fingers;
}
