// How an album looks: the names and colours of its sets, the pictures of its screens, and the emblems of all albums.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/scene/Assets.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::events::album {

struct ChapterVisualDefinition {
    std::string ChapterId, CoverArtName;  // The second names the sprite of the set's cover.
    ui::LocalizationKey DisplayNameKey;
    Color SetColor{1, 1, 1, 1};  // White leaves the pictures as they are drawn.

    void Describe(Fields& f);
};

class NimbraAlbumChaptersConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    const std::vector<ChapterVisualDefinition>& Chapters() const { return m_chapters; }

    const ChapterVisualDefinition* Find(int index) const;  // Null if there is no such set.

private:
    std::vector<ChapterVisualDefinition> m_chapters;
};

class NimbraAlbumAlbumViewConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    const Ref<Sprite>& HeroArt() const { return m_heroArt; }

    const Ref<Sprite>& JoinPopupHeroArt() const { return m_joinPopupHeroArt ? m_joinPopupHeroArt : m_heroArt; }

    const Ref<Sprite>& EndPopupHeroArt() const { return m_endPopupHeroArt ? m_endPopupHeroArt : m_heroArt; }

    const Ref<Sprite>& SpecialChestSprite() const { return m_specialChestSprite; }

    const Ref<Sprite>& TabBackgroundSprite() const { return m_tabBackgroundSprite; }  // It may be null.

    const ui::LocalizationKey& AlbumTitleKey() const { return m_albumTitleKey; }

private:
    Ref<Sprite> m_heroArt, m_joinPopupHeroArt, m_endPopupHeroArt, m_specialChestSprite, m_tabBackgroundSprite;
    ui::LocalizationKey m_albumTitleKey;
};

struct NimbraAlbumEmblemData {
    std::string BadgeId, SpriteName;

    void Describe(Fields& f) { f("m_badgeId", BadgeId)("m_spriteName", SpriteName); }
};

class NimbraAlbumEmblemConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("m_emblems", m_emblems); }

    const std::vector<NimbraAlbumEmblemData>& Emblems() const { return m_emblems; }

private:
    std::vector<NimbraAlbumEmblemData> m_emblems;
};

}  // namespace game::events::album
