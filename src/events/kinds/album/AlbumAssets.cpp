// The album's templates and pictures. They are in three content bundles: one that all albums share, the album's own,
// and one with its snaps. They are let go while a level is played.
#include "engine/puppet/PuppetData.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "events/hub/EventConfiguration.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "shared/assets/AtlasBundleHandlerBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/NimbraAlbumContent.h"

namespace game::events::album {
namespace {

using records::NimbraAlbumChestTier;
using CommonContent = skins::NimbraAlbumCommonContent;
using skins::NimbraAlbumContent;

// Common base of the three bundle providers below. A subclass names its bundle through
// AssetBundleName, and its getters pass through IsReady, so a lookup also starts the load. Null
// can therefore mean that the bundle is not loaded yet, and a caller has to ask again later.
class AlbumBundle : public assets::AtlasBundleHandlerBase {
public:
    void Initialize() override { Signals::Connect<SceneLoaded>(this, &AlbumBundle::OnSceneLoaded); }

protected:
    // Also begins to load the bundle. Another album may have become the current one, with another bundle.
    bool IsReady() {
        auto name = AssetBundleName();
        // The exchange stores the new name and returns the old one, so the reset happens once per
        // change. Without it, content from the previous album's bundle would still count as loaded
        // and answer requests for the new one.
        if (std::exchange(m_name, name) != name) ResetLoadedBundle();
        // An empty name means that there is nothing to load. Otherwise the load is requested on
        // each call until the content is there, with no forced update.
        if (!name.empty() && !LoadedContent()) PrepareBundles(/*forceUpdate=*/false);
        return bool(LoadedContent());
    }

    // An empty name returns null before IsReady is asked, so it does not start a load either.
    template <class T> Ref<T> Find(const std::string& name) {
        return !name.empty() && IsReady() ? GetAsset<T>(name) : nullptr;
    }

    // Call this only after IsReady has returned true, since the loaded content is used without a
    // check.
    std::vector<std::string> Atlases() const { return LoadedContent()->AssetNames("SpriteAtlas"); }

private:
    // Entering "DezeroRava" starts the load ahead of the first request. The assets are dropped
    // only when "CoreLevel" comes directly after that scene; with another scene in between they
    // stay. The previous name must be taken before m_scene is overwritten.
    void OnSceneLoaded(const SceneLoaded& loaded) {
        auto previous = std::exchange(m_scene, loaded.scene->Name());
        if (m_scene == "DezeroRava") IsReady();
        if (m_scene == "CoreLevel" && previous == "DezeroRava") UnloadAssets();
    }

    // m_name is the bundle name seen by the last IsReady call, empty before the first. m_scene is
    // the scene loaded last.
    std::string m_name, m_scene;
};

class NimbraAlbumCommonAssetProvider : public AlbumBundle, public contracts::INimbraAlbumCommonAssetProvider {
public:
    // This name does not depend on the current album, so a change of album does not reset this
    // bundle.
    std::string AssetBundleName() override { return NimbraAlbumEvent::CommonBundleName; }

    // The item id serves directly as the sprite's name in the envelope atlas.
    Ref<Sprite> GetEnvelopeSprite(const std::string& itemId) override {
        return !itemId.empty() && IsReady() ? GetSprite(itemId, "NimbraAlbumEnvelopeSprites") : nullptr;
    }

    Ref<Entity> GetTemplate(const std::string& name) override { return Find<Entity>(name); }

    Ref<Entity> GetPopup(const std::string& name) override { return Find<Entity>(name); }

    Ref<PuppetData> GetSkeletonData(const std::string& name) override { return Find<PuppetData>(name); }

    // The method has the same name as the type and hides it inside the class, which is why the
    // type is written with skins:: here.
    Ref<skins::NimbraAlbumCommonContent> NimbraAlbumCommonContent() override {
        return Find<skins::NimbraAlbumCommonContent>("NimbraAlbumCommonContent");
    }
};

class NimbraAlbumVariantAssetProvider : public AlbumBundle, public contracts::INimbraAlbumVariantAssetProvider {
public:
    // The name follows the current album, and IsReady notices when it changes. Without a current
    // album it is empty, so no load is requested.
    std::string AssetBundleName() override {
        auto album = m_dataProvider->CurrentEvent();
        return album ? album->assetBundle : "";
    }

