/*
 * Cuts, compares and converts strings byte by byte, without regard to the locale. Trim and Split
 * return views into the caller's bytes, so those bytes must outlive the results. NextCodePoint and
 * AppendUtf8 are counterparts: a caller moves one position through a text with the first and can
 * write each code point back with the second.
 */
#include "engine/core/Text.h"

#include <algorithm>

namespace game {

std::string_view Trim(std::string_view s) {
    // Where char is signed, bytes from 0x80 up are negative, and without the cast they would be
    // cut off as blanks.
    auto space = [](char c) { return static_cast<unsigned char>(c) <= ' '; };
    while (!s.empty() && space(s.front())) s.remove_prefix(1);
    while (!s.empty() && space(s.back())) s.remove_suffix(1);
    return s;
}

std::vector<std::string_view> Split(std::string_view s, char separator) {
    std::vector<std::string_view> parts;
    for (;;) {
        auto at = s.find(separator);
        // For the last part, at is npos and substr takes the whole rest. "a,,b" gives "a", "" and
        // "b".
        parts.push_back(s.substr(0, at));
        if (at == s.npos) return parts;
        s.remove_prefix(at + 1);
    }
}

static char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string ToLower(std::string_view s) {
    std::string r(s);
    std::transform(r.begin(), r.end(), r.begin(), Lower);
    return r;
}

char32_t NextCodePoint(std::string_view s, std::size_t& at) {
    auto byte = [&](std::size_t i) { return i < s.size() ? static_cast<unsigned char>(s[i]) : 0u; };
    unsigned c = byte(at++);
    if (c < 0x80) return c;
    // The lead byte tells how many bytes follow. 0xC0 and 0xC1 are left out because they could
    // only begin a longer form than needed.
    int more = c >= 0xF0 && c < 0xF5 ? 3 : c >= 0xE0 ? 2 : c >= 0xC2 ? 1 : 0;
    if (!more || c >= 0xF5) return 0xFFFD;
    char32_t code = c & (0x3Fu >> more);
    for (int i = 0; i < more; ++i) {
        // The position stays on the byte that does not fit, so the next call starts there. Past
        // the end, byte gives 0, which ends a cut sequence here too.
        if ((byte(at) & 0xC0) != 0x80) return 0xFFFD;
        code = code << 6 | (byte(at++) & 0x3F);
    }
    constexpr char32_t SHORTEST[] = {0, 0x80, 0x800, 0x10000};  // Longer forms than needed are invalid.
    bool half = code >= 0xD800 && code < 0xE000;                // UTF-8 has no halves of pairs.
    return code < SHORTEST[more] || half || code > 0x10FFFF ? 0xFFFD : code;
}

void AppendUtf8(std::string& to, char32_t c) {
    auto add = [&](char32_t byte) { to += static_cast<char>(byte); };
    if (c < 0x80) {
        add(c);
    } else if (c < 0x800) {
        add(0xC0 | c >> 6);
        add(0x80 | (c & 63));
    } else if (c < 0x10000) {
        add(0xE0 | c >> 12);
        add(0x80 | (c >> 6 & 63));
        add(0x80 | (c & 63));
    } else {
        add(0xF0 | c >> 18);
        add(0x80 | (c >> 12 & 63));
        add(0x80 | (c >> 6 & 63));
        add(0x80 | (c & 63));
    }
}

}  // namespace game
