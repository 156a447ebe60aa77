#include "client/area/houses.h"

#include "client/client_main.h"

namespace {

std::string words_of(const std::string& reason) {
    if (reason == "TOO_FAR") return "Stand at the door";
    if (reason == "NO_PASS") return "Knock first";
    if (reason == "NOT_HERE" || reason == "NO_HOUSE") return "That house isn't here any more";
    return "The door won't open right now";
}

}  // namespace

Houses::Houses(ClientMain& client) {
    GameMessages& messages = client.game.messages;
    messages.on("home_owner", [&client](const Value& payload) {
        client.area.home_owner = payload["homeOwner"].is_object() ? payload["homeOwner"] : Value::object();
    });
    messages.on("knock_request", [this](const Value& payload) {
        house_knock_request(text_of(payload, "knockId"), text_of(payload, "fromName"));
    });
    messages.on("knock_gone", [this](const Value& payload) { house_knock_gone(text_of(payload, "knockId")); });
    messages.on("house_refused", [this](const Value& payload) { house_notice(words_of(text_of(payload, "reason"))); });
}
