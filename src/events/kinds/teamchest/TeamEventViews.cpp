// The team's total on a bar with one chest for each goal, and the popups that explain the team chest.
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/teamchest/TeamLevelCollectionEvent.h"
#include "events/ui/EventInfoPopup.h"
#include "events/ui/TeamEventView.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/TeamManager.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/ui/effects/ImageShine.h"

namespace game::events::teamchest {
namespace {

using records::ChestType;

// A highest goal of 0 counts as reached.
float ShareOf(int score, int maxScore) {
    return maxScore <= 0 ? 1 : Clamp01(static_cast<float>(score) / static_cast<float>(maxScore));
}

class UIChestIconWithTooltip : public Component {
public:
    void Describe(Fields& f) override {
        STORED(ShowCheckmark, ShowScoreText, m_chestImage, m_score, m_completedCheckmark);
        f.Operation("ShowRewardPreview", this, &UIChestIconWithTooltip::ShowRewardPreview);
    }

    void Setup(ChestType chestType, const TeamEventReward& reward, bool completed, float scaleFactor) {
        m_reward = reward;
        m_chestImage->SetSprite(m_shopSpriteMapping->GetChestSprite(chestType));
        m_chestImage->Owner()->SetLocalScale(scaleFactor);
        m_score->SetText(std::to_string(reward.score));
        m_score->Owner()->SetActive(!completed && ShowScoreText);
        m_completedCheckmark->SetActive(completed && ShowCheckmark);
    }

private:
    void ShowRewardPreview() {
        if (auto toolTip = ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(std::to_string(m_reward.score)))
            toolTip->Setup(m_reward.rewards);
    }

    bool ShowCheckmark = true, ShowScoreText = true;
    Ref<Image> m_chestImage;
    Ref<RichText> m_score;
    Ref<Entity> m_completedCheckmark;
    TeamEventReward m_reward;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
};

class TeamEventProgressBar : public Component, public ITeamEventView {
public:
    void Describe(Fields& f) override {
        STORED(ShowOnlyNextChest, m_score, m_progressText, m_progressBar, m_teamName, m_teamEmblem);
        STORED(m_minRewardScale, m_maxRewardScale, m_chestTemplate, m_chestTrack);
    }

    void Setup(const Ref<Event>& ev) override {
        auto chest = ev.As<TeamLevelCollectionEvent>();
        Owner()->SetActive(chest && !chest->rewards.empty() && m_teamManager->HasTeam());
        if (!Owner()->IsActiveSelf()) return;
        auto team = m_teamManager->MyTeam();
        m_teamName->SetMarkup(false);
        m_teamName->SetText(team->name);
        m_teamEmblem->SetTeamBadge(team->emblem);
        ShowEventProgress(*chest);
        if (!m_eventQuery->HasEventEnded(ev)) m_progressBar->Find<ui::ImageShine>()->StartAnimation();
    }

private:
    void ShowEventProgress(const TeamLevelCollectionEvent& ev) {
        int current = ev.totalScore, maxScore = std::ranges::max(ev.rewards, {}, &TeamEventReward::score).score;
        auto open = std::ranges::find_if(ev.rewards, [current](auto& reward) { return reward.score > current; });
        int next = (open == ev.rewards.end() ? ev.rewards.back() : *open).score;
        m_score->SetText(std::to_string(std::min(current, next)) + "/" + std::to_string(next));
        if (m_progressText) {
            m_progressText->Owner()->SetActive(ShowOnlyNextChest);
            m_progressText->SetText(m_score->Text());
        }
        m_progressBar->SetFillAmount(ShareOf(current, maxScore));
        SetupRewardChests(ev, maxScore);
    }

    void SetupRewardChests(const TeamLevelCollectionEvent& ev, int maxScore) {
        m_chestTrack->ClearChildren();
        auto remaining = ev.rewards.size();
        for (auto& reward : ev.rewards) {
            --remaining;
            auto type = remaining == 0   ? ChestType::BigChest
                        : remaining == 1 ? ChestType::MediumChest
                                         : ChestType::SmallChest;
            float share = ShareOf(reward.score, maxScore);
            auto chest = Instantiate(m_chestTemplate, m_chestTrack);
            Vec2 anchor(ShowOnlyNextChest ? 1 : share, 0.5f);
            chest->Owner()->Rect().SetAnchors(anchor, anchor);
            chest->Setup(type, reward, ev.totalScore >= reward.score, Lerp(m_minRewardScale, m_maxRewardScale, share));
            chest->Owner()->SetActive(!ShowOnlyNextChest || reward.score == maxScore);
        }
    }

    bool ShowOnlyNextChest = false;
    Ref<RichText> m_score, m_progressText, m_teamName;
    Ref<Image> m_progressBar;
    Ref<shell::FrameBadge> m_teamEmblem;
    float m_minRewardScale = 1, m_maxRewardScale = 2;
    Ref<UIChestIconWithTooltip> m_chestTemplate;
    Ref<Entity> m_chestTrack;
    Inject<teams::TeamManager> m_teamManager;
    Inject<contracts::IEventQuery> m_eventQuery;
};

class TeamEventStartPopup : public EventInfoPopup {
public:
    void Setup(const Ref<Event>& ev) override {
        EventInfoPopup::Setup(ev);
        if (!ev.As<TeamLevelCollectionEvent>()) Close();
    }
};

class TeamEventInfoPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override {
        EventInfoPopup::Describe(f);
        STORED(m_teamProgressBar);
    }

    void Setup(const Ref<Event>& ev) override {
        EventInfoPopup::Setup(ev);
        m_teamProgressBar->Setup(ev);
    }

private:
    Ref<TeamEventProgressBar> m_teamProgressBar;
};

COMPONENT(UIChestIconWithTooltip);
COMPONENT(TeamEventProgressBar);
COMPONENT(TeamEventStartPopup);
COMPONENT(TeamEventInfoPopup);

}  // namespace
}  // namespace game::events::teamchest
