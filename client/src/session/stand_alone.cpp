#include "client/session/stand_alone.h"

#include "client/build_settings.h"
#include "client/session/account_session.h"
#include "client/session/character_seed.h"
#include "client/session/realm_address.h"
#include "client/session/sign_in.h"
#include "core/clock.h"
#include "core/log.h"

Task<bool> StandAlone::sign_in(AccountSession& session, Arguments arguments) {
    const std::string label = arguments.get("label", "client");
    session.configure(arguments, label);
    const std::string director = session.director.url;
    Log::line("[%s] starting — director=%s", label, director);
    if (!co_await session.connect_and_wait()) {
        Log::error("[%s] could not connect to director at %s", label, director);
        co_return false;
    }

    if (const std::string token = arguments.get("session-token"); !token.empty()) {
        session.account.session_token = token;
        const DirectorAnswer answer = co_await session.sign_in->whoami();
        if (answer.is("account_info")) {
            session.sign_in->apply_account_info(answer.payload);
            co_return true;
        }
        session.account.session_token.clear();
        Log::error("[%s] --session-token= did not resolve to a valid session: %s", label, answer.for_log());
        co_return false;
    }

    const std::string host = RealmAddress::host_of(director);
    if (host != "127.0.0.1" && host != "localhost") {
        Log::error(
            "[%s] refusing to create a throwaway account on a non-local director (%s) — pass --session-token= from a "
            "probe account",
            label, director);
        co_return false;
    }
    // Nobody signs in to it again, so its password is known to nobody.
    co_await session.sign_in->signup_email({
        .display_name = label,
        .email = Text::format("cli-%s-%d@%s", label, Clock::wall_ms() * 1000 + Clock::now_us() % 1000,
                              BuildSettings::TEST_MAIL_DOMAIN),
        .password = CharacterSeed::generate() + CharacterSeed::generate(),
        .character_seed = CharacterSeed::generate(),
    });
    co_return session.account.is_signed_in();
}
