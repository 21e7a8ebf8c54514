// Emoji holds small pictures for characters that fonts lack. A sheet of them may arrive while the game runs.
//   Emoji::Add("1f44d-1f3fd", [] { return Assets::TryGet<Sprite>("art/thumb"); });
// The codes are those of a thumb and of the tone of its skin.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/render/Sprite.h"

namespace game {

class Emoji {
public:
    // Texts with these codes show the sprite from now on. The first of them loads it.
    static void Add(std::string_view codes, Func<Ref<Sprite>> load);
    static void Clear();
    // Returns the picture of the longest sequence that begins at text[at] and sets its length, or returns null.
    static Ref<Sprite> Find(std::u32string_view text, std::size_t at, std::size_t& length);
};

}  // namespace game
