/*
 * Shows how a fight ended: the winner's slab rises from below the view and the words land beneath
 * it, or the words stand alone when nobody won. _lay_out works out the sizes and resting places
 * from the view, and _pose moves the parts between them by the time passed.
 */
#include "screens/arena/result_card.h"

#include <algorithm>
#include <cmath>

using namespace FightMotion;

namespace {
constexpr double WORDS_AT = 0.22, WORDS_SEC = 0.26;
}

ResultCard::ResultCard(const FightResult& result, std::int64_t ms)
    : FightCard("ResultCard", ms),
      _slab(result.winner ? &_add_slab(*result.winner, result.is_left, 0) : nullptr),
      _words(_add_words(_slab ? ArenaCards::win_text(_slab->name) : ArenaCards::NO_WINNER_TEXT)) {}

void ResultCard::_lay_out(const glm::vec2& view) {
    const bool upright = view.y > view.x;
    _picture_px = upright ? std::min(0.56f * view.x, 0.27f * view.y) : std::min(0.46f * view.y, 0.3f * view.x);

    TextStyle style = _words.style();
    style.size = std::clamp(std::round(_picture_px * (_slab ? 0.27f : 0.32f)), 36.0f, 120.0f);
    style.outline = style.shadow_outline = std::clamp(std::round(_picture_px * 0.05f), 8.0f, 26.0f);
    const float room = 0.9f * view.x, width = style.width(_words.text()) + 2 * style.outline;
    // Long names shrink the letters in proportion: 80 at a width of 1200 with room for 900 becomes
    // 60, though not below 16.
    if (width > room) style.size = std::max(16.0f, std::floor(style.size * room / width));
    _words.set_style(style);

    const float tall = style.line_height() + 2 * style.outline, gap = 0.08f * _picture_px;
    const glm::vec2 slab = _slab ? glm::vec2(1.36f, 1.02f) * _picture_px : glm::vec2(0);
    const float block = tall + (_slab ? slab.y + gap : 0);
    float top = std::max(56.0f, (view.y - block) / 2 + (upright ? 0 : 0.03f * view.y));
    _below = view.y + 20;
    if (_slab) {
        _home = {(view.x - slab.x) / 2, top};
        _slab->set_size(slab);
        _slab->place_picture(_picture_px, slab.y - _picture_px);  // it stands on the edge
        top += slab.y + gap;
    }
    _words.set_rect({{0, top}, {view.x, tall}});
    const float band = top + 0.75f * tall;
    // The streaks start three quarters down the words' row and end at least 6 above the foot; on a
    // low view the height falls to zero instead of below it.
    _band = {band, std::max(0.0f, std::min((upright ? 0.12f : 0.26f) * view.y, view.y - 6 - band))};
}

void ResultCard::_pose(double seconds) {
    if (_slab) {
        const float share = std::min(static_cast<float>(seconds) / SLIDE_SEC, 1.0f);
        // The easing overshoots, so the slab rises a little above _home before it settles.
        _slab->set_position({_home.x, glm::mix(_below, _home.y, ease_out_back(share))});
    }
    _land(_words, seconds - WORDS_AT, WORDS_SEC, 1.7f);
}
