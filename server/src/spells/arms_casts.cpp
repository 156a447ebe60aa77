/*
 * Carries out spells that put something into the caster's arms, which the director has to make and
 * record. judge looks whether the cast is allowed, carry_out asks the director once it is paid,
 * and _finish acts on the answer. Until then the paid spell waits in _finds under the id of its
 * question. sweep repeats questions and at last gives up waiting, but keeps the entry, since a
 * late answer still settles the price.
 */
#include "server/spells/arms_casts.h"

#include <utility>

#include "core/clock.h"
#include "core/lists.h"
#include "core/log.h"
#include "rules/spells/side_effect_rules.h"
#include "server/area_server.h"
#include "server/door/join_desk.h"
#include "server/realm/control_link.h"
#include "server/rounds/arenas.h"
#include "server/spells/battle_casts.h"
#include "server/spells/body_statuses.h"
#include "server/spells/spell_desk.h"
#include "server/things/arms.h"
#include "server/things/carry_requests.h"

namespace {

Refusal hands_full() { return {SideEffectRules::HANDS_FULL_REASON, std::string(SideEffectRules::HANDS_FULL_MESSAGE)}; }

}  // namespace

ArmsCasts::ArmsCasts(AreaServer& area) : _area(area) {
    area.director->on_answer("carry_new_result", "carry_new",
                             [this](const Question* question, const Value& answer) { _finish(question, answer); });
}

bool ArmsCasts::is_waiting(const AccountId& account) const {
    // A find that was given up doesn't count, so its caster can try again while the old question
    // is still open.
    for (const auto& [question, find] : _finds)
        if (find.is_awaited && find.paid.account == account) return true;
    return false;
}

std::vector<Value> ArmsCasts::receipts() const {
    std::vector<Value> receipts;
    // Takes in finds that were given up as well: their price may yet be given back by a late no.
    for (const auto& [question, find] : _finds)
        receipts.insert(receipts.end(), find.paid.receipts.begin(), find.paid.receipts.end());
    return receipts;
}

std::optional<Refusal> ArmsCasts::_refusal(const ComplexItem& body) const {
    if (body.account_id.empty() || _area.settings.standalone())
        return Refusal{"NOT_HERE", "Nothing can be carried here"};
    // Somebody whose question is open counts as having full arms, or two casts in a row could
    // bring him two things.
    if (_area.arms->are_full(body) || is_waiting(body.account_id)) return hands_full();
    return std::nullopt;
}

Judged ArmsCasts::judge(const CastWish& wish) {
    // Only looks, and sets nothing aside. That is why carry_out asks _refusal again after the
    // payment.
    if (_area.arenas->holds_still(wish.caster)) return Refusal::duel_begins();
    if (const auto refusal = _refusal(wish.caster)) return *refusal;
    return ArmsCast{};
}

void ArmsCasts::carry_out(const PaidSpell& paid, const ArmsCast& /*cast*/) {
    ComplexItem* caster = _area.spell_desk->caster_of(paid);
    // The caster may have gone between paying and now. call_off then ends the paid spell, and no
    // question is sent.
    if (!caster) return _area.spell_desk->call_off(paid, Refusal::gone());
    _area.statuses->end(*caster, Statuses::DISGUISED);
    if (const auto refusal = _refusal(*caster)) return _area.spell_desk->call_off(paid, *refusal);

    const std::string cast_id = _area.battle_casts->next_cast_id();
    const std::string question =
        _area.director->ask("carry_new", Value::object({{"accountId", paid.account},
                                                        {"entityId", caster->id},
                                                        {"kind", SideEffectRules::arms_kind_of(paid.spell)},
                                                        {"spellId", paid.spell},
                                                        {"castId", cast_id}}));
    // The question's id is the key by which _finish finds the entry and sweep asks again. The
    // receipts go along within paid.
    _finds.set(question, {paid, cast_id, Clock::now_ms()});
}

