/*
 * Loads the asset bundle that AssetBundleName names and serves sprites and other assets from it.
 * PrepareBundles starts the load, and OnBundleLoadComplete either stores the bundle and calls
 * OnBundleReady or tries again after a failure. Atlases taken from the bundle are registered with
 * a shared loader, and their names are remembered so that UnloadAssets can remove them. Before a
 * game starts, a bundle whose content has gone is reset and requested again.
 */
#include "shared/assets/AtlasBundleHandlerBase.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteAtlas.h"
#include "shared/bundles/SpriteAtlasBundleLoader.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::assets {

using bundles::BundleState;

AtlasBundleHandlerBase::AtlasBundleHandlerBase()
    : m_gameStartSubscription(
          Signals::Connect<contracts::BeforeGameStartEvent>(this, &AtlasBundleHandlerBase::OnBeforeGameStart)) {}

void AtlasBundleHandlerBase::Dispose() {
    m_gameStartSubscription.Dispose();
    UnloadAssets();
}

void AtlasBundleHandlerBase::PrepareBundles(bool forceUpdate) {
    // Sets the flag and reads its old value in one step, so a call during a running load does
    // nothing and its forceUpdate is ignored. The flag must be set before the load, because the
    // callback may run inside it and clear the flag.
    if (std::exchange(m_isPrepareBundlesStarted, true)) return;
    m_forceUpdate = forceUpdate;
    auto bundle = m_assetBundleManager->LoadAssetBundle(
        AssetBundleName(), {this, &AtlasBundleHandlerBase::OnBundleLoadComplete}, forceUpdate);
    // The callback may already have run, and a retry inside it may have found the bundle.
    if (bundle) m_loadedAssetBundle = bundle;
}

void AtlasBundleHandlerBase::OnBundleLoadComplete(BundleState state) {
    // Cleared first, since the retry below would otherwise stop at the guard in PrepareBundles.
    m_isPrepareBundlesStarted = false;
    if (state == BundleState::Ready || state == BundleState::Initialized) {
        m_retryCount = 0;
        // Stored before OnBundleReady runs, so that code called from there can already use the
        // bundle.
        m_loadedAssetBundle = m_assetBundleManager->LoadAssetBundle(AssetBundleName());
        OnBundleReady();
        return;
    }
    if (state == BundleState::Failed && m_retryCount < MAX_RETRY_COUNT) {
        // Counted before the call because the callback may run inside PrepareBundles, and the
        // limit must already include this attempt.
        ++m_retryCount;
        PrepareBundles(m_forceUpdate);
    }
    LogError("[AtlasBundleHandlerBase] Failed to download asset bundle " + AssetBundleName() +
             ". State: " + ToString(state));
}

void AtlasBundleHandlerBase::ResetLoadedBundle() {
    UnloadAssets();
    m_loadedAssetBundle = nullptr;
    m_isPrepareBundlesStarted = false;
    m_retryCount = 0;
}

void AtlasBundleHandlerBase::OnBeforeGameStart() {
    // True only if a bundle was loaded and its content is gone. A handler that never loaded one is
    // left alone.
    bool wasDropped = m_loadedAssetBundle && !m_loadedAssetBundle->AssetBundle();
    if (!wasDropped) return;
    ResetLoadedBundle();
    if (AssetBundleName().empty()) return;
    if (!Guarded("AtlasBundleHandlerBase", [this] { PrepareBundles(/*forceUpdate=*/false); }))
        m_isPrepareBundlesStarted = false;
}

Ref<bundles::LoadedAssetBundle> AtlasBundleHandlerBase::AssetBundle() const {
    if (!m_loadedAssetBundle) LogError("Asset Bundle not loaded! But someone tried to access it.");
    return m_loadedAssetBundle;
}

// Null both when no bundle was loaded and when its content is gone. Unlike AssetBundle, it logs
// nothing.
Ref<bundles::ContentBundle> AtlasBundleHandlerBase::LoadedContent() const {
    return m_loadedAssetBundle ? m_loadedAssetBundle->AssetBundle() : nullptr;
}

Ref<Sprite> AtlasBundleHandlerBase::GetSprite(const std::string& spriteName, const std::string& atlasName) {
    auto bundle = LoadedContent();
    if (!bundle) {
        LogError("Asset Bundle not loaded!");
        return nullptr;
    }
    // An atlas that the shared loader already has is reused. It is not recorded here, so this path
    // does not make UnloadAssets remove it.
    if (auto known = m_spriteAtlasBundleLoader->GetSpriteAtlasContainer(atlasName); known && known->SpriteAtlas)
        return known->SpriteAtlas->GetSprite(spriteName);

    auto atlas = bundle->LoadAsset<SpriteAtlas>(atlasName);
    if (!atlas) {
        LogError("Could not load atlas: " + atlasName + " from asset bundle.");
        return nullptr;
    }
    // Registered and remembered under the atlas's own name, not the requested one, so that the
    // later removal uses the same key.
    m_spriteAtlasBundleLoader->AddSpriteAtlas(atlas->name, atlas);
    m_loadedAtlases.insert(atlas->name);
    return atlas->GetSprite(spriteName);
}

Ref<Sprite> AtlasBundleHandlerBase::GetSprite(const std::string& spriteName) { return GetAsset<Sprite>(spriteName); }

Ref<bundles::ContentBundle> AtlasBundleHandlerBase::BundleToLoadFrom(const std::string& assetName) const {
    // An empty asset name is treated like a missing bundle: it is logged and gives null.
    auto bundle = assetName.empty() ? nullptr : LoadedContent();
    if (!bundle)
        LogError("[AtlasBundleHandlerBase] Asset bundle not loaded when requesting asset '" + assetName + "'.");
    return bundle;
}

void AtlasBundleHandlerBase::ReportMissingAsset(const std::string& assetName) {
    LogError("[AtlasBundleHandlerBase] Asset '" + assetName + "' not found in bundle '" + AssetBundleName() + "'.");
}

void AtlasBundleHandlerBase::FindAllBundleAtlases() {
    auto bundle = LoadedContent();
    if (!bundle) return;
    // These names are only collected. They are not registered with the shared loader, so
    // UnloadAssets just forgets them.
    for (auto& atlas : bundle->LoadAllAssets<SpriteAtlas>()) m_bundleSpriteAtlases.insert(atlas->name);
}

// Hands over atlases registered elsewhere: UnloadAssets will remove these names from the shared
// loader too.
void AtlasBundleHandlerBase::MarkAtlasesLoaded(const std::vector<std::string>& atlasNames) {
    m_loadedAtlases.insert(atlasNames.begin(), atlasNames.end());
}

void AtlasBundleHandlerBase::UnloadAssets() {
    // Both sets are cleared even without a loader, so a second call finds nothing left to remove.
    if (m_spriteAtlasBundleLoader)
        for (auto& tag : m_loadedAtlases) m_spriteAtlasBundleLoader->RemoveSpriteAtlas(tag);
    m_loadedAtlases.clear();
    m_bundleSpriteAtlases.clear();
}

}  // namespace game::assets