    Ref<PuppetData> GetSkeletonData(const std::string& name) override { return Find<PuppetData>(name); }

    // The caller does not say which atlas holds the emblem, so they are tried in turn and the
    // first one that has the sprite wins.
    Ref<Sprite> GetEmblemPreview(const std::string& spriteName) override {
        if (spriteName.empty() || !IsReady()) return nullptr;
        for (auto& atlas : Atlases())
            if (auto sprite = GetSprite(spriteName, atlas)) return sprite;
        return nullptr;
    }

    Ref<Entity> GetTemplate(const std::string& name) override { return Find<Entity>(name); }

    Ref<Entity> GetPopup(const std::string& name) override { return Find<Entity>(name); }

private:
    Inject<NimbraAlbumDataProvider> m_dataProvider;
};

// Snap and cover pictures have a bundle apart from the album's other assets, so its name is asked
// from the event separately.
class NimbraAlbumSnapSpriteMapping : public AlbumBundle, public contracts::INimbraAlbumSnapSpriteMapping {
public:
    std::string AssetBundleName() override {
        auto album = m_dataProvider->CurrentEvent();
        return album ? album->SnapsBundleName() : "";
    }

    Ref<Sprite> GetSnapSprite(const std::string& frontArtName) override { return SpriteOf(frontArtName, "SnapsAtlas"); }

    Ref<Sprite> GetCoverSprite(const std::string& coverArtName) override { return SpriteOf(coverArtName, "SetsAtlas"); }

private:
    // Atlases are matched by the end of their name, so one called "FirstSetsAtlas" would serve
    // covers. Only the first match is searched: if the sprite is not in it, the result is final,
    // unlike in GetEmblemPreview. The lookup without an atlas is used only when no atlas name
    // matches.
    Ref<Sprite> SpriteOf(const std::string& name, std::string_view atlasSuffix) {
        if (name.empty() || !IsReady()) return nullptr;
        for (auto& atlas : Atlases())
            if (atlas.ends_with(atlasSuffix)) return GetSprite(name, atlas);
        return GetSprite(name);
    }

    Inject<NimbraAlbumDataProvider> m_dataProvider;
};

// Decides which bundle a template comes from. The content of the album's skin can override a name,
// and the shared content supplies the names for the rest. It loads nothing itself, but its calls
// to the two providers can start their loads.
class NimbraAlbumContentProvider : public Object, public contracts::INimbraAlbumContentProvider {
public:
    Ref<NimbraAlbumContent> GetContent(const Ref<contracts::IEvent>& evt) override {
        // Each link may be absent: the event, its configuration or its skin. The result is then
        // null, which the getters below accept as an album without overrides.
        auto configuration = evt ? m_configurations->Find(*evt) : nullptr;
        return configuration && configuration->Skin() ? configuration->Skin()->NimbraAlbumContent : nullptr;
    }

    Ref<Entity> GetSnapControlTemplate(Content content) override {
        return Choose(content, &NimbraAlbumContent::SnapControlTemplateNameOverride,
                      &CommonContent::SnapControlTemplateName);
    }

    Ref<Entity> GetNavigationTabMainTemplate(Content content) override {
        return Choose(content, &NimbraAlbumContent::NavigationTabMainTemplateNameOverride,
                      &CommonContent::NavigationTabMainTemplateName);
    }

    Ref<Entity> GetSetPopup(Content content) override {
        return Choose(content, &NimbraAlbumContent::SetPopupNameOverride, &CommonContent::SetPopupName);
    }

    Ref<Entity> GetSetCompletedPopup(Content content) override {
        return Choose(content, &NimbraAlbumContent::SetCompletedPopupNameOverride,
                      &CommonContent::SetCompletedPopupName);
    }

    Ref<Entity> GetAlbumCompletedPopup(Content content) override {
        return Choose(content, &NimbraAlbumContent::AlbumCompletedPopupNameOverride,
                      &CommonContent::AlbumCompletedPopupName);
    }

