// Small screens of the season pass: how it works, and the cheer for a bought one.
#include "engine/puppet/Puppet.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"
#include "events/ui/EventInfoPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/assets/EventExtensions.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events::seasonpass {
namespace {

class SeasonPassInfoPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override {
        EventInfoPopup::Describe(f);
        STORED(m_frontBadge, m_backBadge);
    }

    void OnStart() override {
        auto pass = m_dataProvider->CurrentEvent();
        if (!pass) return;
        Setup(pass);
        auto& isAvatar = assets::EventFrameworkExtensions::IsAvatar;
        auto golden = pass->GetPremiumAvatarRewards(&isAvatar);
        ShowAvatar(m_frontBadge, golden.empty() ? std::nullopt : std::optional(golden.front()));
        ShowAvatar(m_backBadge, pass->SinglePlayerEvent::GetAvatarReward(&isAvatar));
    }

private:
    void ShowAvatar(const Ref<ui::FrameBadgeBase>& view, const std::optional<records::InventoryItemStacked>& avatar) {
        auto badge = avatar ? m_badgeSpriteMapping->GetPlayerBadge(avatar->itemID) : nullptr;
        runtime::Show(view, static_cast<bool>(badge));
        if (view && badge) view->SetBadge(badge);
    }

    Ref<ui::FrameBadgeBase> m_frontBadge, m_backBadge;  // The golden avatar, and the free one.
    Inject<SeasonPassDataProvider> m_dataProvider;
};

class SeasonPassPurchaseCelebrationPopup : public ui::Popup {  // It closes by itself.
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_celebrationAnimation);
    }

    void OnStart() override { StartRoutine(CloseAfterAnimation()); }

    void BackButtonPress() override {}

private:
    Routine CloseAfterAnimation() {
        auto animation = m_celebrationAnimation->Current();
        while (animation && !animation->IsComplete() && animation->IsPlaying()) co_await Frames(1);
        CloseImmediate();
    }

    Ref<Puppet> m_celebrationAnimation;
};

COMPONENT(SeasonPassInfoPopup);
COMPONENT(SeasonPassPurchaseCelebrationPopup);

}  // namespace
}  // namespace game::events::seasonpass
