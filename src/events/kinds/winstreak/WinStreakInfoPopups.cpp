// The popups that explain the win streak: the usual one, and that of the edition with hatchlings.
#include "audio/Core.h"
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/signals/Disposables.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::winstreak {

// Readies itself in OnStart: it starts the countdown, swaps in the current super bomb picture,
// plays the opening sound, loops the idle animations and reports the tutorial step. The stored
// references are checked before use, so a layout may leave out the timer, the icon or any puppet.
// The hatchling popup below builds on this sequence and runs it before filling its own nodes.
class WinStreakEventInfoPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_timer, m_guskStreakIcon, m_ruskSkeletalAnimation, m_quilloSkeletalAnimation, m_guskSkeletalAnimation,
               m_sparksSkeletalAnimation, m_idleAnimation);
    }

    void OnStart() override {
        Popup::OnStart();
        SetupTimer();
        SetupSuperBomb();
        audio::Core::PostEvent("ui/ui_winstreak_popup_open", Owner());
        SetUpAnimations();
        Signals::Send(contracts::TutorialStepEvent{"MetaFeature", "WinStreak", 0});
    }

    void OnDestroyed() override {
        // The subscription ends before the base class is torn down, so it does not outlive the
        // popup that started it.
        m_countdown.Dispose();
        Popup::OnDestroyed();
    }

protected:
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;

private:
    void SetupTimer() {
        // Clearing first keeps a repeated call from leaving two subscriptions on the same timer.
        m_countdown.Clear();
        // Without a timer the event is not even asked for, and without an event the timer keeps
        // what the layout gave it.
        if (auto ev = m_timer ? m_winStreakEventManager->GetParticipatingEvent() : nullptr)
            m_countdown.Add(m_timer->UpdateTimerSubscription(m_eventQuery->GetTimeLeft(ev), /*showFinished=*/false));
    }

    void SetupSuperBomb() {
        // A null icon from the skin handler leaves the picture of the layout in place.
        if (auto icon = m_guskStreakIcon ? m_boosterSkinHandler->GetSuperBombFlyerIcon() : nullptr)
            m_guskStreakIcon->SetSprite(icon);
    }

    void SetUpAnimations() {
        for (auto& puppet :
             {m_ruskSkeletalAnimation, m_quilloSkeletalAnimation, m_guskSkeletalAnimation, m_sparksSkeletalAnimation})
            if (puppet) puppet->Queue(m_idleAnimation, /*loop=*/true);
    }

    Ref<ui::TimerAsync> m_timer;
    Ref<Image> m_guskStreakIcon;
    Ref<Puppet> m_ruskSkeletalAnimation, m_quilloSkeletalAnimation, m_guskSkeletalAnimation, m_sparksSkeletalAnimation;
    std::string m_idleAnimation = "Idle";
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
    signals::CompositeDisposable m_countdown;
};

struct AnimationsMatching {  // The animations of the left, middle and right stack. An empty name hides the stack.
    std::string Stack1, Stack2, Stack3;

    void Describe(Fields& f) { STORED(Stack1, Stack2, Stack3); }
};

// Turns a number of hatchlings into three animation names, one for each stack. The table gives the
// base names, and the suffix tells the player's own step from the others.
class HatchlingNodeDataContainer : public Component {
public:
    void Describe(Fields& f) override { STORED(m_animationsMatches, m_standardSuffix, m_currentSuffix); }

    // A flock larger than the table uses the last entry.
    AnimationsMatching GetAnimationSetup(int hatchlings, bool current) const {
        // This has to come first: with an empty table, size() - 1 would wrap around to a huge
        // index. The empty setup that is returned hides all three stacks.
        if (m_animationsMatches.empty()) return {};
        // Negative counts are raised to 0 before the cast, which would otherwise make them huge
        // and select the last entry. With four entries, -1 gives index 0, 2 gives 2 and 9 gives 3.
        auto index = std::min(static_cast<std::size_t>(std::max(hatchlings, 0)), m_animationsMatches.size() - 1);
        // This is a copy, so the suffixes added below do not pile up in the table from call to
        // call.
        auto setup = m_animationsMatches[index];
        // An empty name gets no suffix, because a name made of the suffix alone would show a stack
        // that should be hidden.
        for (auto* name : {&setup.Stack1, &setup.Stack2, &setup.Stack3})
            if (!name->empty()) *name += current ? m_currentSuffix : m_standardSuffix;
        return setup;
    }

private:
    std::vector<AnimationsMatching> m_animationsMatches;  // The index is the number of hatchlings.
    std::string m_standardSuffix, m_currentSuffix;
};

