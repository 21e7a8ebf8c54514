// The small widget that an event shows on the popups around a level. A kind derives its banner from EventBanner and
// binds an EventBannerSource, through which the EventBannerHandler of each popup finds it.
#pragma once
#include "foundation/records/enums/LiveEventEnums.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::ui {
class InputBlockerPopup;
}  // namespace game::ui

namespace game::events {

class EventConfigurationProvider;
class EventInMemoryCache;
class EventManager;

struct BannerContainerClosedEvent {};  // This signal is sent when a popup with banners closes.

class EventBanner : public Component {
public:
    using Location = records::EventBannerLocation;

    void Describe(Fields& f) override;  // It includes the operation OnInfoButtonClicked.
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    virtual void Setup(const Ref<events::Event>& ev, Location bannerLocation) = 0;
    // This and BannerPadding are asked of the template, which has no services.
    virtual bool CanShow(const Ref<events::Event>& ev, EventManager& eventManager, Location bannerLocation) = 0;

    // clang-format off
    virtual Ref<events::Event> Event() { return nullptr; }
    virtual int BannerPadding() const { return 0; }
    virtual Vec2 RewardObjectTarget() { return {}; }
    virtual int RewardChestType(int /*tier*/) { return BIG_CHEST; }
    virtual void UpdateScore(int /*score*/) {}
    virtual int LastShownScore() { return -1; }
    virtual int CurrentScore();
    virtual bool HasInfoBeenShown();
    virtual bool UseScoreFlyers() const { return m_useScoreFlyers; }
    virtual bool HighlightFirstTime() const { return m_highlightFirstTime; }
    virtual Routine ShowEventInfo() { co_await Frames(); }
    virtual Routine Advance(int /*tier*/) { co_await Frames(); }
    virtual Routine HandleRewards() { co_await Frames(); }
    virtual Routine HandleEventEnd() { co_await Frames(); }
    virtual void SetEndedState() {}
    virtual void SetCompleteState() {}
    virtual bool HasRewardsToClaim() { return false; }
    virtual bool ShowTokenLost() { return false; }
    virtual void OnInfoButtonClicked() { StartRoutine(ShowEventInfo()); }
    virtual void UpdateLastShownScore();

    // The handler asks these instead of testing for a kind.
    virtual std::optional<int> TierToAdvanceTo() { return {}; }  // If it returns a tier, Advance is run with it.
    virtual bool NeedsTutorial() { return false; }  // If true, the play popup highlights it until it is tapped.
    virtual void SetTutorialShown() {}
    virtual void OnPopupGone() {}  // It is called even if the banner never came into view.

    // clang-format on

    void ShowToolTip(const Ref<events::Event>& ev, std::optional<Vec2> position = {});

protected:
    static constexpr int BIG_CHEST = 6;

    bool m_showTokenLost = false;
    Ref<Entity> m_rewardObjectTemplate;
    Location m_bannerLocation = Location::PlayPopup;

    Inject<EventManager> m_eventManager;
    Inject<EventConfigurationProvider> m_eventConfigurationProvider;
    Inject<EventInMemoryCache> m_eventInMemoryCache;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;

private:
    bool m_useScoreFlyers = false, m_highlightFirstTime = false;
    Ref<ui::EventTimer> m_eventTimer;
    float m_timerUpdate = 1;  // Seconds since the countdown was refreshed. The first frame refreshes it.
};

class EventBannerSource : public Object {
public:
    struct Offer {
        Ref<Event> event;
        Ref<EventBanner> bannerTemplate;
        bool hasOwnContainer = false;  // If true, it is placed outside the grid of banners, and CanShow is not asked.
    };

    explicit EventBannerSource(int order) : Order(order) {}

    virtual std::optional<Offer> FindBanner(records::EventBannerLocation location) = 0;

    const int Order;  // Banners are created and played in this order.
};

// Lifts one banner above a shade. Only an immediate close removes it.
class BannerHighlightPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnDisabled() override;

    void Close() override {}

    void BackButtonPress() override {}

    Routine Highlight(Ref<Entity> tf, bool blockInput);
    Routine RemoveHighlight();

private:
    Routine FadeShade(float from, float to);

    Ref<Entity> m_container;
    Ref<Image> m_shade;

    Ref<Entity> m_transform, m_originalParent;
    std::size_t m_originalSiblingIndex = 0;
    Ref<ui::InputBlockerPopup> m_blockerPopup;
    bool m_keepBlockerActive = false;  // The blocker was open before the highlight.
};

}  // namespace game::events
