// A SpriteAtlas is one atlas as an asset. It finds sprites by their short names.
//   Assets::Get<SpriteAtlas>("icons")->GetSprite("coin")
#pragma once
#include <string>
#include <vector>

#include "engine/Forward.h"
#include "engine/core/Ref.h"

namespace game {

class SpriteAtlas : public Object {
public:
    std::string name, path;
    std::vector<std::string> sprites;  // These are full names.
    // Accepts the full name or its end. Returns null if there is none.
    Ref<Sprite> GetSprite(const std::string& spriteName) const;
    // Atlases that come and go with a part of the content: bundles/kite/atlas/Sky.json is found from
    // Add("bundles/kite/", "Sky") on, and the names of its sprites begin with "bundles/kite/".
    static void Add(const std::string& folder, const std::string& name);
    static void RemoveAll(const std::string& folder);

    void ForgetPages() const;  // The pages are freed with their last sprite.
};

}  // namespace game
