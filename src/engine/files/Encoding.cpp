/*
 * Converts bytes to clean UTF-8, hexadecimal and Base64, and Base64 back to bytes. Base64 works on
 * groups: three bytes make 24 bits, which are written as four characters of 6 bits. The URL form
 * is the same text with two characters exchanged, so one decoder can read both.
 */
#include "engine/files/Encoding.h"

#include <algorithm>
#include <cstdint>

#include "engine/core/Text.h"

namespace game {

std::string TextOf(std::string_view bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) bytes.remove_prefix(3);
    std::string text;
    // NextCodePoint moves at by one byte or more even for broken input, so the loop ends.
    for (std::size_t at = 0; at < bytes.size();) AppendUtf8(text, NextCodePoint(bytes, at));
    return text;
}

static std::string Hex(std::string_view bytes, const char* digits) {
    std::string text;
    // An unsigned b keeps the index into digits from 0 to 15; 0x3F gives "3f".
    for (unsigned char b : bytes) {
        text += digits[b >> 4];
        text += digits[b & 15];
    }
    return text;
}

std::string ToHex(std::string_view bytes) { return Hex(bytes, "0123456789abcdef"); }

std::string ToUpperHex(std::string_view bytes) { return Hex(bytes, "0123456789ABCDEF"); }

static constexpr std::string_view ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string ToBase64(std::string_view bytes, Padding padding) {
    std::string text;
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        auto three = bytes.substr(i, 3);
        uint32_t bits = 0;
        // Missing bytes count as zeros, so a short last group is also shifted as 24 bits.
        for (std::size_t k = 0; k < 3; ++k) bits = bits << 8 | (k < three.size() ? static_cast<uint8_t>(three[k]) : 0u);
        for (std::size_t k = 0; k < 4; ++k) {
            // A group of n bytes needs n + 1 characters: "M" gives "TQ", then "==" if padded.
            if (k <= three.size())
                text += ALPHABET[bits >> (18 - 6 * k) & 63];
            else if (padding == Padding::Yes)
                text += '=';
        }
    }
    return text;
}

std::string ToBase64Url(std::string_view bytes, Padding padding) {
    auto text = ToBase64(bytes, padding);
    std::replace(text.begin(), text.end(), '+', '-');
    std::replace(text.begin(), text.end(), '/', '_');
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    if (text.size() % 4 == 0 && text.ends_with('=')) text.remove_suffix(text.ends_with("==") ? 2 : 1);
    // A single character left over holds 6 bits, too few for a byte.
    if (text.size() % 4 == 1) return std::nullopt;
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        auto value = ALPHABET.find(c == '-' ? '+' : c == '_' ? '/' : c);
        if (value == ALPHABET.npos) return std::nullopt;
        bits = bits << 6 | static_cast<uint32_t>(value);
        // count tells how many low bits are not yet written. For "TQ", bits is 19 * 64 + 16 = 1232
        // and count is 12; shifting by 4 gives 77, "M". Older bits above them are cut off by the
        // cast.
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes += static_cast<char>(bits >> count);
    }
    return bytes;
}

}  // namespace game
