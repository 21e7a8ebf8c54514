// The two columns of badges at the edges of the play screen, and the base of what fills them.
// A feature adds a handler by putting its template into content/ui/home/slots/leftBadges or rightBadges.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "meta/landing/LandingScreenManager.h"

namespace game::contracts {
struct EventBannerUpdatedEvent;
}  // namespace game::contracts

namespace game::shell {

class MetaBadgeGroup;
class ScrollableBadgeColumn;

class IPrioritizedBadge {  // A column sorts its children by this, highest first. Other children count as 0.
public:
    virtual ~IPrioritizedBadge() = default;
    virtual int GetPriority() = 0;
};

class IMetaBanner {  // An event's banner at the top of the play screen, for which the columns make room.
public:
    virtual ~IMetaBanner() = default;
    virtual bool IsBannerVisible() = 0;
};

class IMetaBadgeSetupListener {  // A service bound as this is called before the columns are set up.
public:
    virtual ~IMetaBadgeSetupListener() = default;
    virtual void OnBeforeBadgeSetup() = 0;
};

class MetaBadgeHandler : public runtime::SceneBehaviour {
public:
    Ref<MetaBadgeGroup> BadgeGroup() const;

    virtual int GetActiveBadgesCount() = 0;
    virtual bool CanAddBadge();
    virtual bool HasTooManyBadges();

    virtual void Init() {}
};

class MetaBadgeGroup : public runtime::SceneBehaviour {
public:
    static constexpr int DefaultMaxBadges = 6;

    static int GetPriority(const Entity& badge);

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Setup();

    events::BadgePosition Position() const { return m_badgePosition; }

    const Ref<ScrollableBadgeColumn>& ScrollColumn() const { return m_scrollColumn; }

    bool IsScrollable() const;

    int MaxBadgesForPosition() const;

    bool HasMaximumBadges() const { return ActiveBadgesCount() >= MaxBadgesForPosition(); }

    bool HasTooManyBadges() const { return ActiveBadgesCount() > MaxBadgesForPosition(); }

    // Returns the place of the handler's first badge, counted from 1, or -1 for a handler of another column.
    int GetVisibleIndex(const Ref<MetaBadgeHandler>& target) const;
    void SortBadgesByPriority();

    bool IsAnyBannerVisible() const;
    void Reposition(bool isBannerVisible);

private:
    int ActiveBadgesCount() const;
    void OnBannerUpdated(contracts::EventBannerUpdatedEvent& e);

    events::BadgePosition m_badgePosition = events::BadgePosition::None;
    Ref<ScrollableBadgeColumn> m_scrollColumn;
    Vec2 m_newEventVisualsOffset;  // The column moves by this while a banner shows.
    Inject<landing::LandingScreenManagementConfig> m_landingScreenManagementConfig;

    std::vector<Ref<MetaBadgeHandler>> m_badgeHandlers;  // They keep the order that they had before the first sorting.
    bool m_isRepositioned = false;
};

}  // namespace game::shell