// Shows the hatchlings of one step.
class HatchlingNodeHatchlingsStack : public Component {
public:
    void Describe(Fields& f) override {
        STORED(m_counter, m_highlighting, m_hatchlingNodeDataContainerRef, m_hatchlingAnimator1, m_hatchlingAnimator2,
               m_hatchlingAnimator3);
    }

    void SetCounter(const std::string& streak) { m_counter->SetText(streak); }

    void HighlightNode() {  // Call it before SetAnimations.
        m_highlighting->SetActive(true);
        // SetAnimations reads this flag to choose the suffix, and nothing here resets it.
        m_isHighlightedNode = true;
    }

    void SetAnimations(int countHatchlings) {
        // Without the table the stacks stay as the layout has them.
        if (!m_hatchlingNodeDataContainerRef) return;
        auto setup = m_hatchlingNodeDataContainerRef->GetAnimationSetup(countHatchlings, m_isHighlightedNode);
        Play(*m_hatchlingAnimator1, setup.Stack1);
        Play(*m_hatchlingAnimator2, setup.Stack2);
        Play(*m_hatchlingAnimator3, setup.Stack3);
    }

private:
    static void Play(Puppet& stack, const std::string& animation) {
        stack.Owner()->SetActive(!animation.empty());
        if (!animation.empty()) stack.Set(animation, /*loop=*/true);
    }

    Ref<RichText> m_counter;
    Ref<Entity> m_highlighting;
    Ref<HatchlingNodeDataContainer> m_hatchlingNodeDataContainerRef;
    Ref<Puppet> m_hatchlingAnimator1, m_hatchlingAnimator2, m_hatchlingAnimator3;
    bool m_isHighlightedNode = false;
};

// It shows three steps, with the player's own in the middle where that is possible.
class WinStreakHatchlingsInfoPopup : public WinStreakEventInfoPopup {
public:
    void Describe(Fields& f) override {
        WinStreakEventInfoPopup::Describe(f);
        // The array elements are stored under names numbered from 1, while the indices in the code
        // run from 0.
        f("m_node1", m_nodes[0])("m_node2", m_nodes[1])("m_node3", m_nodes[2]);
        f("m_rainbowStreak1", m_rainbows[0])("m_rainbowStreak2", m_rainbows[1])("m_rainbowStreak3", m_rainbows[2]);
    }

    void OnStart() override {
        WinStreakEventInfoPopup::OnStart();
        auto ev = m_winStreakEventManager->WinStreakEventRefreshed();
        if (!ev) return;
        auto streak = static_cast<std::size_t>(m_winStreakEventManager->CurrentStep());
        auto& tiers = ev->BoostersData;
        // Index of the first tier shown. With five tiers, streaks 0 to 2 give 0, streak 3 gives 1,
        // and streaks 4 and 5 give 2, so at streak 5 the player's step is the last node. Both max
        // calls come before the subtractions because the values are unsigned and would wrap below
        // zero.
        std::size_t first = std::min(std::max<std::size_t>(streak, 2) - 2, std::max(tiers.size(), NODES) - NODES);
        for (std::size_t i = 0; i < NODES; ++i) {
            std::size_t tier = first + i;
            // With fewer than three tiers the surplus nodes are hidden, and the loop goes on
            // before it could read past the end.
            m_nodes[i]->Owner()->SetActive(tier < tiers.size());
            if (tier >= tiers.size()) continue;
            m_nodes[i]->SetCounter("+" + std::to_string(TotalAmount(tiers[tier])));
            // Tiers count from 0 and the streak from 1, so a streak of 2 lights the rainbows of
            // tiers 0 and 1.
            m_rainbows[i]->SetActive(tier < streak);
            // At streak 0 no node matches, so none is highlighted.
            if (tier + 1 == streak) m_nodes[i]->HighlightNode();
            m_nodes[i]->SetAnimations(TotalAmount(tiers[tier]));
        }
    }

private:
    static constexpr std::size_t NODES = 3;

    std::array<Ref<HatchlingNodeHatchlingsStack>, NODES> m_nodes;
    std::array<Ref<Entity>, NODES> m_rainbows;
};

COMPONENT(WinStreakEventInfoPopup);
COMPONENT(HatchlingNodeDataContainer);
COMPONENT(HatchlingNodeHatchlingsStack);
COMPONENT(WinStreakHatchlingsInfoPopup);

}  // namespace game::events::winstreak
