#include "server/realm/questions.h"

#include <algorithm>
#include <array>

namespace {

// Whoever answers gives these back as they were sent, or leaves them out.
constexpr std::array GIVEN_BACK = {"transferId", "deathId", "castId", "carryableId", "accountId",
                                   "entityId",   "spellId", "form",   "kw",          "delta"};

bool is_about(const Value& answer, const Value& question) {
    const auto agrees = [&](const char* key) {
        return !answer.has(key) || !question.has(key) || answer[key] == question[key];
    };
    // A gift comes from nowhere, and answers nobody who has picked something up.
    return answer["from"].is_object() == question["from"].is_object() && std::ranges::all_of(GIVEN_BACK, agrees);
}

}  // namespace

const Question* Questions::oldest(std::string_view type, const Value& answer, int link) const {
    for (const auto& [key, question] : _open)
        if (question.type == type && question.link == link && is_about(answer, question.payload)) return &question;
    return nullptr;
}
