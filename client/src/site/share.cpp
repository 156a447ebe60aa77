#include "client/site/share.h"

#include "client/session/phone_services.h"
#include "core/page.h"
#include "core/text.h"

std::string Share::share_text() { return Text::format("%s — %s", SHARE_LINE, SHARE_URL); }

std::string_view Share::share_app(std::string_view system) {
    if (system == "Web") {
        const std::string done = Page::call("Module", "share", {SHARE_TITLE, SHARE_LINE, SHARE_URL}).as_text();
        if (!done.empty()) return done == SHEET ? SHEET : COPIED;
    } else if (system == "Android" || system == "iOS") {
        const auto& open_sheet = PhoneServices::current().open_share_sheet;
        if (open_sheet && open_sheet(std::string(SHARE_TITLE), share_text())) return SHEET;
    }
    Platform::current().set_clipboard(SHARE_URL);
    return COPIED;
}
