#include "events/kinds/kite/KiteBars.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"

namespace game::events::kite {

records::ChestType ChestTypeOf(int visual) {
    using enum records::ChestType;
    return visual == 1 ? MediumChest : visual == 2 ? BigChest : SmallChest;
}

// --- the way to the next chest

namespace {

class KiteMilestoneBarModel : public MilestoneProgressionBarModel {
public:
    KiteMilestoneBarModel(const KiteScoreBarModel& bar, const KiteFestivalUtils::Prices& prices, RewardOfTier chests)
        : MilestoneProgressionBarModel(DataOf(bar, prices), /*previousReward=*/{}, bar.Animated, std::move(chests),
                                       /*preAnimationDelaySec=*/0),
          m_bar(bar),
          m_length(KiteFestivalUtils::GetRewardCumulativeCurrentPrice(bar.LastTier, prices)) {}

    int GetFinalTierToShow() override { return m_bar.LastTier; }

    int GetInitialTierToShow() override { return m_bar.FirstTier; }

    int GetTierMaxProgress() override { return m_length; }

    void OnAnimationFinished() override {
        if (m_bar.OnAnimationComplete) m_bar.OnAnimationComplete();
    }

    std::string GetCompletedText() override { return ""; }

    std::string GetText(int current, int total) override {
        if (m_bar.UnsubmittedScore) return "";
        return ui::Localizer::Localize("EVENTS/KITE_FESTIVAL/Score") + ": " + std::to_string(std::min(current, total)) +
               "/" + std::to_string(total);
    }

private:
    static events::ProgressionBarAnimatorData DataOf(const KiteScoreBarModel& bar,
                                                     const KiteFestivalUtils::Prices& prices) {
        auto lengths = KiteFestivalUtils::GetEarnedPricesForTier(bar.LastTier, bar.FirstTier, prices);
        return {.TierPricesToAnimate = lengths,
                .InitialProgress = static_cast<float>(bar.InitialScore),
                .StartTier = bar.FirstTier,
                .TiersCap = static_cast<float>(lengths.size()) - 1,
                .ProgressTo = static_cast<float>(bar.CurrentScore)};
    }

    KiteScoreBarModel m_bar;
    int m_length;
};

}  // namespace

void KiteScoreBarControl::Describe(Fields& f) { STORED(ChestTooltipButton, m_chestImage, BarControl); }

Ref<Entity> KiteScoreBarControl::ChestSource() const {
    return ChestTooltipButton ? ChestTooltipButton->Owner() : Owner();
}

void KiteScoreBarControl::OnModelUpdate(const Ref<KiteScoreBarModel>& model) {
    auto evt = m_eventManager->GetCurrentEvent<KiteFestivalEvent>();
    if (!evt) return;
    MilestoneProgressionBarModel::RewardOfTier chests(this, &KiteScoreBarControl::ShowNextChest);
    if (model->UnsubmittedScore) chests = {};
    BarControl->SetModel(New<KiteMilestoneBarModel>(*model, evt->Prices(), chests));
}

// The bar only needs to know whether there is another chest. Its picture and its tooltip are set here.
MilestoneProgressionBarModel::Reward KiteScoreBarControl::ShowNextChest(int tier) {
    auto evt = m_eventManager->GetCurrentEvent<KiteFestivalEvent>();
    bool isThere = evt && tier < std::ssize(evt->milestoneRewards);
    if (ChestTooltipButton) ChestTooltipButton->Owner()->SetActive(isThere);
    if (!isThere) return {};
    auto& reward = evt->milestoneRewards[std::max(tier, 0)];
    m_shownReward = reward.items;
    auto chest = ChestTypeOf(reward.visual);
    if (m_chestImage) m_chestImage->SetSprite(m_shopSpriteMapping->GetChestSprite(chest));
    if (ChestTooltipButton) {
        ChestTooltipButton->OnClick().Clear();
        ChestTooltipButton->OnClick().Add(this, &KiteScoreBarControl::ShowRewardToolTip);
    }
    return records::InventoryItemStacked("Chest", ToString(chest));
}

void KiteScoreBarControl::ShowRewardToolTip() {
    auto toolTip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(Owner()->Name());
    if (!toolTip) return;
    toolTip->Setup(m_shownReward);
    toolTip->Owner()->SetPosition(ChestTooltipButton->Owner()->ToWorld({0, 60}));
    audio::Core::PostEvent("ui/popup/event/pimsy/badge_popup");
}

COMPONENT(KiteScoreBarControl);

// --- the wins in a row

void KiteWinsBarLevelGroup::Describe(Fields& f) { STORED(m_milestoneScoreText, m_tierNumberText, m_stateSwitcher); }

void KiteWinsBarLevelGroup::Init(const std::string& milestoneText, const std::string& tierNumberText, bool isSelected) {
    m_milestoneScoreText->SetText(milestoneText);
    m_tierNumberText->SetText(tierNumberText);
    m_stateSwitcher->ChangeState(isSelected ? "selected" : "notSelected");
}

COMPONENT(KiteWinsBarLevelGroup);

int KiteConsecutiveWinsBarModel::SelectedIndex() const {
    auto step = std::ranges::find(Milestones, CurrentTier - 1, &WinsMilestone::MilestoneIndex);
    return step == Milestones.end() ? 0 : static_cast<int>(step - Milestones.begin());
}

int KiteConsecutiveWinsBarModel::GetScrollPosition(int stepsBeforeIt) const {
    return std::max(SelectedIndex() - stepsBeforeIt, 0);
}

void KiteConsecutiveWinsBarControl::Describe(Fields& f) {
    ScrollableBarControl::Describe(f);
    STORED(m_kiteWinsBarLevelGroup, m_levelGroupsHolder, MaxIndexesToScroll);
}

void KiteConsecutiveWinsBarControl::OnModelUpdate(const Ref<KiteConsecutiveWinsBarModel>& model) {
    for (auto& cell : std::exchange(LevelGroups, {})) Destroy(cell);
    int index = 0, selected = model->SelectedIndex();
    for (auto& step : model->Milestones) {
        auto cell = Instantiate(m_kiteWinsBarLevelGroup, m_levelGroupsHolder, m_diContainer);
        cell->SetActive(true);
        cell->Find<KiteWinsBarLevelGroup>()->Init(std::to_string(step.MilestoneScore),
                                                  std::to_string(step.MilestoneIndex + 1), index++ == selected);
        LevelGroups.push_back(cell);
    }
    ScrollAsync(model->GetScrollPosition(MaxIndexesToScroll), OnModelTokenSource.Token()).Forget();
}

Task<> KiteConsecutiveWinsBarControl::ScrollAsync(int index, CancelToken ct) {
    for (int i = 0; i < 4; ++i) co_await NextFrame(ct);  // Until the layout has settled.
    ScrollToLevelGroup(index);
}

COMPONENT(KiteConsecutiveWinsBarControl);

}  // namespace game::events::kite
