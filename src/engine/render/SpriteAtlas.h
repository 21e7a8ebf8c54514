// SpriteAtlas: one atlas as an asset, for who wants its pictures by their short names.
//   Assets::Get<SpriteAtlas>("icons")->GetSprite("coin")
#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace game {

class Sprite;

class SpriteAtlas : public Object {
public:
    std::string name, path;
    std::vector<std::string> sprites;                            // full names
    Ref<Sprite> GetSprite(const std::string& spriteName) const;  // by its full name or the end of it; null: none
    // Atlases that come and go with a part of the content: bundles/kite/atlas/Sky.json is found from
    // Add("bundles/kite/", "Sky") on, and the names of its sprites begin with "bundles/kite/".
    static void Add(const std::string& folder, const std::string& name);
    static void RemoveAll(const std::string& folder);

    void ForgetPages() const;  // they leave memory with the last sprite of theirs
};

}  // namespace game
