#include "meta/shell/widgets/FrameBadge.h"

#include "engine/core/Random.h"
#include "engine/ui/Image.h"
#include "foundation/records/Teams.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/ISocial.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::shell {

using records::AvatarFrameType;

namespace {

constexpr float AVATAR_SHARE = 0.825f;  // The avatar's longer side, as a fraction of the widget's width.
constexpr int TEAM_BADGE_COUNT = 24;
constexpr Color PRESSED{0.5f, 0.5f, 0.5f, 1}, UNTINTED{1, 1, 1, 1};

}  // namespace

void FrameBadge::Describe(Fields& f) {
    STORED(m_background, m_avatar, m_frame, m_crown, m_hideCrown);
    STORED(m_lockedBackgroundTint, m_lockedBadgeTint, m_lockedFrameTint);
}

void FrameBadge::UpdateBadge() {
    if (!m_avatar) return;
    auto sprite = m_badge && m_badge->sprite ? m_badge->sprite : m_avatar->GetSprite();
    if (!sprite) return;

    float fit = Owner()->Rect().Size().x * AVATAR_SHARE / std::max(sprite->pixels.x, sprite->pixels.y);
    m_avatar->SetSprite(sprite);
    auto picture = m_avatar->Owner();
    picture->Rect().SetSize(sprite->pixels * fit * (m_badge ? m_badge->scale : 1));
    picture->Rect().SetPivot(m_badge ? m_badge->pivot : Vec2());
    picture->SetLocalPosition(Owner()->Rect().Local().Center());
}

Ref<records::BadgeFrame> FrameBadge::FindFrame() const {
    if (m_badge->badgeType != 0) return m_badgeSpriteMapping->GetTeamBadgeFrame(m_badge->frame);
    auto type = static_cast<AvatarFrameType>(m_badgeExtra->AvatarFrameType());
    return m_avatarFramesFactory->Create(type)->GetFrame(*m_badgeExtra);
}

void FrameBadge::UpdateFrame() {
    if (!m_badge) return;
    auto frame = FindFrame();
    m_background->Owner()->SetActive(static_cast<bool>(frame));
    m_frame->SetSprite(frame ? frame->sprite : m_badge->sprite);
    if (!frame) return;
    m_background->SetSprite(frame->backgroundSprite);
    m_background->SetTint(m_badgeSpriteMapping->GetBackgroundColor(m_badge->backgroundColor));
}

AvatarFrameType FrameBadge::GetCurrentAvatarFrameType() const {
    return m_badge && m_badge->badgeType != 0 ? AvatarFrameType::Leagues : AvatarFrameType::Default;
}

void FrameBadge::LockBadge() {
    m_background->SetTint(m_lockedBackgroundTint);
    m_avatar->SetTint(m_lockedBadgeTint);
    m_frame->SetTint(m_background->Owner()->IsActiveSelf() ? m_lockedFrameTint : m_lockedBadgeTint);
}

void FrameBadge::SetNimbraPeakCrown(const records::NimbraPeakPlayerData& player) {
    SetNimbraPeakCrown(!m_hideCrown && player.HasActiveCrown(m_timeProvider->GetTimeMs()), /*ignoreEventFlag=*/false);
}

void FrameBadge::SetNimbraPeakCrown(bool showCrown, bool ignoreEventFlag) {
    if (m_crown) m_crown->SetActive(showCrown && (ignoreEventFlag || m_gameParameters->Data()->nimbraPeakCrownEnabled));
}

int FrameBadge::RandomTeamBadgeNumber() { return Random::Shared().Range(1, TEAM_BADGE_COUNT + 1); }

Ref<records::BadgeData> FrameBadge::GetRandomTeamBadge() const {
    return m_badgeSpriteMapping->GetTeamBadge(RandomTeamBadgeNumber());
}

void FrameBadge::SetTeamBadge(int badgeNumber) {
    if (auto badge = m_badgeSpriteMapping->GetTeamBadge(badgeNumber)) {
        Ref<records::BadgeDataExtra> extra;
        if (m_member) extra = New<records::BadgeDataExtra>(m_member->avatarFrameType, m_member->rankId, badge);
        SetBadge(badge, extra);
    }
    if (m_crown) m_crown->SetActive(false);
}

void FrameBadge::SetPlayerSafetyProfileEnabled(bool enabled) {
    if (!m_gameParameters->Data()->PlayerSafetyEnabled) return;
    m_frame->SetTouchable(enabled);
    m_onClick = enabled ? Action<>(this, &FrameBadge::ShowPlayerSafetyProfilePopup) : Action<>();
}

void FrameBadge::SetPlayerSafetyMemberInfo(const std::string& tag, const std::string& name) {
    auto team = m_teamManager->MyTeam();
    m_member = team ? team->FindMember(tag) : nullptr;
    m_name = name;
    m_tag = tag;
}

void FrameBadge::ShowPlayerSafetyProfilePopup() {
    if (!m_gameParameters->Data()->PlayerSafetyEnabled) return;
    if (auto popup = ui::PopupHost::Show<contracts::IPlayerProfilePopup>())
        popup->Setup(
            {.name = m_name, .avatar = m_badge ? m_badge->id : 0, .tag = m_tag, .ownTeam = true, .member = m_member});
}

void FrameBadge::OnPointerClick(Pointer&) {
    if (m_onClick) m_onClick();
}

void FrameBadge::OnPointerDown(Pointer&) {
    if (m_onClick) m_frame->SetTint(PRESSED);
}

void FrameBadge::OnPointerExit(Pointer&) {
    if (m_onClick) m_frame->SetTint(UNTINTED);
}

COMPONENT(FrameBadge);

// Shows any badge on the FrameBadge beside it, for designers who check the catalogue.
class FrameBadgeTester : public Component {
public:
    void Describe(Fields& f) override {
        f("BadgeNumber", m_badgeNumber);
        f.Operation("SetPlayerBadge", this, &FrameBadgeTester::SetPlayerBadge);
        f.Operation("SetTeamBadge", this, &FrameBadgeTester::SetTeamBadge);
    }

private:
    void SetPlayerBadge() { Find<FrameBadge>()->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(m_badgeNumber)); }

    void SetTeamBadge() { Find<FrameBadge>()->SetTeamBadge(m_badgeNumber); }

    int m_badgeNumber = 0;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
};

COMPONENT(FrameBadgeTester);

}  // namespace game::shell
