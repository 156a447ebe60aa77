#include "core/digest.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstdint>

namespace {

using Word = std::uint32_t;

// All three digests eat blocks of 64 bytes, closed by a 1 bit and the length in bits.
template <class State, class Eat>
void each_block(std::string_view bytes, bool big_endian, State& state, Eat eat) {
    const auto eat_block = [&](const char* block) {
        std::array<Word, 16> words{};
        for (std::size_t i = 0; i < 64; ++i) {
            const std::size_t shift = big_endian ? 24 - i % 4 * 8 : i % 4 * 8;
            words[i / 4] |= Word{static_cast<unsigned char>(block[i])} << shift;
        }
        eat(state, words);
    };
    std::size_t at = 0;
    for (; bytes.size() - at >= 64; at += 64) eat_block(bytes.data() + at);
    std::string rest(bytes.substr(at));
    rest.push_back('\x80');
    rest.resize(rest.size() <= 56 ? 56 : 120);
    const std::uint64_t bits = std::uint64_t{bytes.size()} * 8;
    for (int i = 0; i < 8; ++i) rest.push_back(static_cast<char>(bits >> (big_endian ? 56 - i * 8 : i * 8)));
    for (at = 0; at < rest.size(); at += 64) eat_block(rest.data() + at);
}

template <class State>
std::string hex(const State& state, bool big_endian) {
    std::string text;
    for (const Word word : state) {
        for (int i = 0; i < 4; ++i) {
            const Word byte = word >> (big_endian ? 24 - i * 8 : i * 8) & 255;
            text.push_back("0123456789abcdef"[byte >> 4]);
            text.push_back("0123456789abcdef"[byte & 15]);
        }
    }
    return text;
}

}  // namespace

std::string Digest::md5(std::string_view bytes) {
    static const auto SINES = [] {
        std::array<Word, 64> table;
        for (std::size_t i = 0; i < 64; ++i)
            table[i] = static_cast<Word>(std::floor(std::fabs(std::sin(static_cast<double>(i + 1))) * 0x1p32));
        return table;
    }();
    static constexpr int TURNS[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

    std::array<Word, 4> state = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    each_block(bytes, false, state, [](auto& sums, const auto& words) {
        auto [a, b, c, d] = sums;
        for (std::size_t i = 0; i < 64; ++i) {
            Word mixed = 0;
            std::size_t word = 0;
            switch (i / 16) {
                case 0:
                    mixed = (b & c) | (~b & d);
                    word = i;
                    break;
                case 1:
                    mixed = (d & b) | (~d & c);
                    word = (5 * i + 1) % 16;
                    break;
                case 2:
                    mixed = b ^ c ^ d;
                    word = (3 * i + 5) % 16;
                    break;
                default:
                    mixed = c ^ (b | ~d);
                    word = 7 * i % 16;
                    break;
            }
            mixed += a + SINES[i] + words[word];
            a = d;
            d = c;
            c = b;
            b += std::rotl(mixed, TURNS[i / 16][i % 4]);
        }
        sums = {sums[0] + a, sums[1] + b, sums[2] + c, sums[3] + d};
    });
    return hex(state, false);
}

std::string Digest::sha1(std::string_view bytes) {
    std::array<Word, 5> state = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};
    each_block(bytes, true, state, [](auto& sums, const auto& words) {
        std::array<Word, 80> all;
        std::copy(words.begin(), words.end(), all.begin());
        for (std::size_t i = 16; i < 80; ++i)
            all[i] = std::rotl(all[i - 3] ^ all[i - 8] ^ all[i - 14] ^ all[i - 16], 1);
        auto [a, b, c, d, e] = sums;
        for (std::size_t i = 0; i < 80; ++i) {
            Word mixed = 0;
            switch (i / 20) {
                case 0:
                    mixed = ((b & c) | (~b & d)) + 0x5a827999;
                    break;
                case 1:
                    mixed = (b ^ c ^ d) + 0x6ed9eba1;
                    break;
                case 2:
                    mixed = ((b & c) | (b & d) | (c & d)) + 0x8f1bbcdc;
                    break;
                default:
                    mixed = (b ^ c ^ d) + 0xca62c1d6;
                    break;
            }
            mixed += std::rotl(a, 5) + e + all[i];
            e = d;
            d = c;
            c = std::rotl(b, 30);
            b = a;
            a = mixed;
        }
        sums = {sums[0] + a, sums[1] + b, sums[2] + c, sums[3] + d, sums[4] + e};
    });
    return hex(state, true);
}

std::string Digest::sha256(std::string_view bytes) {
    static constexpr Word ROUNDS[64] = {
        0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
        0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
        0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
        0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
        0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
        0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
        0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
        0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2};

    std::array<Word, 8> state = {0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a,
                                 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};
    each_block(bytes, true, state, [](auto& sums, const auto& words) {
        std::array<Word, 64> all;
        std::copy(words.begin(), words.end(), all.begin());
        for (std::size_t i = 16; i < 64; ++i) {
            const Word x = all[i - 15], y = all[i - 2];
            all[i] = all[i - 16] + all[i - 7] + (std::rotr(x, 7) ^ std::rotr(x, 18) ^ x >> 3) +
                     (std::rotr(y, 17) ^ std::rotr(y, 19) ^ y >> 10);
        }
        auto [a, b, c, d, e, f, g, h] = sums;
        for (std::size_t i = 0; i < 64; ++i) {
            const Word first =
                h + (std::rotr(e, 6) ^ std::rotr(e, 11) ^ std::rotr(e, 25)) + ((e & f) ^ (~e & g)) + ROUNDS[i] + all[i];
            const Word second = (std::rotr(a, 2) ^ std::rotr(a, 13) ^ std::rotr(a, 22)) + ((a & b) ^ (a & c) ^ (b & c));
            h = g;
            g = f;
            f = e;
            e = d + first;
            d = c;
            c = b;
            b = a;
            a = first + second;
        }
        sums = {sums[0] + a, sums[1] + b, sums[2] + c, sums[3] + d, sums[4] + e, sums[5] + f, sums[6] + g, sums[7] + h};
    });
    return hex(state, true);
}
