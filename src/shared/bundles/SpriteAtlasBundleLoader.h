// SpriteAtlasBundleLoader: the sprite atlases that content bundles brought, by their tags.
//   loader->GetSpriteAtlasContainer("Kite")->SpriteAtlas->GetSprite("tail")
// Who shows a picture of an atlas that may not be here yet asks for it by LateAtlas::Request; BundleSprite does so.
#pragma once
#include "engine/Forward.h"
#include "shared/bundles/AssetBundleManager.h"

namespace game {
class SpriteAtlas;
}  // namespace game

namespace game::bundles {

struct SpriteAtlasContainer {
    SpriteAtlasContainer(std::string name, Ref<game::SpriteAtlas> atlas);
    std::string Name;
    Ref<Texture> SpriteAtlasTexture;  // The texture of its first sprite, or null.
    Ref<game::SpriteAtlas> SpriteAtlas;
};

// Where those who need an atlas and those who have it meet. A request that nobody can serve gets no answer.
struct LateAtlas {
    using Callback = Action<const Ref<SpriteAtlas>&>;
    static Actions<const std::string&, const Callback&>& OnRequested();

    static void Request(const std::string& tag, const Callback& action) { OnRequested()(tag, action); }
};

class SpriteAtlasBundleLoader : public ConfigAsset, public IAssetHandler {
public:
    void Describe(Fields& f) override { f("m_assetBundleManager", m_assetBundleManager); }

    void Init(const Ref<AssetBundleManager>& assetBundleManager,
              const Ref<contracts::IAssetBundleLocalRepository>& assetBundleLocalRepository) override;
    void Reset();  // The next Init asks again for all atlases that were held.

    void OnDisabled() override { Reset(); }

    void OnAtlasRequested(const std::string& tag, const LateAtlas::Callback& action);
    Ref<SpriteAtlasContainer> GetSpriteAtlasContainer(const std::string& tag) const;  // It may be null.

    bool IsSpriteAtlasLoaded(const std::string& atlasName) const {
        return static_cast<bool>(GetSpriteAtlasContainer(atlasName));
    }

    void AddSpriteAtlas(const std::string& tag, const Ref<SpriteAtlas>& atlas);
    void RemoveSpriteAtlas(const std::string& tag);  // Its pictures leave memory with their last user.

private:
    Routine ProcessAtlasRequestQueue();
    void Serve(const std::string& tag);

    Ref<AssetBundleManager> m_assetBundleManager;
    OrderedMap<std::string, std::vector<LateAtlas::Callback>> m_atlasesRequestedQueue;
    std::vector<std::string> m_spriteAtlasesToLoadAfterReset;
    std::vector<Ref<SpriteAtlasContainer>> m_spriteAtlasContainers;
    bool m_isInit = false, m_isProcessingAtlasRequestQueue = false;
};

// Shows a sprite of an atlas from a content bundle on its object's Image or SpriteRenderer, as soon as it is there.
//   "BundleSprite": { "m_atlas": "Kite", "m_sprite": "tail" }
class BundleSprite : public Component {
public:
    void Describe(Fields& f) override { f("m_atlas", m_atlas)("m_sprite", m_sprite); }

    void OnEnabled() override;

private:
    void Show(const Ref<SpriteAtlas>& atlas);
    std::string m_atlas, m_sprite;
};

}  // namespace game::bundles