    Ref<Entity> GetEndPopup(Content content) override {
        return Choose(content, &NimbraAlbumContent::EndPopupNameOverride, &CommonContent::EndPopupName);
    }

    Ref<Entity> GetInfogram(Content content) override {
        return Choose(content, &NimbraAlbumContent::InfogramNameOverride, &CommonContent::InfogramName);
    }

    Ref<Entity> GetEnvelopeRevealPopup() override { return Common(&CommonContent::EnvelopeRevealPopupName); }

    Ref<Entity> GetBigRewardChestPopup() override { return Common(&CommonContent::BigRewardChestPopupName); }

    Ref<Entity> GetEmblemPopup() override { return Common(&CommonContent::EmblemPopupName); }

    Ref<Entity> GetBigRewardChestInfogramPopup() override {
        return Common(&CommonContent::BigRewardChestInfogramPopupName);
    }

    Ref<Entity> GetNavigationTutorial() override { return Common(&CommonContent::NavigationTutorialName); }

    Ref<PuppetData> GetBigRewardChestSkeletonData() override {
        auto common = m_common->NimbraAlbumCommonContent();
        return common ? m_common->GetSkeletonData(common->BigRewardChestSkeletonDataName) : nullptr;
    }

    // There is no shared fallback here. Without content the special chest has no skeleton.
    Ref<PuppetData> GetSpecialChestSkeletonData(Content content) override {
        return content ? m_variant->GetSkeletonData(content->SpecialChestSkeletonDataName) : nullptr;
    }

    // Until the shared content is loaded, the caller gets default visuals. After that, the
    // particles are resolved from a name to a template in the same bundle, and an empty name gives
    // none.
    ChestVisuals GetBigRewardChestVisuals(NimbraAlbumChestTier tier) override {
        auto common = m_common->NimbraAlbumCommonContent();
        if (!common) return {};
        auto visuals = common->GetBigRewardChestVisuals(tier);
        return {visuals.State, m_common->GetTemplate(visuals.Particles)};
    }

private:
    using CommonName = std::string CommonContent::*;
    using OwnName = std::string NimbraAlbumContent::*;

    // The member pointer says which name field to read, so one function serves all the shared
    // popups. The content and the templates it names are in the same bundle, so once the content
    // is found the template can be looked up at once.
    Ref<Entity> Common(CommonName name) {
        auto common = m_common->NimbraAlbumCommonContent();
        return common ? m_common->GetTemplate(common.Ptr()->*name) : nullptr;
    }

    // A non-empty override is looked up only in the album's own bundle. If that bundle is not
    // loaded or lacks the template, the result is null and the shared template does not step in.
    // For example, an empty SetPopupNameOverride leads to the shared SetPopupName.
    Ref<Entity> Choose(Content content, OwnName own, CommonName common) {
        bool hasOwn = content && !(content.Ptr()->*own).empty();
        return hasOwn ? m_variant->GetTemplate(content.Ptr()->*own) : Common(common);
    }

    Inject<contracts::INimbraAlbumCommonAssetProvider> m_common;
    Inject<contracts::INimbraAlbumVariantAssetProvider> m_variant;
    Inject<EventConfigurationProvider> m_configurations;
};

// The three bundle providers connect to SceneLoaded when they are initialized, so they must exist
// before the scenes they react to. The content provider listens to nothing.
void InstallAlbumAssets(Container& c) {
    c.Single<NimbraAlbumCommonAssetProvider, contracts::INimbraAlbumCommonAssetProvider>().AtStart();
    c.Single<NimbraAlbumVariantAssetProvider, contracts::INimbraAlbumVariantAssetProvider>().AtStart();
    c.Single<NimbraAlbumSnapSpriteMapping, contracts::INimbraAlbumSnapSpriteMapping>().AtStart();
    c.Single<NimbraAlbumContentProvider, contracts::INimbraAlbumContentProvider>();
}

INSTALLER("App", InstallAlbumAssets);

}  // namespace
}  // namespace game::events::album
