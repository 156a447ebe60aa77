#include "client/site/share.h"

#include "client/session/phone_services.h"
#include "core/page.h"
#include "core/text.h"

std::string Share::share_text() { return Text::format("%s — %s", SHARE_LINE, SHARE_URL); }

Task<std::string_view> Share::share_app(std::string system) {
    if (system == "Web") {
        const std::string way = Page::call("Module", "share", {SHARE_TITLE, SHARE_LINE, SHARE_URL}).as_text();
        if (way == SHEET) co_return SHEET;
        if (way == COPIED) {
            while (Page::member("Module", "copied").is_null()) co_await Wait::next_frame();
            co_return Page::member("Module", "copied").as_bool() ? COPIED : std::string_view();
        }
    } else if (system == "Android" || system == "iOS") {
        const auto& open_sheet = PhoneServices::current().open_share_sheet;
        if (open_sheet && open_sheet(std::string(SHARE_TITLE), share_text())) co_return SHEET;
    }
    Platform::current().set_clipboard(SHARE_URL);
    co_return COPIED;
}
