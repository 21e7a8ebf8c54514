// A TeamConditional below a TeamInfoContainer shows its children only in a team, or only to the team's leader.
#include "framework/data/StoredFields.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/chat/DynamicContent.h"
#include "shared/ui/controls/VisibilityToggles.h"

namespace game::teams {

class ITeamInfo {
public:
    virtual ~ITeamInfo() = default;
    virtual Ref<records::Team> Team() = 0;
};

class TeamInfoContainer : public Component, public ITeamInfo, public ui::IDynamicUpdate {
public:
    void OnStart() override {
        m_subscription = m_teamManager->RaiseTeamUpdated().Add(this, &TeamInfoContainer::Announce);
        Announce();
    }

    void OnDestroyed() override { m_subscription.Dispose(); }

    Ref<records::Team> Team() override { return m_teamManager->OwnTeam; }

    Actions<>& OnContentUpdate() override { return m_onContentUpdate; }

private:
    void Announce() { m_onContentUpdate(); }

    Inject<TeamManager> m_teamManager;
    Actions<> m_onContentUpdate;
    Token m_subscription;
};

class TeamConditional : public DynamicContent<ITeamInfo> {
public:
    void Describe(Fields& f) override { STORED(OwnTeam, PlayerIsLeader); }

    // The team may have changed while this object was hidden.
    void OnEnabled() override {
        DynamicContent::OnEnabled();
        TriggerUpdate();
    }

private:
    using Condition = ui::ConditionCheck::Condition;

    void Initialize() override {}

    void UpdateContent() override {
        auto team = Provider->Team();
        bool isVisible = ui::ConditionCheck::Check(OwnTeam, team && team->LocalPlayer()) &&
                         ui::ConditionCheck::Check(PlayerIsLeader, team && team->LocalPlayerIsLeader());
        for (auto& child : Owner()->Children()) child->SetActive(isVisible);
    }

    Condition OwnTeam = Condition::NA, PlayerIsLeader = Condition::NA;
};

COMPONENT(TeamInfoContainer);
COMPONENT(TeamConditional);

}  // namespace game::teams
