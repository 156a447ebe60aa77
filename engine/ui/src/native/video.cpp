#include "ui/video.h"

#include <ogg/ogg.h>
#include <theora/theoradec.h>

#include <algorithm>
#include <cstring>
#include <fstream>

// One file, decoded as its pictures are due.
class Video::Film {
public:
    ~Film() {
        th_decode_free(_decoder);
        th_setup_free(_setup);
        th_comment_clear(&_comment);
        th_info_clear(&_info);
        if (_has_stream) ogg_stream_clear(&_stream);
        ogg_sync_clear(&_sync);
    }

    bool open(const std::string& path) {
        ogg_sync_init(&_sync);
        th_info_init(&_info);
        th_comment_init(&_comment);
        _file.open(path, std::ios::binary);
        ogg_packet packet;
        while (_next(packet)) {
            const int result = th_decode_headerin(&_info, &_comment, &_setup, &packet);
            if (result < 0) return false;
            if (result > 0) continue;
            _decoder = th_decode_alloc(&_info, _setup);  // the first picture follows
            return _decoder && _decode(packet);
        }
        return false;
    }

    // Goes on to the picture that is due; false at the end.
    bool go_on_to(double seconds) {
        while (_until <= seconds) {
            ogg_packet packet;
            if (!_next(packet)) return false;
            if (!_decode(packet)) return false;
        }
        return true;
    }

    bool is_whole() const { return _is_last; }  // at its end
    bool take_new() { return std::exchange(_is_new, false); }

    Picture picture() const {
        th_ycbcr_buffer planes;
        th_decode_ycbcr_out(_decoder, planes);
        const auto width = static_cast<int>(_info.pic_width), height = static_cast<int>(_info.pic_height);
        const auto left = static_cast<int>(_info.pic_x), top = static_cast<int>(_info.pic_y);
        const int across = _info.pixel_fmt == TH_PF_444 ? 0 : 1, down = _info.pixel_fmt == TH_PF_420 ? 1 : 0;
        Picture made(width, height);
        std::uint8_t* to = made.bytes().data();
        const auto byte = [](int value) { return static_cast<std::uint8_t>(std::clamp(value >> 16, 0, 255)); };
        for (int y = top; y < top + height; ++y) {
            const unsigned char* const light = planes[0].data + y * planes[0].stride;
            const unsigned char* const blue = planes[1].data + (y >> down) * planes[1].stride;
            const unsigned char* const red = planes[2].data + (y >> down) * planes[2].stride;
            for (int x = left; x < left + width; ++x, to += 4) {
                const int l = (light[x] - 16) * 76309 + 32768, b = blue[x >> across] - 128, r = red[x >> across] - 128;
                to[0] = byte(l + r * 104597);
                to[1] = byte(l - r * 53279 - b * 25675);
                to[2] = byte(l + b * 132201);
                to[3] = 255;
            }
        }
        return made;
    }

private:
    bool _next(ogg_packet& packet) {
        while (!_has_stream || ogg_stream_packetout(&_stream, &packet) != 1) {
            ogg_page page;
            while (ogg_sync_pageout(&_sync, &page) != 1) {
                constexpr long CHUNK = 65536;
                _file.read(ogg_sync_buffer(&_sync, CHUNK), CHUNK);
                if (_file.gcount() <= 0) return false;
                ogg_sync_wrote(&_sync, static_cast<long>(_file.gcount()));
            }
            if (!_has_stream) {
                ogg_stream_init(&_stream, ogg_page_serialno(&page));
                _has_stream = true;
                if (ogg_stream_pagein(&_stream, &page) != 0 || !_is_video()) {  // sound, or something else
                    ogg_stream_clear(&_stream);
                    _has_stream = false;
                }
                continue;
            }
            ogg_stream_pagein(&_stream, &page);  // pages of other streams are refused
        }
        return true;
    }

    bool _is_video() {
        ogg_packet first;
        return ogg_stream_packetpeek(&_stream, &first) == 1 && first.bytes >= 7 &&
               std::memcmp(first.packet, "\x80theora", 7) == 0;
    }

    bool _decode(ogg_packet& packet) {
        ogg_int64_t place = 0;
        const int result = th_decode_packetin(_decoder, &packet, &place);
        if (result != 0 && result != TH_DUPFRAME) return false;
        _is_new |= result == 0;
        _is_last = packet.e_o_s != 0;
        _until = std::max(th_granule_time(_decoder, place), _until + 1e-4);
        return true;
    }

    std::ifstream _file;
    ogg_sync_state _sync{};
    ogg_stream_state _stream{};
    th_info _info{};
    th_comment _comment{};
    th_setup_info* _setup = nullptr;
    th_dec_ctx* _decoder = nullptr;
    double _until = 0;  // the present picture shows until then
    bool _has_stream = false;
    bool _is_new = false;
    bool _is_last = false;  // the present picture
};

Video::Video() = default;
Video::~Video() = default;

bool Video::open(const std::string& native_path) {
    pause();
    _position = 0;
    _film = std::make_unique<Film>();
    if (!_film->open(native_path)) {
        _film.reset();
        return false;
    }
    _film->take_new();
    set_texture(Texture::make(_film->picture()));
    return true;
}

void Video::play() { set_stepping(_film != nullptr); }
void Video::pause() { set_stepping(false); }

void Video::on_step(double seconds) {
    _position += seconds;
    const bool goes_on = _film->go_on_to(_position);
    if (_film->take_new()) texture()->change(_film->picture(), 0, 0);
    if (goes_on) return;
    pause();
    ended(_film->is_whole());
}
