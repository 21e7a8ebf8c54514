// FrameBadge: a player's avatar or a team's badge in its frame. Its template is ui/kit/FrameBadge.
//   m_badge->SetBadge(m_badges->GetPlayerBadge(avatar));      m_badge->SetTeamBadge(team->emblem);
#pragma once
#include "engine/ui/Pointer.h"
#include "foundation/records/enums/SocialEnums.h"
#include "shared/Forward.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::contracts {
class IAvatarFrameProvider;
}  // namespace game::contracts

namespace game::records {
struct Member;
}

namespace game::shell {

class FrameBadge : public ui::FrameBadgeBase, public IPointerClick, public IPointerDown, public IPointerExit {
public:
    void Describe(Fields& f) override;

    void UpdateBadge() override;
    void UpdateFrame() override;
    void SetNimbraPeakCrown(const records::NimbraPeakPlayerData& player) override;
    void SetNimbraPeakCrown(bool showCrown, bool ignoreEventFlag) override;
    records::AvatarFrameType GetCurrentAvatarFrameType() const;
    void LockBadge();

    void SetTeamBadge(int badgeNumber);

    void SetRandomTeamBadge() { SetTeamBadge(RandomTeamBadgeNumber()); }

    Ref<records::BadgeData> GetRandomTeamBadge() const;

    // --- A tap can open the profile of the player who is shown.
    void SetPlayerSafetyProfileEnabled(bool enabled);
    void SetPlayerSafetyMemberInfo(const std::string& tag, const std::string& name);
    void ShowPlayerSafetyProfilePopup();
    void OnPointerClick(Pointer& pointer) override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPointerExit(Pointer& pointer) override;

protected:
    Ref<Image> m_background, m_avatar, m_frame;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;

private:
    static int RandomTeamBadgeNumber();
    Ref<records::BadgeFrame> FindFrame() const;

    Color m_lockedBackgroundTint{0.5f, 0.5f, 0.5f, 1}, m_lockedBadgeTint{0, 0, 0, 1};
    Color m_lockedFrameTint{0.5f, 0.5f, 0.5f, 1};
    bool m_hideCrown = false;
    Ref<Entity> m_crown;

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ITeamManager> m_teamManager;
    Inject<contracts::ITrustedTimeProvider> m_timeProvider;
    Inject<Factory<contracts::IAvatarFrameProvider, records::AvatarFrameType>> m_avatarFramesFactory;

    Ref<records::Member> m_member;
    std::string m_name, m_tag;
    Action<> m_onClick;
};

}  // namespace game::shell
