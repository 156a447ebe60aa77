#include "people_offer.h"

#include "client/session/device_choices.h"

PeopleOffer::PeopleOffer(AccountDesk& desk, CharacterPack& pack) : _desk(desk), _pack(pack) {
    pack.progressed.connect(_life, [this](std::int64_t done, std::int64_t total) {
        if (!_under_way) return;
        const std::string words = "Downloading the people… " + CharacterPack::megabytes(done);
        told(total > 0 ? words + " of " + CharacterPack::megabytes(total) : words);
    });
}

// What a pack that has come still lacks, it won't have the next time either.
void PeopleOffer::offer_if_missing() {
    if (GraphicsTier::detailed() && !GraphicsTier::available() && !_pack.is_mounted()) offer();
}

void PeopleOffer::offer() {
    if (!_under_way) _tasks.start(_pack.is_coming() ? _download() : _ask());
}

Task<> PeopleOffer::_ask() {
    _under_way = true;
    told("Asking how big the download is…");
    const CharacterPack::Manifest manifest = co_await _pack.fetch_manifest();
    _under_way = false;
    settled();
    if (manifest.empty()) {
        told("The detailed people could not be fetched just now. Try again later.");
        co_return;
    }
    _desk.confirm(
        Text::format("The detailed people are a separate download of about %s, kept on this device. Download "
                     "them now?",
                     CharacterPack::megabytes(manifest.bytes)),
        "Download", [this] { _tasks.start(_download()); }, "Not now");
}

Task<> PeopleOffer::_download() {
    _under_way = true;
    told("Downloading the people…");
    const CharacterPack::Fetched fetched = co_await _pack.download();
    _under_way = false;
    if (fetched.ok) _desk.session.choices.set_graphics_tier(GraphicsTier::DETAILED);
    settled();
    if (!fetched.ok) told((fetched.error.empty() ? "The download failed." : fetched.error) + " Try again later.");
}
