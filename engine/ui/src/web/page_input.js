// Fields of the browser's that are typed into in place of ours. Phones only show their keyboard for one that is focused
// as a finger is lifted.
function makePageInput() {
    const input = document.createElement("input");
    Object.assign(input, {autocomplete: "off", autocapitalize: "off", spellcheck: false});
    input.style.fontSize = "16px";  // phones zoom in on smaller ones
    return input;
}

// `field_at` tells which field lies under a touch, by its `id`. For each finger that is lifted `lifted` hears the field
// on which it had come down too, if any: one that has moved scrolls. Gives the fingers that are down.
function hearPageTaps(field_at, lifted, settled = () => {}) {
    const SLIP = 10;  // pixels
    const fingers = new Map();
    const lift = (event) => {
        for (const touch of event.changedTouches) {
            const began = fingers.get(touch.identifier), field = event.type === "touchend" ? field_at(touch) : null;
            fingers.delete(touch.identifier);
            const stayed = began && Math.hypot(touch.clientX - began.x, touch.clientY - began.y) <= SLIP;
            lifted(stayed && field && field.id === began.id ? field : null, touch);
        }
        settled();
    };
    document.addEventListener("touchstart", (event) => {
        if (event.touches.length <= event.changedTouches.length) fingers.clear();  // some are lifted unheard
        for (const touch of event.changedTouches)
            fingers.set(touch.identifier, {id: field_at(touch)?.id, x: touch.clientX, y: touch.clientY});
    }, {capture: true});
    document.addEventListener("touchend", lift, {capture: true});
    document.addEventListener("touchcancel", lift, {capture: true});
    return fingers;
}
