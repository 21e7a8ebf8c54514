#include "events/kinds/nimbrapass/NimbraPassEndPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/ui/RewardLayout.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/DirectRewardsPopup.h"
#include "meta/rewards/RewardManager.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/NimbraPassContent.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::nimbrapass {

void NimbraPassEndPopup::BackgroundGroup::Describe(Fields& f) { STORED(Root, ContinueButton, CloseButton, Timer); }

void NimbraPassEndPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_background, m_backgroundVip, m_rewardsTitleKey, m_rewardsDescriptionKey);
}

void NimbraPassEndPopup::Setup(const Ref<Event>& ev, Action<> onPaid) {
    m_onPaid = std::move(onPaid);
    auto pass = ev.As<NimbraPassEvent>();
    if (!pass) return Finish();
    ShowLook(m_nimbraPassEventManager->IsVipOwned(*pass));
    EventPopup::Setup(ev, {});
    UpdateTimer(/*animateClock=*/false);
    m_bundles = m_eventRewardService->GetAllRewardsForEvent(ev, /*includeEmpty=*/true);
    m_shownRewards = DisplayableRewards(m_bundles);
    if (m_shownRewards.empty()) return OnContinueClicked();  // There may still be an orb.
    if (auto content = m_dataProvider->Content()) content->Apply(this, m_gameParameters);
}

void NimbraPassEndPopup::ShowLook(bool isVip) {
    for (auto* group : {&m_background, &m_backgroundVip}) {
        group->Root->SetActive(isVip == (group == &m_backgroundVip));
        if (!group->Root->IsActiveSelf()) continue;
        m_timerAsync = group->Timer;
        for (auto& button : {group->ContinueButton, group->CloseButton}) {
            button->OnClick().Clear();
            button->OnClick().Add(this, &NimbraPassEndPopup::OnContinueClicked);
        }
    }
}

NimbraPassEndPopup::Items NimbraPassEndPopup::DisplayableRewards(const Bundles& bundles) {
    Items items;
    for (auto& bundle : bundles) items.insert(items.end(), bundle->Items.begin(), bundle->Items.end());
    items = SeasonPassRewardLayout::GetRewardsCombinedByItemID(m_rewardManager->GetConvertedItems(items));
    std::erase_if(items, &SeasonPassRewardLayout::IsLeftOut);
    return items;
}

void NimbraPassEndPopup::BackButtonPress() { OnContinueClicked(); }

void NimbraPassEndPopup::OnContinueClicked() {
    if (!std::exchange(m_isClaiming, true)) ClaimAsync().Forget();
}

// The popup hides meanwhile, so that the orb and the gifts have the screen for themselves.
Task<> NimbraPassEndPopup::ClaimAsync() {
    Ref self(this);
    auto ct = DestroyToken();
    Owner()->SetActive(false);
    co_await Logged(ShowRewardsAsync());
    ct.ThrowIfCancelled();  // After a new login, nothing may be claimed for the other player.
    auto claiming = m_claimFlow->RunAsync(m_eventReference.As<NimbraPassEvent>(), std::exchange(m_bundles, {}), ct);
    co_await Settled(claiming);
    if (!self) co_return;
    Finish();
    claiming.Result();  // Throws its failure, which is then logged. The end of the event claims what is left.
}

Task<> NimbraPassEndPopup::ShowRewardsAsync() {
    if (m_shownRewards.empty()) co_return;
    auto reward = New<records::Reward>(m_rewards->CreateRewardItemList(m_shownRewards), /*bundleId=*/"");
    popups::DirectRewardsPopupModelBase model = popups::DefaultDirectRewardsPopupModel(reward);
    data::Values title{{"NimbraPassTitle", PassTitle()}};
    if (!m_rewardsTitleKey.Empty()) {
        model.titleKey = {};
        model.titleText = ui::Localizer::Localize(m_rewardsTitleKey.Value, title);
    }
    if (!m_rewardsDescriptionKey.Empty())
        model.descriptionText = ui::Localizer::Localize(m_rewardsDescriptionKey.Value, title);
    auto popup = ui::PopupHost::Show<popups::DirectRewardsGridPopup>();
    popup->SetScaleSmallRewardCounts(false);
    popup->Setup(model);
    co_await WaitUntil([popup] { return !popup || popup->IsClosed(); }, DestroyToken());
}

std::string NimbraPassEndPopup::PassTitle() {
    auto content = m_dataProvider->Content();
    if (!content) return "";
    bool namesPartner = m_gameParameters->Data()->NimbraPassPopupUsePartnershipTitle;
    auto& key = namesPartner ? content->TitlePartnership : content->Title;
    return key.Empty() ? "" : ui::Localizer::Localize(key.Value);
}

void NimbraPassEndPopup::Finish() {
    if (auto onPaid = std::exchange(m_onPaid, {})) onPaid();
    CloseImmediate();
}

COMPONENT(NimbraPassEndPopup);

}  // namespace game::events::nimbrapass
