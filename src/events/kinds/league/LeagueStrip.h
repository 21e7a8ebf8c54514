// The strip of the player's group on the popups around a level. After a win, the own row climbs past one neighbour
// after another.
#pragma once
#include "events/kinds/league/LeaguesDataProvider.h"
#include "events/ui/ScrollableBarControl.h"
#include "shared/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events::league {

struct LeagueLevelGroupModel {
    std::string Score, Name;  // They are shown as they are.
    int PositionOneBased = 0;
    bool IsPlayer = false;
    records::Player Player;
};

class LeagueLevelGroup : public ui::ModelControlBase<LeagueLevelGroupModel> {  // One player in the strip.
public:
    void Describe(Fields& f) override;

protected:
    void OnModelUpdate(const Ref<LeagueLevelGroupModel>& model) override;

private:
    Ref<RichText> m_scoreText, m_positionText, m_nameText;
    Ref<ui::FrameBadgeBase> m_avatar;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<player::PlayerProfile> m_playerProfile;
};

class LeaguesScrollingBarAnimator : public ui::BaseAnimator {
public:
    using Rows = std::vector<Ref<LeagueLevelGroup>>;

    void Describe(Fields& f) override { f("m_animationSpeed", m_animationSpeed); }

    // Moves the player's row from one place up to another. The places are indices.
    Task<> ScrollToPositionAnimated(Rows rows, int current, int lastSeen, Action<int> onStep, CancelToken ct);

private:
    int m_animationSpeed = 500;  // The milliseconds before each step. Those of a long climb are shorter.
};

class LeaguesLevelCompleteScrollableBar : public ScrollableBarControlBase<LeaderboardControlModel> {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    bool IsMoving() const { return m_moving && !m_moving.IsDone(); }

protected:
    void OnModelUpdate(const Ref<LeaderboardControlModel>& model) override;

private:
    void ShowRow(int index, const records::Player& player, int position);
    Task<> ShowPlaceAsync(int old, int current, CancelToken ct);

    Ref<Entity> m_levelGroupsHolder, m_spinner;
    Ref<LeaguesScrollingBarAnimator> m_scrollingBarAnimator;
    Task<> m_moving;
    LeaguesScrollingBarAnimator::Rows m_rows;  // From the first place on. They are used again by the next model.
    Inject<Container> m_diContainer;
    Inject<LeaguesDataProvider> m_provider;
    Inject<player::PlayerProfile> m_playerProfile;
};

}  // namespace game::events::league
