// The track of the Nimbra pass. It leads upwards: the first tier is at the bottom, and above the last one waits the
// challenge. It also has the bar of the tier in progress, and the button that leads to the orb.
#pragma once
#include "events/kinds/nimbrapass/NimbraPassTierItem.h"
#include "shared/Forward.h"

namespace game::events {

class EventPopupSwapButton;

namespace nimbrapass {

class NimbraPassDataProvider;
class NimbraPassEventManager;

class NimbraPassTrack : public Component {
public:
    void Describe(Fields& f) override;

    void Build(const Ref<NimbraPassEvent>& pass, const NimbraPassTierItem::Handlers& handlers);
    void Refresh(int shownScore);  // Shows all tiers as they are with that score.
    void RefreshTier(int tier, int shownScore);

    int Count() const { return static_cast<int>(m_tiers.size()); }

    Ref<NimbraPassTierItem> Tier(int index) const;  // It is null outside the track.

    // --- scrolling. These also take the tier after the last one.
    void ScrollTo(int tier);
    // With stopsAtTouch, a touch ends it where it is.
    Task<> ScrollToAsync(int tier, float seconds, CancelToken ct, bool stopsAtTouch = false);
    void StopScrolling();
    bool IsInView(const Ref<Entity>& object) const;

    Actions<> OnMoved;

private:
    Ref<Entity> TargetOf(int tier) const;

    Ref<ScrollView> m_scrollRect;
    Ref<Entity> m_rewardContainer, m_footer;  // The container's first child is shown above the last tier.
    Ref<NimbraPassTierItem> m_tierTemplate, m_storyTierTemplate, m_orbTierTemplate;
    Ref<NimbraPassNarrativeTier> m_firstTierNarrative;  // The story begins below the first tier.

    std::vector<Ref<NimbraPassTierItem>> m_tiers;
    std::string m_eventId;
    Ref<Tween> m_scroll;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<Container> m_container;
};

class NimbraPassScrollToTierButton : public Component {  // Shows itself while the last tier is out of view.
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<NimbraPassTrack>& track);

private:
    void UpdateVisibility();
    void OnClick();

    Ref<Button> m_button;
    float m_scrollDuration = 0.5f;
    Ref<NimbraPassTrack> m_track;
    Token m_moved;
};

class NimbraPassTierProgressBar : public Component {  // How far it still is to the next tier.
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<NimbraPassEvent>& pass, int shownScore);
    Task<> AnimateProgressAsync(int toScore, CancelToken ct);  // Within the tier that it shows.

private:
    void SetProgress(int score);

    Ref<ui::ProgressBar> m_mainProgressBar;
    Ref<RichText> m_tierText, m_tokenText;
    Ref<Entity> m_progress, m_completed;  // The second one is shown when all tiers are reached.
    int m_shownScore = 0, m_from = 0, m_to = 0;
};

class NimbraPassRewardChallenge : public Component {  // The way to the challenge, above the last tier.
public:
    void Describe(Fields& f) override;
    void Setup(const NimbraPassEvent& pass, const Ref<EventPopupSwapButton>& swapButton);

private:
    void ShowInfogram();

    Ref<Entity> m_challengeLockedContainer, m_challengeUnlockedContainer, m_challengeInfogram;
    Ref<Button> m_unlockedButton, m_infogramButton;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace nimbrapass
}  // namespace game::events
