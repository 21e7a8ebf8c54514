// Emoji holds small pictures for characters that fonts lack. A sheet of them may arrive while the game runs.
//   Emoji::Add("1f44d-1f3fd", sprite);      by their codes: a thumb, then the tone of its skin
#pragma once
#include "engine/render/Sprite.h"

namespace game {

class Emoji {
public:
    // Texts with these codes show the sprite from now on.
    static void Add(std::string_view codes, const Ref<Sprite>& sprite);
    static void Clear();
    // Returns the picture of the longest sequence that begins at text[at] and sets its length, or returns null.
    static Ref<Sprite> Find(std::u32string_view text, std::size_t at, std::size_t& length);
};

}  // namespace game
