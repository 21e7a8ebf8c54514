// Languages by their tags: "ja", "pt-BR", "zh_Hant".
#pragma once
#include <algorithm>
#include <cctype>
#include <string_view>

namespace game {

// Rates how well something made for one language serves another; 0 means not at all. "zh" serves "zh-Hant", and
// "zh-Hant" serves it better.
inline std::size_t LanguageFit(std::string_view made, std::string_view wanted) {
    auto plain = [](char c) { return c == '_' ? '-' : static_cast<char>(std::tolower(static_cast<unsigned char>(c))); };
    auto same = [&](char a, char b) { return plain(a) == plain(b); };
    if (made.size() > wanted.size() || !std::equal(made.begin(), made.end(), wanted.begin(), same)) return 0;
    return made.size() == wanted.size() || plain(wanted[made.size()]) == '-' ? made.size() : 0;
}

}  // namespace game
