#include "events/kinds/album/EmblemSprites.h"

#include "engine/render/Sprite.h"
#include "meta/shell/bars/ProfileBar.h"
#include "shared/contracts/IProfileSources.h"

namespace game::events::album {
namespace {

constexpr const char *ATLAS = "EmblemBundleSpriteAtlas", *CATALOGUE = "NimbraAlbumEmblemConfig";

class ProfileEmblem : public Object, public IInitialize, public shell::IProfileEmblem {  // Of the player's own avatar.
public:
    void Initialize() override {
        m_emblems->OnEmblemEquipped().Add([this](const std::string&) { m_onChanged(); });
        m_sprites->OnReady().Add([this] { m_onChanged(); });
    }

    Ref<Sprite> EquippedEmblem() override {
        bool isShown = m_album->IsAlbumEnabled() && m_sprites->IsReady();
        return isShown ? m_sprites->GetEmblemSprite(m_emblems->GetEquippedBadgeId()) : nullptr;
    }

    Actions<>& OnEmblemChanged() override { return m_onChanged; }

private:
    Actions<> m_onChanged;
    Inject<contracts::IAlbumEmblemService> m_emblems;
    Inject<contracts::INimbraAlbumDataProvider> m_album;
    Inject<NimbraAlbumEmblemSpriteMapping> m_sprites;
};

void InstallEmblemSprites(Container& c) {
    c.Single<NimbraAlbumEmblemSpriteMapping, contracts::INimbraAlbumEmblemSpriteMapping>().AtStart();
    c.Single<ProfileEmblem, shell::IProfileEmblem>().AtStart();
}

INSTALLER("App", InstallEmblemSprites);

}  // namespace

void NimbraAlbumEmblemSpriteMapping::Initialize() {
    Signals::Connect<SceneLoaded>(this, &NimbraAlbumEmblemSpriteMapping::OnSceneLoaded);
}

void NimbraAlbumEmblemSpriteMapping::OnSceneLoaded(const SceneLoaded& loaded) {
    if (!m_config && loaded.scene->Name() == "DezeroRava") PrepareBundles(/*forceUpdate=*/true);
}

void NimbraAlbumEmblemSpriteMapping::OnBundleReady() {
    m_config = GetAsset<NimbraAlbumEmblemConfig>(CATALOGUE);
    if (m_config) m_onReady();
}

Ref<Sprite> NimbraAlbumEmblemSpriteMapping::GetEmblemSprite(const std::string& badgeId) {
    for (auto& emblem : GetAllEmblems())
        if (emblem.BadgeId == badgeId) return GetSprite(emblem.SpriteName, ATLAS);
    return nullptr;
}

const std::vector<NimbraAlbumEmblemData>& NimbraAlbumEmblemSpriteMapping::GetAllEmblems() const {
    static const std::vector<NimbraAlbumEmblemData> NONE;
    return m_config ? m_config->Emblems() : NONE;
}

}  // namespace game::events::album
