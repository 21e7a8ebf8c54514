// Finds the picture of an emblem by its id, and lists all emblems. They lie in a bundle of their own, because
// players also wear those of past albums.
#pragma once
#include "engine/scene/Scene.h"
#include "events/kinds/album/AlbumLook.h"
#include "shared/assets/AtlasBundleHandlerBase.h"
#include "shared/contracts/INimbraAlbum.h"

namespace game::events::album {

class NimbraAlbumEmblemSpriteMapping : public assets::AtlasBundleHandlerBase,
                                       public contracts::INimbraAlbumEmblemSpriteMapping {
public:
    std::string AssetBundleName() override { return "emblembundle"; }

    void Initialize() override;

    bool IsReady() override { return bool(m_config); }

    Actions<>& OnReady() override { return m_onReady; }

    Ref<Sprite> GetEmblemSprite(const std::string& badgeId) override;
    const std::vector<NimbraAlbumEmblemData>& GetAllEmblems() const;

protected:
    void OnBundleReady() override;

private:
    void OnSceneLoaded(const SceneLoaded& loaded);

    Ref<NimbraAlbumEmblemConfig> m_config;
    Actions<> m_onReady;
};

}  // namespace game::events::album
