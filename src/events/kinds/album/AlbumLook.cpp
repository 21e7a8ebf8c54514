#include "events/kinds/album/AlbumLook.h"

#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"

namespace game::events::album {

void ChapterVisualDefinition::Describe(Fields& f) { STORED(ChapterId, CoverArtName, DisplayNameKey, SetColor); }

void NimbraAlbumChaptersConfig::Describe(Fields& f) { STORED(m_chapters); }

const ChapterVisualDefinition* NimbraAlbumChaptersConfig::Find(int index) const {
    return index >= 0 && index < std::ssize(m_chapters) ? &m_chapters[static_cast<std::size_t>(index)] : nullptr;
}

void NimbraAlbumAlbumViewConfig::Describe(Fields& f) {
    STORED(m_heroArt, m_joinPopupHeroArt, m_endPopupHeroArt, m_albumTitleKey, m_specialChestSprite,
           m_tabBackgroundSprite);
}

CONFIG_ASSET(NimbraAlbumChaptersConfig);
CONFIG_ASSET(NimbraAlbumAlbumViewConfig);
CONFIG_ASSET(NimbraAlbumEmblemConfig);

}  // namespace game::events::album
