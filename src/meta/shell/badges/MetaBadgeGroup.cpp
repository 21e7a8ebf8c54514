/*
 * Fills the badge columns of the home screen and moves them out of the way of an event banner.
 * MetaScreenController first calls the setup listeners and then each group, which gathers its
 * handlers, initialises them and sorts its child entities. Handlers find their group among their
 * parents and ask it for room, and the group answers by adding up the counts that its handlers
 * report. The banner state comes from a search of the scene or from a signal, and m_isRepositioned
 * remembers it so that one banner shifts the column once.
 */
#include "meta/shell/badges/MetaBadgeGroup.h"

#include "engine/scene/Scene.h"
#include "framework/data/StoredFields.h"
#include "meta/shell/badges/ScrollableBadgeColumn.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/signals/EventBannerSignals.h"

namespace game::shell {

using contracts::EventBannerUpdatedEvent;
using events::BadgePosition;

// The group is looked up on every call, and the two methods below use the result unchecked, so a
// handler has to sit beneath a MetaBadgeGroup.
Ref<MetaBadgeGroup> MetaBadgeHandler::BadgeGroup() const { return Owner()->FindInParents<MetaBadgeGroup>(); }

bool MetaBadgeHandler::CanAddBadge() { return !BadgeGroup()->HasMaximumBadges(); }

// With a limit of 6, six active badges already refuse another one, but only seven are too many.
bool MetaBadgeHandler::HasTooManyBadges() { return BadgeGroup()->HasTooManyBadges(); }

// --- MetaBadgeGroup

void MetaBadgeGroup::Describe(Fields& f) { STORED(m_badgePosition, m_scrollColumn, m_newEventVisualsOffset); }

void MetaBadgeGroup::OnEnabled() {
    // A disabled group hears no signals, so it first catches up with the banners in the scene.
    Reposition(IsAnyBannerVisible());
    Signals::Connect<EventBannerUpdatedEvent>(this, &MetaBadgeGroup::OnBannerUpdated);
}

void MetaBadgeGroup::OnDisabled() {
    Signals::Disconnect<EventBannerUpdatedEvent>(this, &MetaBadgeGroup::OnBannerUpdated);
}

void MetaBadgeGroup::Setup() {
    if (m_scrollColumn) {
        // Takes back the banner shift before the scroll mode can change. Reposition chooses
        // between inset and position by that mode, so a shift made in one mode and undone in the
        // other would leave the column displaced.
        Reposition(/*isBannerVisible=*/false);
        m_scrollColumn->SetScrollEnabled(m_landingScreenManagementConfig->ScrollableBadgeColumnsEnabled());
    }
    // Later calls reuse the handlers found here but run Init on them again. Inactive ones are
    // included, as they may show a badge later.
    if (m_badgeHandlers.empty()) m_badgeHandlers = Owner()->FindAllInChildren<MetaBadgeHandler>(Include::Inactive);
    for (auto& handler : m_badgeHandlers) {
        auto failure = "MetaBadgeGroup " + Owner()->Name() + " failed to init " + handler->Owner()->Name();
        Guarded(failure.c_str(), [&] { handler->Init(); });
    }
    if (m_badgeHandlers.size() > 1) SortBadgesByPriority();
    Reposition(IsAnyBannerVisible());
}

bool MetaBadgeGroup::IsScrollable() const { return m_scrollColumn && m_scrollColumn->IsScrollEnabled(); }

int MetaBadgeGroup::MaxBadgesForPosition() const {
    // A list that scrolls has no limit, so HasTooManyBadges can't become true for it.
    if (IsScrollable()) return std::numeric_limits<int>::max();
    if (m_badgePosition == BadgePosition::Left)
        return m_landingScreenManagementConfig->Data().MaxNumberOfLeftSideEvents;
    if (m_badgePosition == BadgePosition::Right)
        return m_landingScreenManagementConfig->Data().MaxNumberOfRightSideEvents;
    return DefaultMaxBadges;
}

int MetaBadgeGroup::ActiveBadgesCount() const {
    int count = 0;
    for (auto& handler : m_badgeHandlers) count += handler->GetActiveBadgesCount();
    return count;
}

// Handlers with 2, 0 and 1 active badges get the places 1, 3 and 3: an empty handler shares its
// place with the next one.
int MetaBadgeGroup::GetVisibleIndex(const Ref<MetaBadgeHandler>& target) const {
    int index = 1;
    for (auto& handler : m_badgeHandlers) {
        if (handler == target) return index;
        index += std::max(0, handler->GetActiveBadgesCount());
    }
    return -1;
}

int MetaBadgeGroup::GetPriority(const Entity& badge) {
    auto prioritized = badge.Find<IPrioritizedBadge>();
    return prioritized ? prioritized->GetPriority() : 0;
}

void MetaBadgeGroup::SortBadgesByPriority() {
    auto children = Owner()->Children();
    std::vector badges(children.begin(), children.end());
    // The sort is stable, so children of equal priority keep their order: 0, 5, 0, 9 becomes 9, 5,
    // 0, 0 without swapping the zeros.
    std::ranges::stable_sort(badges, std::greater(), [](auto& badge) { return GetPriority(*badge); });
    for (std::size_t i = 0; i < badges.size(); ++i) badges[i]->SetSiblingIndex(i);
}

bool MetaBadgeGroup::IsAnyBannerVisible() const {
    return std::ranges::any_of(Scenes::FindAll<IMetaBanner>(), [](auto& banner) { return banner->IsBannerVisible(); });
}

void MetaBadgeGroup::OnBannerUpdated(EventBannerUpdatedEvent& e) { Reposition(e.BannerVisible); }

void MetaBadgeGroup::Reposition(bool isBannerVisible) {
    // The fixed column moves by a relative step, so a repeated state must do nothing or the steps
    // would add up. With an offset of y = -120, a fixed column moves down by 120 and later back,
    // while a scrolling one gets a top inset of 120 and later 0.
    if (std::exchange(m_isRepositioned, isBannerVisible) == isBannerVisible) return;
    if (IsScrollable())
        m_scrollColumn->SetTopInset(isBannerVisible ? -m_newEventVisualsOffset.y : 0);
    else
        Owner()->SetLocalPosition(Owner()->LocalPosition() +
                                  m_newEventVisualsOffset * (isBannerVisible ? 1.0f : -1.0f));
}

COMPONENT(MetaBadgeGroup);

// Sets up all badge columns when the home screen is enabled.
class MetaScreenController : public Component {
public:
    void Describe(Fields& f) override { STORED(m_metaBadgeGroups); }

    void OnEnabled() override { SetupMetaBadges(); }

    void SetupMetaBadges() {
        // The listeners run before any handler's Init, so that what they prepare is in place by
        // then.
        for (auto& listener : m_container->ResolveAll<IMetaBadgeSetupListener>()) listener->OnBeforeBadgeSetup();
        for (auto& group : m_metaBadgeGroups) group->Setup();
        m_levelSummaryAnalyticsHandler->SendCachedLevelSummaryAnalyticsIfAny();
    }

private:
    std::vector<Ref<MetaBadgeGroup>> m_metaBadgeGroups;
    Inject<Container> m_container;
    Inject<contracts::ILevelSummaryAnalyticsHandler> m_levelSummaryAnalyticsHandler;
};

COMPONENT_ORDERED(MetaScreenController, 1);  // The handlers must be awake first.

}  // namespace game::shell
