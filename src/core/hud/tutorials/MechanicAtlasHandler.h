// MechanicAtlasHandler: serves the pictures of the mechanic tutorials, and drops their atlases after each level.
#pragma once
#include "engine/scene/Scene.h"
#include "framework/signals/Disposables.h"
#include "shared/assets/AtlasBundleHandlerBase.h"
#include "shared/contracts/ILevelServices.h"

namespace game::hud {

class MechanicAtlasHandler : public assets::AtlasBundleHandlerBase, public contracts::IMechanicTutorialBundleHandler {
public:
    std::string AssetBundleName() override { return "tutorialatlases"; }

    void Initialize() override;
    void Dispose() override;

    Ref<bundles::LoadedAssetBundle> AssetBundle() override { return AtlasBundleHandlerBase::AssetBundle(); }

    // Without an atlas name, the sprite is one of the game's own art.
    Ref<Sprite> GetSprite(const std::string& spriteName, const std::string& atlasName) override;

private:
    void Prepare() { PrepareBundles(/*forceUpdate=*/false); }

    void OnSceneLoaded(const SceneLoaded& loaded);

    std::string m_currentScene;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::hud
