// The milestone event's popup: the final reward, and a row with every milestone. It shows the state and claims nothing.
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/milestone/MilestoneEvent.h"
#include "events/kinds/milestone/MilestoneMetaBarControl.h"
#include "events/ui/EventPopup.h"
#include "events/ui/ScrollableBarControl.h"
#include "foundation/records/Items.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::events::milestone {

ENUM(MilestoneMainPopupState, Main, Rewards, Completed)  // The names are also the states of the popup's switcher.

namespace {

using Item = records::InventoryItemStacked;
using economy::ShopSpriteMapping;

void CreateItem(const Item& item, const Ref<ui::RewardObjectFloater>& original, const Ref<Entity>& parent,
                ShopSpriteMapping& sprites) {
    auto view = Instantiate(original, parent);
    view->Owner()->SetActive(true);
    view->Setup({sprites.GetItemSprite(item), item.count, records::GetItemType(item), item.itemID},
                /*showGoldenFrame=*/false, /*showAvatarText=*/true);
}

// The bar under the nodes. It counts milestones, not points.
class MilestoneEventProgressionBarModel : public MilestoneProgressionBarModel {
public:
    explicit MilestoneEventProgressionBarModel(const Ref<MilestoneEvent>& event)
        : MilestoneProgressionBarModel({}, {}, /*animated=*/false, {}, /*preAnimationDelaySec=*/0), m_event(event) {
        ProgressionBarAnimatorData.ProgressTo = static_cast<float>(event->GetMilestoneEventState()->CurrentMilestone);
    }

    int GetFinalTierToShow() override { return m_event->GetLastSeenMilestone(); }

    int GetInitialTierToShow() override { return m_event->GetMilestoneEventState()->CurrentMilestone; }

    int GetTierMaxProgress() override { return m_event->Count(); }

    std::string GetText(int, int) override { return ""; }

private:
    Ref<MilestoneEvent> m_event;
};

class MilestoneNode : public Component {
public:
    void Describe(Fields& f) override {
        STORED(m_rewardsContainer, m_chestContainer, m_finalChestContainer, m_rewardObject, m_chestObject,
               m_finalChest);
        STORED(m_levelNumberText, m_stateSwitcher, m_stateSwitcherNumber, m_unlockedObject, m_lockedObject);
        STORED(m_completedBox);
    }

    void SetUp(const std::vector<Item>& rewards, int index, int currentMilestone, bool completed,
               const Ref<Sprite>& chestSprite, bool isLastMilestone) {
        m_levelNumberText->SetText(std::to_string(index + 1));
        auto items = m_rewardManager->GetConvertedItems(rewards);
        if (items.size() == 1)
            CreateItem(items.front(), m_rewardObject, m_rewardsContainer->Owner(), *m_shopSpriteMapping);
        if (items.size() > 1) {
            m_chestObject->Find<Image>()->SetSprite(chestSprite);
            PreviewRewardsOnClick(m_chestObject, items);
        }
        if (isLastMilestone) PreviewRewardsOnClick(m_finalChest, items);
        m_stateSwitcher->ChangeState(isLastMilestone ? "Final" : items.size() > 1 ? "Chest" : "Blocked");

        m_unlockedObject->SetActive(completed);
        m_lockedObject->SetActive(!completed);
        m_stateSwitcherNumber->ChangeState(completed ? "Unlocked" : index == currentMilestone ? "Current" : "Locked");
        if (completed)
            for (auto& box : {m_rewardsContainer, m_chestContainer, m_finalChestContainer})
                box->SetSprite(m_completedBox);
    }

private:
    Ref<Image> m_rewardsContainer, m_chestContainer, m_finalChestContainer;
    Ref<ui::RewardObjectFloater> m_rewardObject;
    Ref<Button> m_chestObject, m_finalChest;
    Ref<RichText> m_levelNumberText;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher, m_stateSwitcherNumber;
    Ref<Entity> m_unlockedObject, m_lockedObject;
    Ref<Sprite> m_completedBox;
    Inject<ShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
};

class MilestoneRewardsScrollableBar : public ScrollableBarControlBase<MilestoneEvent> {
public:
    void Describe(Fields& f) override {
        ScrollableBarControlBase::Describe(f);
        STORED(m_levelGroupsHolder, m_milestoneNode, m_milestoneProgressionBarControl, m_rewardsChestTypes);
    }

protected:
    void OnModelUpdate(const Ref<MilestoneEvent>& event) override {
        if (m_milestoneProgressionBarControl)
            m_milestoneProgressionBarControl->SetModel(New<MilestoneEventProgressionBarModel>(event));
        for (auto& node : std::exchange(LevelGroups, {})) Destroy(node);

        // The chests shrink from the end, where the final one and the one before it are both the biggest.
        auto state = event->GetMilestoneEventState();
        std::size_t chest = m_rewardsChestTypes.size() - 1;
        for (int last = event->Count() - 1, index = last; index >= 0; --index) {
            auto& milestone = event->At(index);
            auto sprite =
                milestone.IsChest() ? m_shopSpriteMapping->GetChestSprite(m_rewardsChestTypes.at(chest)) : nullptr;
            if (milestone.IsChest() && index != last && chest > 0) --chest;

            auto node = Instantiate(m_milestoneNode, m_levelGroupsHolder);
            node->Owner()->SetFirstSibling();
            node->SetUp(milestone.reward, index, state->CurrentMilestone,
                        /*completed=*/index < state->CurrentMilestone || state->finalMilestoneCompleted, sprite,
                        /*isLastMilestone=*/milestone.IsChest() && index == last);
            LevelGroups.push_back(node->Owner());
        }
    }

private:
    Ref<Entity> m_levelGroupsHolder;
    Ref<MilestoneNode> m_milestoneNode;
    Ref<MilestoneProgressionBarControl> m_milestoneProgressionBarControl;
    std::vector<records::ChestType> m_rewardsChestTypes;  // From the smallest to the biggest.
    Inject<ShopSpriteMapping> m_shopSpriteMapping;
};

class MilestoneEventPopup : public EventPopup {
public:
    static constexpr const char* FIRST_TIME_REWARDS_VIEW_KEY = "MilestoneRewardsShown";

    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void OnSwitchViewClicked();
    void ClickPlayButton();

private:
    Ref<MilestoneEventState> StoredState();
    void ShowView(MilestoneMainPopupState view);
    void SetupMainRewardView(const MilestoneEvent& event);
    Task<> ScrollToMilestone(int milestone, bool smooth);
    Task<> GreetAsync();

    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<MilestoneRewardsScrollableBar> m_milestoneBarControl;
    Ref<Puppet> m_varlaAnimation;
    Ref<Entity> m_mainRewardParent;
    Ref<ui::RewardObjectFloater> m_rewardTemplate;
    float m_rewardsScrollDuration = 3;

