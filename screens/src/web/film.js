// Story films on the page, over the game: `tevFilm` plays one at a time and tells the game how it ended.
if (typeof document !== "undefined") {
    const CLOSE_SHOWN_MS = 4000, LONGEST_STANDSTILL_SEC = 20;
    const PLUM = "rgb(42 33 53 / .85)", GOLD = "#f0b429", GOLD_LABEL = "#f5d98a", CREAM = "rgb(242 234 216 / .72)";
    const INSET = (side) => `env(safe-area-inset-${side})`;
    let tell = () => {}, ground = null, watch = 0;

    const button = (words, press, look) => {
        const made = document.createElement("button");
        made.textContent = words;
        made.onclick = press;
        Object.assign(made.style, {position: "absolute", minHeight: "48px", cursor: "pointer", border: 0}, look);
        return ground.appendChild(made);
    };
    const stop = () => {
        clearInterval(watch);
        ground?.remove();
        ground = null;
        pageBack.cover();
    };
    const end = (...words) => {
        if (!ground) return;
        stop();
        tell(...words);
    };

    const start = async (film) => {
        try {
            await film.play().catch((error) => {
                if (error.name !== "NotAllowedError") throw error;
                film.muted = true;  // without a press before it, a page may only do that
                return film.play();
            });
        } catch (error) {
            if (film.isConnected) end("failed", error.message);
        }
    };
    // All in all: on a thin line it would go on in jerks for minutes, and nobody could leave it.
    const watch_over = (film) => {
        let place = 0, stood_sec = 0;
        watch = setInterval(() => {
            const gone_sec = film.currentTime - place;
            place = film.currentTime;
            if (document.hidden) return;
            if (film.paused) film.play().catch(() => {});  // phones pause what is hidden
            stood_sec += Math.max(1 - gone_sec, 0);
            if (stood_sec > LONGEST_STANDSTILL_SEC) end("failed", "it stands still");
        }, 1000);
    };

    const offer_close = () => {
        const close = button("Close", () => end("closed"), {
            top: `calc(16px + ${INSET("top")})`, right: `calc(16px + ${INSET("right")})`, padding: "0 20px", display: "none",
            background: PLUM, border: `2px solid ${GOLD}`, borderRadius: "10px", color: GOLD_LABEL, font: "1.15em sans-serif",
        });
        let hides;
        ground.onpointerdown = () => {
            close.style.display = "";
            clearTimeout(hides);
            hides = setTimeout(() => close.style.display = "none", CLOSE_SHOWN_MS);
        };
    };
    const offer_skip = (words) => {
        const pixels = new FontFace("film words", FS.readFile("/assets/fonts/pixelify_sans.ttf"));
        document.fonts.add(pixels);
        button(words, () => end("skipped"), {
            right: INSET("right"), bottom: INSET("bottom"), padding: "22px 14px 8px 18px", background: "none", color: CREAM,
            font: "1em 'film words', sans-serif", textShadow: "0 0 3px rgb(28 20 38), 0 0 3px rgb(28 20 38)",
        });
    };

    window.tevFilm = {
        bind: (listener) => void (tell = listener),
        play(address, poster, closable, skip_words) {
            stop();
            ground = document.createElement("div");
            Object.assign(ground.style, {
                position: "fixed", inset: 0, zIndex: 1, background: "black", fontSize: "max(14px, min(1.66vw, 3.6vh))",
            });
            const film = ground.appendChild(document.createElement("video"));
            Object.assign(film, {src: address, poster, playsInline: true});
            Object.assign(film.style, {width: "100%", height: "100%", objectFit: "contain"});
            film.onended = () => end("ended");
            film.onerror = () => film.isConnected && end("failed", film.error.message);  // else it is another's turn
            if (closable === "yes") offer_close();
            if (skip_words) offer_skip(skip_words);
            document.body.append(ground);
            pageBack.cover(() => {
                if (skip_words) end("skipped");
                if (closable === "yes") end("closed");
            });
            start(film);
            watch_over(film);
            return "playing";
        },
        stop,
    };
}
