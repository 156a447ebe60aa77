#include "client/area/quest_news.h"

#include "client/client_main.h"

QuestNews::QuestNews(ClientMain& client) {
    client.game.messages.on("quest_update", [this](const Value& payload) {
        quest_changed(text_of(payload, "questId"), payload["state"].as_text("active"), flag_of(payload, "isNew"));
        if (payload.has("main")) main_quest_changed(payload["main"]);
    });
}
