// The page's WebSockets and fetches. The program looks in on them once in a frame and takes what has come.
Module.net = (() => {
    const kept = new Map();
    let last = 0;
    const keep = (thing) => {
        kept.set(++last, thing);
        return last;
    };
    const copy = (bytes, place) => HEAPU8.set(bytes, place);

    const ERROR = {NO_CONNECTION: 6, BROKEN_OFF: 8, TIMED_OUT: 9, TOO_LARGE: 10};  // as the program numbers them

    const open = (url, room, connect_ms) => {
        let socket;
        try {
            socket = new WebSocket(url);
        } catch {
            return 0;  // also a plain address on a secure page
        }
        const talk = {socket, texts: [], waiting: 0, code: 0, reason: "", error: 0};
        let opened = false;
        const patience = setTimeout(() => {
            talk.error = ERROR.TIMED_OUT;
            socket.close();
        }, connect_ms);
        socket.binaryType = "arraybuffer";
        socket.onopen = () => {
            opened = true;
            clearTimeout(patience);
        };
        socket.onmessage = ({data}) => {
            const text = typeof data === "string" ? new TextEncoder().encode(data) : new Uint8Array(data);
            talk.texts.push(text);
            talk.waiting += text.length;
            // The page can't hold the other side back while nobody reads, as in a tab that sleeps.
            if (talk.waiting > room) socket.close(4009, "too far behind");
        };
        socket.onclose = ({code, reason, wasClean}) => {
            clearTimeout(patience);
            talk.code = code === 1005 || code === 1006 ? 0 : code;
            talk.reason = reason;
            if (!wasClean && !talk.error) talk.error = opened ? ERROR.BROKEN_OFF : ERROR.NO_CONNECTION;
        };
        return keep(talk);
    };

    const close = (id, code, reason) => {
        const {socket} = kept.get(id);
        try {
            socket.close(code, reason);
        } catch {
            socket.close();  // a code that only servers may say
        }
    };

    const send = (id, text, room) => {
        const {socket} = kept.get(id);
        if (socket.bufferedAmount + text.length > room) return false;
        socket.send(text);
        return true;
    };

    const get = (url, headers, follow, timeout_ms, standstill_ms, largest) => {
        const stop = new AbortController();
        const fetched = {over: false, error: 0, status: 0, received: 0, announced: -1, parts: [], led_to: "", stop};
        const give_up = (error) => {
            fetched.error = fetched.error || error;
            stop.abort();
        };
        let standstill;
        const moved = () => {
            clearTimeout(standstill);
            if (standstill_ms > 0) standstill = setTimeout(give_up, standstill_ms, ERROR.TIMED_OUT);
        };
        const all = timeout_ms > 0 && setTimeout(give_up, timeout_ms, ERROR.TIMED_OUT);
        const run = async () => {
            moved();
            const redirect = follow ? "follow" : "manual";
            const answer = await fetch(url, {headers, redirect, cache: "no-cache", signal: stop.signal});
            fetched.status = answer.type === "opaqueredirect" ? 302 : answer.status;
            if (answer.redirected) fetched.led_to = answer.url;
            fetched.announced = answer.headers.has("Content-Length") ? Number(answer.headers.get("Content-Length")) : -1;
            const reader = answer.body && answer.body.getReader();
            for (let part; reader && !(part = await reader.read()).done;) {
                moved();
                fetched.parts.push(part.value);
                fetched.received += part.value.length;
                if (fetched.received > largest) give_up(ERROR.TOO_LARGE);
            }
        };
        run().catch(() => give_up(fetched.status ? ERROR.BROKEN_OFF : ERROR.NO_CONNECTION)).finally(() => {
            clearTimeout(all);
            clearTimeout(standstill);
            fetched.over = true;
        });
        return keep(fetched);
    };

    const take_body = (id, place) => {
        const fetched = kept.get(id);
        for (const part of fetched.parts) {
            copy(part, place);
            place += part.length;
        }
        fetched.parts = [];
    };

    return {
        open, close, send, get, take_body,
        look: (id) => kept.get(id),
        drop: (id) => kept.delete(id),
        next_size: (id) => {
            const {texts} = kept.get(id);
            return texts.length ? texts[0].length : -1;
        },
        take_text: (id, place) => {
            const talk = kept.get(id);
            const text = talk.texts.shift();
            talk.waiting -= text.length;
            copy(text, place);
        },
    };
})();
