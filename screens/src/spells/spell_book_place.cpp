/*
 * Keeps the place where the spell book was left as JSON text on the device. place() reads it once
 * and then answers from memory, while remember() replaces it and writes it out.
 */
#include "screens/spells/spell_book_place.h"

#include <algorithm>

#include "client/session/device_text.h"
#include "core/json.h"
#include "core/numbers.h"

namespace {
const DeviceText FILE_OF_PLACE{"spell_book_place.json", "tev_spell_book_place"};
}

const SpellBookPlace::Place& SpellBookPlace::place() {
    if (!_place) {
        _saved = FILE_OF_PLACE.read();
        _place = decode(_saved);
    }
    return *_place;
}

void SpellBookPlace::remember(Place now) {
    place();
    _place = std::move(now);
    std::string text = encode(*_place);
    // _saved stays at the old text when the write fails, so the next remember() tries again. An
    // unchanged place costs no write.
    if (text != _saved && FILE_OF_PLACE.write(text)) _saved = std::move(text);
}

std::string SpellBookPlace::encode(const Place& place) {
    Value folded = Value::array();
    for (const std::string& chapter : place.folded) folded.push(chapter);
    return Json::write(
        Value::object({{"open", place.open}, {"folded", folded}, {"scroll", std::max(place.scroll, 0)}}));
}

SpellBookPlace::Place SpellBookPlace::decode(std::string_view text) {
    const Value value = Json::read(text).value_or(Value());
    Place place;
    place.open = value["open"].as_text();
    for (const Value& chapter : value["folded"].items())
        if (!chapter.as_text().empty()) place.folded.insert(chapter.as_text());
    // A scroll that gives no whole number becomes 0, and so does a negative one.
    place.scroll = std::max(Numbers::to_whole<int>(value["scroll"].as_real()).value_or(0), 0);
    return place;
}
