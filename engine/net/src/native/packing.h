// Messages made smaller, as WebSockets do it (permessage-deflate): each for itself, so that one serves many peers.
#pragma once

#include <array>
#include <boost/beast/zlib/deflate_stream.hpp>
#include <cstddef>
#include <string>

#include "net/net.h"

namespace Net {

class Packing {
public:
    Packing();

    // The same text again costs nothing: what is meant for all comes once for each peer. Nothing for what is small
    // already.
    SharedText pack(const SharedText& text);

private:
    struct Packed {
        SharedText text, packed;
    };
    SharedText _pack(const std::string& text);

    boost::beast::zlib::deflate_stream _stream;
    std::array<Packed, 4> _last;  // the newest first: several messages can go to everybody in turns
};

}  // namespace Net
