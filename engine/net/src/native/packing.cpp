// Messages made smaller.
#include "native/packing.h"

namespace zlib = boost::beast::zlib;

namespace {

constexpr std::size_t SMALL = 512;
constexpr int LEVEL = 2;             // a fifth larger than what takes eight times as long
constexpr std::size_t END_MARK = 4;  // which the other side adds by itself

}  // namespace

Net::Packing::Packing() { _stream.reset(LEVEL, 15, 8, zlib::Strategy::normal); }

SharedText Net::Packing::pack(const SharedText& text) {
    if (text->size() < SMALL) return nullptr;
    if (text == _last) return _last_packed;
    _stream.reset();
    std::string packed(_stream.upper_bound(text->size()) + 16, '\0');
    zlib::z_params work;
    work.next_in = text->data();
    work.avail_in = text->size();
    work.next_out = packed.data();
    work.avail_out = packed.size();
    boost::system::error_code failure;
    _stream.write(work, zlib::Flush::sync, failure);
    const bool whole = !failure && work.avail_in == 0 && work.avail_out > 0;
    packed.resize(whole ? work.total_out - END_MARK : 0);
    packed.shrink_to_fit();
    _last = text;
    _last_packed = whole ? std::make_shared<const std::string>(std::move(packed)) : nullptr;
    return _last_packed;
}