    MilestoneMainPopupState m_popupState = MilestoneMainPopupState::Main;
    Inject<contracts::IMilestoneCoreEvent> m_milestoneCoreEvent;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
    Inject<ShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

void MilestoneEventPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_stateSwitcher, m_milestoneBarControl, m_varlaAnimation, m_mainRewardParent, m_rewardTemplate);
    STORED(m_rewardsScrollDuration);
    f.Operation("OnSwitchViewClicked", this, &MilestoneEventPopup::OnSwitchViewClicked);
    f.Operation("ClickPlayButton", this, &MilestoneEventPopup::ClickPlayButton);
}

void MilestoneEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    UpdateTimer(/*animateClock=*/true);
    RaiseFinishedEvent.Add(this, &MilestoneEventPopup::Close);
    RegisterUpdate();

    auto event = ev.As<MilestoneEvent>();
    event->SetPlayerStartedTime();
    auto state = StoredState();
    ShowView(state && state->finalMilestoneCompleted ? MilestoneMainPopupState::Completed
                                                     : MilestoneMainPopupState::Main);

    if (Introduce()) {
        m_closeButton->Owner()->SetActive(false);  // The first visit leads on to a level.
        GreetAsync().Forget();
    }

    SetupMainRewardView(*event);
    if (state) m_milestoneBarControl->SetModel(event);
}

Ref<MilestoneEventState> MilestoneEventPopup::StoredState() {
    return m_milestoneCoreEvent->GetEventState(m_eventReference->Id()).As<MilestoneEventState>();
}

void MilestoneEventPopup::ShowView(MilestoneMainPopupState view) {
    m_popupState = view;
    m_stateSwitcher->ChangeState(ToString(view));
}

void MilestoneEventPopup::SetupMainRewardView(const MilestoneEvent& event) {
    m_mainRewardParent->ClearChildren();
    for (auto& item : m_rewardManager->GetConvertedItems(event.milestones.back().reward))
        CreateItem(item, m_rewardTemplate, m_mainRewardParent, *m_shopSpriteMapping);
}

void MilestoneEventPopup::OnSwitchViewClicked() {
    if (m_popupState == MilestoneMainPopupState::Rewards) return ShowView(MilestoneMainPopupState::Main);
    auto state = StoredState();
    if (m_popupState == MilestoneMainPopupState::Completed || !state) return;

    bool isFirstView = m_userPrefs->GetString(FIRST_TIME_REWARDS_VIEW_KEY) != m_eventReference->Id();
    m_userPrefs->SetString(FIRST_TIME_REWARDS_VIEW_KEY, m_eventReference->Id());
    ScrollToMilestone(state->CurrentMilestone, /*smooth=*/isFirstView).Forget();
    ShowView(MilestoneMainPopupState::Rewards);
}

Task<> MilestoneEventPopup::ScrollToMilestone(int milestone, bool smooth) {
    co_await NextFrame(DestroyToken());
    if (!smooth) co_return m_milestoneBarControl->ScrollToLevelGroup(milestone);
    // The first view starts at the final reward, and travels back to where the player is.
    m_milestoneBarControl->ScrollToLevelGroup(static_cast<int>(m_milestoneBarControl->LevelGroups.size()));
    co_await Delay(1, DestroyToken());
    m_milestoneBarControl->ScrollToLevelGroupSmooth(milestone, {}, m_rewardsScrollDuration);
}

Task<> MilestoneEventPopup::GreetAsync() {
    co_await WaitUntil([this] { return !IsExplaining(); }, DestroyToken());
    m_varlaAnimation->Set("reaction");
    m_varlaAnimation->Queue("idle", /*loop=*/true);
}

void MilestoneEventPopup::ClickPlayButton() {
    Close();
    m_landingScreenManagement->AutoOpenPlayPopup(/*fromLandingScreen=*/false,
                                                 m_eventReference ? m_eventReference->configuration : "");
}

COMPONENT(MilestoneNode);
COMPONENT(MilestoneRewardsScrollableBar);
COMPONENT(MilestoneEventPopup);

}  // namespace
}  // namespace game::events::milestone
