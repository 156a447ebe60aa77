/*
 * Gets a credential from the phone's own game service, Google Play Games or Game Center, for the
 * caller to log in with. sign_in picks the service through provider(), and the two coroutines
 * below it open the plugin, wait for the player and pack the result into an object. A refusal
 * comes back as an empty object, with its reason left in _last_error. One sign-in runs at a time,
 * guarded by _in_flight.
 */
#include "client/session/phone_signin.h"

#include <utility>

#include "client/build_settings.h"
#include "core/text.h"
#include "scene/platform.h"

namespace {

// The limit holds for one wait, not for the whole sign-in: Play Games can take three waits in
// turn, each with this patience.
std::int64_t patience_ms(bool silent) {
    return silent ? PhoneSignIn::SILENT_TIMEOUT_MS : PhoneSignIn::INTERACTIVE_TIMEOUT_MS;
}

}  // namespace

PhoneServices& PhoneServices::current() {
    static PhoneServices services;
    return services;
}

std::string PhoneSignIn::provider() const {
    const PhoneServices& services = PhoneServices::current();
    const Platform& here = Platform::current();
    if (here.has_feature("android") && services.open_play_games) return "google_play";
    if (here.has_feature("ios") && services.open_game_center) return "game_center";
    const bool is_desktop = here.has_feature("windows") || here.has_feature("linux") || here.has_feature("macos");
    return is_desktop && services.has_steam ? "steam" : "";
}

// "steam" and the empty name give false here. Google Play also needs a client id, because
// request_server_side_access is called with it.
bool PhoneSignIn::available() const {
    const std::string with = provider();
    return with == "game_center" || (with == "google_play" && !PhoneServices::current().play_games_client_id.empty());
}

Value PhoneSignIn::_fail(std::string why) {
    _last_error = std::move(why);
    return Value::object();
}

Task<Value> PhoneSignIn::sign_in(bool silent) {
    _last_error.clear();
    if (_in_flight) co_return _fail("busy");
    if (!available()) co_return _fail("no platform sign-in in this build");
    // Set before the first co_await, so that a second call made during the wait is turned away as
    // "busy".
    _in_flight = true;
    Value credential =
        co_await (provider() == "google_play" ? _through_play_games(silent) : _through_game_center(silent));
    _in_flight = false;
    co_return credential;
}

Task<Value> PhoneSignIn::_through_play_games(bool silent) {
    const PhoneServices& services = PhoneServices::current();
    if (!_play_games) _play_games = services.open_play_games();
    if (!_play_games) co_return _fail("Play Games plugin missing");

    // No value means no answer in time, while false means the player isn't signed in; only the
    // latter may lead on to sign_in().
    const std::optional<bool> known = co_await Wait::task(_play_games->is_authenticated(), patience_ms(silent));
    if (!known) co_return _fail("Play Games did not answer");
    // A silent attempt ends here rather than going on to the plugin's sign_in().
    if (!*known && silent) co_return _fail("not signed in to Play Games");
    if (!*known && !(co_await Wait::task(_play_games->sign_in(), patience_ms(silent))).value_or(false))
        co_return _fail("Play Games sign-in was cancelled");

    const std::optional<std::string> code = co_await Wait::task(
        _play_games->request_server_side_access(services.play_games_client_id), patience_ms(silent));
    if (code.value_or("").empty()) co_return _fail("Play Games gave no sign-in code");
    co_return Value::object({{"provider", "google_play"}, {"serverAuthCode", *code}});
}

Task<Value> PhoneSignIn::_through_game_center(bool silent) {
    if (!_game_center) _game_center = PhoneServices::current().open_game_center();
    if (!_game_center) co_return _fail("Game Center plugin missing");

    std::optional<GameCenter::Player> player = _game_center->local_player();
    if (!player || !player->is_authenticated) {
        if (!(co_await Wait::task(_game_center->authenticate(), patience_ms(silent))).value_or(false))
            co_return _fail("Game Center sign-in was cancelled");
        // Read again, since the player fetched above dates from before the authentication.
        player = _game_center->local_player();
    }
    if (!player) co_return _fail("Game Center gave no player");

    // A timeout becomes an error text, so the check below handles it like a refusal: "Game Center
    // gave no identity signature (timed out)".
    const GameCenter::Signed proof =
        (co_await Wait::task(_game_center->fetch_identity_signature(), patience_ms(silent)))
            .value_or(GameCenter::Signed{"timed out", {}});
    if (!proof.error.empty() || !proof.values)
        co_return _fail(Text::format("Game Center gave no identity signature (%s)",
                                     proof.error.empty() ? "no values" : proof.error));
    co_return Value::object({
        {"provider", "game_center"},
        {"displayName", player->alias},
        {"bundle", Value::object({
                       {"playerId", player->team_player_id},
                       {"bundleId", BuildSettings::GAME_CENTER_BUNDLE_ID},
                       {"timestamp", proof.values->timestamp},
                       {"signature", Text::base64_encode(proof.values->signature)},
                       {"salt", Text::base64_encode(proof.values->salt)},
                       {"publicKeyUrl", proof.values->public_key_url},
                   })},
    });
}
