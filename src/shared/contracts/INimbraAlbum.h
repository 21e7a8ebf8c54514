// The pictures, templates and popups of the sticker album, wherever its bundles keep them. What is missing reads null.
#pragma once
#include <string>

#include "engine/core/Delegate.h"
#include "foundation/records/enums/AlbumEnums.h"
#include "shared/Forward.h"

namespace game::records {
// The fixed underlying type lets this header pass the enum by value without its enumerators. It
// must stay the same as in the full definition, or the two declarations conflict.
enum class EventStatus : int;
}

namespace game::skins {
class NimbraAlbumCommonContent;
}  // namespace game::skins

namespace game::contracts {

class INimbraAlbumDataProvider {  // Tells other features about the state of the album.
public:
    virtual ~INimbraAlbumDataProvider() = default;
    virtual bool CanRevealEnvelopeIntoAlbum() = 0;
    virtual bool IsAlbumEnabled() = 0;
    // The answer comes in two parts: the bool says whether there is a current event, and the event
    // itself is written through the reference. Use it only after true.
    virtual bool TryGetCurrentEvent(Ref<events::Event>& event) = 0;
    virtual int GetAlbumTierIndex(const Ref<events::Event>& event) = 0;
    virtual int GetStartPopupShownTierIndex(const Ref<events::Event>& event) = 0;
};

class INimbraAlbumEventManager {
public:
    virtual ~INimbraAlbumEventManager() = default;
    // It tests one status and does not return the actual one, so a caller that accepts either of
    // two statuses has to ask twice.
    virtual bool StatusMatches(const std::string& eventId, records::EventStatus status) = 0;
};

class INimbraAlbumEmblemSpriteMapping {
public:
    virtual ~INimbraAlbumEmblemSpriteMapping() = default;
    // Ask this before waiting on OnReady, because nothing here promises a call to a handler that
    // is added after the pictures have loaded.
    virtual bool IsReady() = 0;
    virtual Actions<>& OnReady() = 0;  // Fires once the pictures have been loaded.
    virtual Ref<Sprite> GetEmblemSprite(const std::string& badgeId) = 0;
};

class INimbraAlbumCommonAssetProvider {  // Provides what all albums share.
public:
    virtual ~INimbraAlbumCommonAssetProvider() = default;
    virtual Ref<Sprite> GetEnvelopeSprite(const std::string& tierId) = 0;
    virtual Ref<Entity> GetTemplate(const std::string& name) = 0;
    virtual Ref<Entity> GetPopup(const std::string& name) = 0;
    virtual Ref<PuppetData> GetSkeletonData(const std::string& name) = 0;
    virtual Ref<skins::NimbraAlbumCommonContent> NimbraAlbumCommonContent() = 0;
};

// GetSkeletonData, GetTemplate and GetPopup have the same signatures as in the common provider. A
// class that inherited both interfaces would answer both with a single override, so shared and
// album-specific assets need separate implementing classes.
class INimbraAlbumVariantAssetProvider {  // Provides the assets of the current album.
public:
    virtual ~INimbraAlbumVariantAssetProvider() = default;
    virtual Ref<PuppetData> GetSkeletonData(const std::string& name) = 0;
    virtual Ref<Sprite> GetEmblemPreview(const std::string& spriteName) = 0;
    virtual Ref<Entity> GetTemplate(const std::string& name) = 0;
    virtual Ref<Entity> GetPopup(const std::string& name) = 0;
};

class INimbraAlbumSnapSpriteMapping {
public:
    virtual ~INimbraAlbumSnapSpriteMapping() = default;
    virtual Ref<Sprite> GetSnapSprite(const std::string& frontArtName) = 0;
    virtual Ref<Sprite> GetCoverSprite(const std::string& coverArtName) = 0;
};

class INimbraAlbumContentProvider {  // Provides an album's own asset if it has one, or else the common one.
public:
    using Content = const Ref<skins::NimbraAlbumContent>&;

    // The state name and the particles are returned together, so one lookup by tier gives a
    // matching pair.
    struct ChestVisuals {
        std::string State;
        Ref<Entity> Particles;
    };

    virtual ~INimbraAlbumContentProvider() = default;
    // Call this first and hand its result to the methods that take a Content. That argument tells
    // them which album's own asset to look for before they turn to the common one.
    virtual Ref<skins::NimbraAlbumContent> GetContent(const Ref<IEvent>& evt) = 0;
    virtual Ref<Entity> GetSnapControlTemplate(Content content) = 0;
    virtual Ref<Entity> GetNavigationTabMainTemplate(Content content) = 0;
    virtual Ref<Entity> GetSetPopup(Content content) = 0;
    virtual Ref<Entity> GetSetCompletedPopup(Content content) = 0;
    virtual Ref<Entity> GetAlbumCompletedPopup(Content content) = 0;
    virtual Ref<Entity> GetEndPopup(Content content) = 0;
    virtual Ref<Entity> GetInfogram(Content content) = 0;
    // From here on, a method without a Content argument gives its caller no way to name an album.
    virtual Ref<Entity> GetEnvelopeRevealPopup() = 0;
    virtual Ref<Entity> GetBigRewardChestPopup() = 0;
    virtual Ref<Entity> GetEmblemPopup() = 0;
    virtual Ref<Entity> GetBigRewardChestInfogramPopup() = 0;
    virtual Ref<Entity> GetNavigationTutorial() = 0;
    virtual Ref<PuppetData> GetBigRewardChestSkeletonData() = 0;
    // This chest depends on the album's content, whereas the big reward chest's skeleton is
    // fetched without any.
    virtual Ref<PuppetData> GetSpecialChestSkeletonData(Content content) = 0;
    virtual ChestVisuals GetBigRewardChestVisuals(records::NimbraAlbumChestTier tier) = 0;
};

}  // namespace game::contracts
