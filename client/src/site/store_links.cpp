#include "client/site/store_links.h"

#include "core/text.h"

std::string_view StoreLinks::update_url(std::string_view system) {
    if (system == "Android") return PLAY_STORE_URL;
    return system == "iOS" ? APP_STORE_URL : DOWNLOAD_URL;
}

std::string StoreLinks::update_footer(std::string_view system) {
    if (system == "Android") return "This build is out of date — Update now opens Google Play";
    if (system == "iOS") return "This build is out of date — Update now opens the App Store";
    return Text::format("This build is out of date — get the new one at\n%s", BuildSettings::DOWNLOAD_PAGE);
}
