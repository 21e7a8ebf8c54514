#include "shared/skins/AvatarFrames.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"

namespace game::skins {

using records::BadgeFrame;

Ref<BadgeFrame> DefaultAvatarFramesProvider::GetFrame(const records::IBadgeDataExtra& data) {
    auto badge = data.BadgeData();
    return badge && m_badgeSpriteMapping ? m_badgeSpriteMapping->GetFrame(badge->frame) : nullptr;
}

using FrameProviders = Factory<contracts::IAvatarFrameProvider, records::AvatarFrameType>;

class AvatarFramesProvidersFactory : public Object {
public:
    // A kind of frame that no feature provides, such as one that another player's newer game sends, gets the default
    // one.
    Ref<contracts::IAvatarFrameProvider> Create(records::AvatarFrameType type) {
        if (type == records::AvatarFrameType::Leagues && !m_gameParameters->Data()->leaguesEventForceDisable)
            if (auto frames = GetFrameProvider()) return frames;
        for (auto wanted : {type, records::AvatarFrameType::Default})
            for (auto& provider : m_container->ResolveAll<contracts::IAvatarFrameProvider>())
                if (provider->AvatarFrameType() == wanted) return provider;
        throw ArgumentError("No provider found for " + ToString(type));
    }

private:
    Ref<LeagueAvatarFramesConfig> GetFrameProvider() {
        auto leagues = m_leaguesDataProvider->GetEvent(/*includeInactive=*/false);
        auto configuration = leagues ? m_eventConfigurationProvider->GetConfiguration(leagues) : nullptr;
        auto skin = configuration ? configuration->Skin() : nullptr;
        return skin ? skin->LeagueAvatarFramesConfig : nullptr;
    }

    Inject<Container> m_container;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
    Inject<contracts::ILeaguesDataProvider> m_leaguesDataProvider;
};

static Ref<FrameProviders> MakeFrameProviders(Container& c) {
    return FrameProviders::Make({c.Create<AvatarFramesProvidersFactory>(), &AvatarFramesProvidersFactory::Create});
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
