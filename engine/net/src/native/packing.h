// Messages made smaller, as WebSockets do it (permessage-deflate): each for itself, so that one serves many peers.
#pragma once

#include <boost/beast/zlib/deflate_stream.hpp>

#include "net/net.h"

namespace Net {

class Packing {
public:
    Packing();

    // The same text again costs nothing: a broadcast comes once for each peer. Nothing for what is small already.
    SharedText pack(const SharedText& text);

private:
    boost::beast::zlib::deflate_stream _stream;
    SharedText _last, _last_packed;
};

}  // namespace Net
