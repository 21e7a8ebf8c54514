#include "engine/net/UrlText.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Text.h"

namespace game {

std::string EscapeUrl(std::string_view text) {
    constexpr std::string_view PLAIN = "-_.~";
    std::string escaped;
    for (unsigned char c : text) {
        bool letter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
        if (letter || PLAIN.find(static_cast<char>(c)) != PLAIN.npos) {
            escaped += static_cast<char>(c);
            continue;
        }
        constexpr const char* DIGITS = "0123456789ABCDEF";
        escaped += '%';
        escaped += DIGITS[c >> 4];
        escaped += DIGITS[c & 15];
    }
    return escaped;
}

std::string EncodeForm(std::string_view text) {
    auto encoded = EscapeUrl(text);
    for (std::size_t at = 0; (at = encoded.find("%20", at)) != encoded.npos; ++at) encoded.replace(at, 3, "+");
    return encoded;
}

std::string UnescapeUrl(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        char c = text[i] == '+' ? ' ' : text[i];
        auto digits = text.substr(i + 1, 2);
        unsigned char code = 0;
        if (c == '%' && digits.size() == 2 &&
            std::from_chars(digits.begin(), digits.end(), code, 16).ptr == digits.end()) {
            c = static_cast<char>(code);
            i += 2;
        }
        decoded += c;
    }
    return decoded;
}

OrderedMap<std::string, std::string> DecodeForm(std::string_view form) {
    OrderedMap<std::string, std::string> fields;
    for (auto part : Split(form, '&')) {
        if (part.empty()) continue;
        auto equals = part.find('=');
        auto name = equals == part.npos ? "" : UnescapeUrl(part.substr(0, equals));
        auto value = UnescapeUrl(equals == part.npos ? part : part.substr(equals + 1));
        if (auto* earlier = fields.Find(name))
            *earlier += "," + value;
        else
            fields.Add(name, value);
    }
    return fields;
}

std::string HttpsHost(std::string_view url) {
    constexpr std::string_view SCHEME = "https://";
    if (!EqualsIgnoreCase(url.substr(0, SCHEME.size()), SCHEME)) return "";
    if (std::ranges::any_of(url, [](unsigned char c) { return c <= ' ' || c == 0x7F; })) return "";
    url.remove_prefix(SCHEME.size());
    auto authority = ToLower(url.substr(0, url.find_first_of("/?#")));
    auto host = authority.substr(0, authority.find(':'));
    bool isPlain = host.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-.") == host.npos &&
                   authority.find_first_not_of("0123456789", host.size() + 1) == authority.npos;
    return isPlain ? host : "";
}

bool IsHttpsInDomain(std::string_view url, std::string_view domain) {
    return !domain.empty() && ("." + HttpsHost(url)).ends_with("." + ToLower(domain));
}

std::string PublicUrl(std::string_view url) {
    url = url.substr(0, url.find_first_of("?#"));
    auto scheme = url.find("://");
    auto host = scheme == url.npos ? 0 : scheme + 3;
    auto at = url.substr(0, url.find('/', host)).rfind('@');
    if (at == url.npos || at < host) return std::string(url);
    return std::string(url.substr(0, host)) + std::string(url.substr(at + 1));
}

}  // namespace game
