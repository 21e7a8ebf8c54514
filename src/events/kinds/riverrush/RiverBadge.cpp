#include "events/kinds/riverrush/RiverBadge.h"

#include "engine/core/Game.h"
#include "engine/puppet/BoneFollower.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Entity.h"
#include "engine/tween/ClipPlayer.h"
#include "foundation/records/Players.h"
#include "framework/data/StoredFields.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events::riverrush {

void RiverBadge::Describe(Fields& f) { STORED(m_badge, m_holder, m_hop, m_carriers); }

void RiverBadge::OnAwake() { PutBack(); }

void RiverBadge::ShowPlayer(const records::Player& player) {
    auto badge = m_badges->GetPlayerBadge(player.avatar);
    m_badge->SetBadge(badge, New<records::BadgeDataExtra>(player.avatarFrameType, player.rankId, badge));
}

void RiverBadge::ShowAvatar(int avatar) { m_badge->SetBadge(m_badges->GetPlayerBadge(avatar)); }

void RiverBadge::StandAside(int steps) {
    constexpr float STEP = 30;
    auto& rect = m_badge->Owner()->Rect();
    rect.SetAnchoredPosition({-STEP * static_cast<float>(steps), rect.AnchoredPosition().y});
}

void RiverBadge::Hop(float seconds) {
    if (m_hop) m_hop->Play("Jump", m_hop->Length("Jump") / std::max(seconds, 0.1f));
}

void RiverBadge::PutBack() {
    for (auto& carrier : m_carriers) {
        m_holder->StopFollowing(carrier);
        carrier->Owner()->SetActive(false);
    }
    auto& holder = *m_holder->Owner();
    holder.SetLocalPosition({});
    holder.SetLocalAngle(0);
    holder.SetLocalScale(1);
}

void RiverBadge::SetVisible(bool isVisible) {
    PutBack();
    m_badge->Owner()->SetActive(isVisible);
}

Routine RiverBadge::Carry(Carrier carrier, std::string animation) {
    SetVisible(true);
    auto puppet = m_carriers.at(static_cast<std::size_t>(carrier));
    puppet->Owner()->SetActive(true);
    auto playing = puppet->Set(animation);
    puppet->Step(0);
    m_holder->Follow(puppet, "Avatar");
    co_await Until([playing] { return !playing->IsPlaying(); });
    PutBack();
}

COMPONENT(RiverBadge);

}  // namespace game::events::riverrush
