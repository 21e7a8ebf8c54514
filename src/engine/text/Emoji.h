// Emoji: small pictures for characters that no letter stands for. A sheet of them may arrive while the game runs.
//   Emoji::Add("1f44d-1f3fd", sprite);      by their codes: a thumb, then the tone of its skin
#pragma once
#include "engine/render/Sprite.h"

namespace game {

class Emoji {
public:
    static void Add(std::string_view codes, const Ref<Sprite>& sprite);  // texts that have it show it from now on
    static void Clear();
    // The picture of the longest sequence that begins at text[at], and its length; null when there is none.
    static Ref<Sprite> Find(std::u32string_view text, std::size_t at, std::size_t& length);
};

}  // namespace game