void ArmsCasts::_finish(const Question* question, const Value& answer) {
    const Find* known = question ? _finds.find(question->id) : nullptr;
    // An "ok" without an object under "carrying" counts as a no, so that the price is given back
    // and nothing empty gets into the arms.
    const bool is_made = flag_of(answer, "ok") && answer["carrying"].is_object();
    bool is_old = false;  // a grant brought it in before: by now it may be anywhere
    if (known) {
        // A copy, because known points into _finds and the erase below ends what it points to.
        const Find find = *known;
        is_old = holds(find.brought_in, text_of(answer["carrying"], "id"));
        _finds.erase(question->id);
        // Holds for finds that were given up, too. The refusal below goes only to those still
        // waiting, since the others have been told NO_ANSWER already.
        if (!is_made) _area.spell_desk->give_back(find.paid);
        if (find.is_awaited && !is_made) _area.spell_desk->refuse(find.paid, hands_full());
        // After giving up, a late yes is neither reported as done nor announced as a cast. It just
        // fills the arms, further down.
        if (find.is_awaited && is_made) {
            _area.spell_desk->tell_done(find.paid, Value::object({{"castId", find.cast_id}}));
            _announce(find, text_of(answer["carrying"], "kind"));
        }
    }
    // Needs no known find: a thing that was made is passed on to the arms even if the question is
    // no longer kept here. Only what a grant has brought in already is left out.
    if (is_made && !is_old) _area.arms->hear(answer);
}

// A player can come in anew while his question is open, and the grant may already hold what the
// question made. Its id is noted in each of his finds, so that _finish doesn't put the same thing
// into his arms again.
void ArmsCasts::came_in(const Peer& /*peer*/, ComplexItem& body, const JoinGrant* grant) {
    if (!grant || !grant->carrying.is_object()) return;
    for (auto& [question, find] : _finds)
        if (find.paid.account == body.account_id) find.brought_in.push_back(text_of(grant->carrying, "id"));
}

void ArmsCasts::_announce(const Find& find, const std::string& kind) {
    // Looked up by account and not kept from carry_out, as the body may have left or been replaced
    // while the director was busy. Without one there is nobody to show.
    const ComplexItem* caster = _area.body_of(find.paid.account);
    if (!caster) return;
    const Cell& cell = caster->grid_position;
    // Sent in the same form as other casts, though nothing flies: speed and radius are 0 and there
    // are no shots. "makes" names the kind of thing that came.
    _area.outbox.to_all("spell_cast", Value::object({{"castId", find.cast_id},
                                                     {"spellId", find.paid.spell},
                                                     {"casterId", caster->id},
                                                     {"delivery", word_of(Delivery::SELF)},
                                                     {"x", cell.x},
                                                     {"y", cell.y},
                                                     {"layer", cell.layer},
                                                     {"facing", word_of(_area.doing(caster->id).facing)},
                                                     {"speed", 0},
                                                     {"radius", 0},
                                                     {"at", Clock::wall_ms()},
                                                     {"shots", Value::array()},
                                                     {"makes", kind}}));
    Log::line("[world %s] %s cast %s: a %s in their arms", _area.settings.area_id, caster->id, find.paid.spell, kind);
}

// What nobody answers is asked a few times more. The price stays paid: a late yes still fills the arms.
void ArmsCasts::sweep() {
    const std::int64_t now_ms = Clock::now_ms();
    const bool is_cut_off = !_area.director->is_registered();
    for (auto& [question, find] : _finds) {
        if (!find.is_awaited) continue;
        // While the link is down the wait starts over at each sweep, so a break uses up no tries.
        if (is_cut_off) find.asked_ms = now_ms;
        if (now_ms - find.asked_ms < CarryRequests::TIMEOUT_MS) continue;
        find.asked_ms = now_ms;
        // Counts the repeats and not the first question. With a limit of 3 and tries at 0, the
        // question goes out four times in all, and the fourth wait without an answer ends it.
        if (++find.tries <= CarryRequests::MAX_TRIES) {
            _area.director->ask_again(question);
            continue;
        }
        // The entry stays in _finds with its receipts. If it were erased here, a late no could not
        // give the price back.
        find.is_awaited = false;
        Log::warning("[world %s] carry_new %s for %s went unanswered — given up", _area.settings.area_id, find.cast_id,
                     find.paid.account);
        _area.spell_desk->refuse(find.paid, {"NO_ANSWER", "Not just now — try again"});
    }
}
