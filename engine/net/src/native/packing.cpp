// Messages made smaller.
#include "native/packing.h"

#include <algorithm>

namespace zlib = boost::beast::zlib;

namespace {

// Deflates each message for itself on one stream that is reset in between, and remembers the
// results for the last four texts. A text is known by its pointer, not its content, and a failed
// packing is remembered as null.
constexpr std::size_t SMALL = 512;
constexpr int LEVEL = 2;             // a fifth larger than what takes eight times as long
constexpr std::size_t END_MARK = 4;  // which the other side adds by itself

}  // namespace

Net::Packing::Packing() { _stream.reset(LEVEL, 15, 8, zlib::Strategy::normal); }

SharedText Net::Packing::pack(const SharedText& text) {
    if (text->size() < SMALL) return nullptr;
    auto known = std::ranges::find(_last, text, &Packed::text);
    // Overwrites the oldest entry. The rotation then brings it to the front; a hit on C turns A B
    // C D into C A B D.
    if (known == _last.end()) *--known = {text, _pack(*text)};
    std::rotate(_last.begin(), known, known + 1);
    return _last.front().packed;
}

SharedText Net::Packing::_pack(const std::string& text) {
    _stream.reset();
    std::string packed(_stream.upper_bound(text.size()) + 16, '\0');
    zlib::z_params work;
    work.next_in = text.data();
    work.avail_in = text.size();
    work.next_out = packed.data();
    work.avail_out = packed.size();
    boost::system::error_code failure;
    _stream.write(work, zlib::Flush::sync, failure);
    if (failure || work.avail_in > 0 || work.avail_out == 0) return nullptr;
    // A sync flush ends in four fixed bytes that permessage-deflate leaves out: 100 bytes become
    // 96.
    return std::make_shared<const std::string>(packed, 0, work.total_out - END_MARK);
}
