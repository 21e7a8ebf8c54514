// Where the frames around avatars come from: one provider for each kind.
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Assets.h"
#include "foundation/records/Display.h"
#include "shared/contracts/IPlayerProfile.h"

namespace game::skins {

class DefaultAvatarFramesProvider : public Object, public contracts::IAvatarFrameProvider {
public:
    records::AvatarFrameType AvatarFrameType() const override { return records::AvatarFrameType::Default; }

    Ref<records::BadgeFrame> GetFrame(const records::IBadgeDataExtra& data) override;

private:
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
};

struct LeagueAvatarFrameData {
    records::BadgeFrame FrameSprite;
    int RankID = 0;
    void Describe(Fields& f);
};

// League ranks earn the frames.
class LeagueAvatarFramesConfig : public ConfigAsset, public contracts::IAvatarFrameProvider {
public:
    void Describe(Fields& f) override;

    records::AvatarFrameType AvatarFrameType() const override { return records::AvatarFrameType::Leagues; }

    // That of the rank, else the one that the badge itself has. Throws for data that are no BadgeDataExtra.
    Ref<records::BadgeFrame> GetFrame(const records::IBadgeDataExtra& badgeData) override;

private:
    std::vector<LeagueAvatarFrameData> m_frames;
};

}  // namespace game::skins
