#include "shared/skins/AvatarFrames.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "shared/parameters/StoredFields.h"

namespace game::skins {

using records::BadgeFrame;

Ref<BadgeFrame> DefaultAvatarFramesProvider::GetFrame(const records::IBadgeDataExtra& data) {
    auto badge = data.BadgeData();
    return badge && m_badgeSpriteMapping ? m_badgeSpriteMapping->GetFrame(badge->frame) : nullptr;
}

using FrameProviders = Factory<contracts::IAvatarFrameProvider, records::AvatarFrameType>;

// A kind of frame that no feature provides, such as one that another player's newer game sends, gets the default one.
static Ref<FrameProviders> MakeFrameProviders(Container& c) {
    return FrameProviders::Make([&c](records::AvatarFrameType type) -> Ref<contracts::IAvatarFrameProvider> {
        for (auto& provider : c.ResolveAll<contracts::IAvatarFrameProvider>())
            if (provider->AvatarFrameType() == type) return provider;
        return c.Resolve<DefaultAvatarFramesProvider>();
    });
}

static void InstallAvatarFrames(Container& c) {
    c.SingleFrom<FrameProviders>(&MakeFrameProviders);
    c.Single<DefaultAvatarFramesProvider, contracts::IAvatarFrameProvider>();
}

INSTALLER("App", InstallAvatarFrames);

void LeagueAvatarFrameData::Describe(Fields& f) { STORED(FrameSprite, RankID); }

void LeagueAvatarFramesConfig::Describe(Fields& f) { STORED(m_frames); }

Ref<BadgeFrame> LeagueAvatarFramesConfig::GetFrame(const records::IBadgeDataExtra& badgeData) {
    if (!dynamic_cast<const records::BadgeDataExtra*>(&badgeData)) throw ArgumentError("Invalid badge data type");
    for (auto& frame : m_frames)
        if (frame.RankID == badgeData.Id()) return New<BadgeFrame>(frame.FrameSprite);
    auto badge = badgeData.BadgeData();
    auto mapping = Scenes::Services()->TryResolve<records::IBadgeSpriteMapping>();
    Ref<BadgeFrame> found;
    if (mapping && badge && badge->frame != -1)
        Guarded("the frame of a badge", [&] { found = mapping->GetFrame(badge->frame); });
    return found;
}

CONFIG_ASSET(LeagueAvatarFramesConfig);

}  // namespace game::skins
