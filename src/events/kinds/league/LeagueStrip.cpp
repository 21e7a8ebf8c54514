#include "events/kinds/league/LeagueStrip.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/player/PlayerProfile.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events::league {

using runtime::Show;

// --- one player

void LeagueLevelGroup::Describe(Fields& f) {
    STORED(m_scoreText, m_positionText, m_nameText, m_avatar, m_stateSwitcher);
}

void LeagueLevelGroup::OnModelUpdate(const Ref<LeagueLevelGroupModel>& model) {
    m_scoreText->SetText(model->Score);
    m_positionText->SetText(model->PositionOneBased < 1 ? "" : std::to_string(model->PositionOneBased));
    m_nameText->SetText(model->Name);
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(model->IsPlayer ? m_playerProfile->GetPlayerAvatar()
                                                                      : model->Player.avatar);
    m_avatar->SetBadge(badge, New<records::BadgeDataExtra>(model->Player.avatarFrameType, model->Player.rankId, badge));
    m_stateSwitcher->ChangeState(model->IsPlayer ? "CurrentPlayer" : "OtherPlayer");
}

// --- the climb

Task<> LeaguesScrollingBarAnimator::ScrollToPositionAnimated(Rows rows, int current, int lastSeen, Action<int> onStep,
                                                             CancelToken ct) {
    constexpr float PULSE_SCALE = 1.1f, PULSE_SECONDS = 0.1f, MOST_SECONDS = 2;
    auto count = static_cast<int>(rows.size());
    if (current < 0 || lastSeen < 0 || current >= count || lastSeen >= count)
        co_return LogError("Invalid position values.");
    auto modelOf = [&](int index) { return rows[static_cast<std::size_t>(index)]->Model(); };
    // The popup stays open for the climb, so a long one must not keep the player waiting.
    float pause = std::min(static_cast<float>(m_animationSpeed) / 1000,
                           MOST_SECONDS / static_cast<float>(std::max(lastSeen - current, 1)));
    float pulseSeconds = std::min(PULSE_SECONDS, pause / 4);
    for (int place = lastSeen; place > current; --place) {
        co_await Delay(pause, ct);
        auto climber = modelOf(place), passed = modelOf(place - 1);
        std::swap(climber->PositionOneBased, passed->PositionOneBased);
        auto& row = rows[static_cast<std::size_t>(place - 1)];
        row->SetModel(climber);
        rows[static_cast<std::size_t>(place)]->SetModel(passed);

        auto pulse = GetSequence();
        pulse->Append(ScaleTo(row->Owner(), PULSE_SCALE, pulseSeconds));
        pulse->AppendCall([] { audio::Core::PostEvent("ui/leagues/slide"); });
        pulse->Append(ScaleTo(row->Owner(), 1, pulseSeconds));
        onStep(place - 1);
        co_await pulse->Done();
    }
}

// --- the strip

void LeaguesLevelCompleteScrollableBar::Describe(Fields& f) {
    ScrollableBarControl::Describe(f);
    STORED(m_levelGroupsHolder, m_scrollingBarAnimator, m_spinner);
}

void LeaguesLevelCompleteScrollableBar::OnAwake() {
    Show(m_spinner, !Model());
    SpringBackAfterDrags();
}

void LeaguesLevelCompleteScrollableBar::OnModelUpdate(const Ref<LeaderboardControlModel>& model) {
    if (!model || !model->Leaderboard) return;
    auto afterLevel = model.As<LeaguesLeaderboardLevelCompleteModel>();
    int current = model->PlayerPositionOneBased;
    int old = afterLevel ? std::max(afterLevel->PlayerOldPositionOneBased, current) : current;
    auto& players = model->Leaderboard->players;
    for (int index = 0; std::cmp_less(index, players.size()); ++index)
        ShowRow(index, players[static_cast<std::size_t>(index)], index + 1);
    LevelGroups.clear();
    for (std::size_t index = 0; index < m_rows.size(); ++index) {
        Show(m_rows[index], index < players.size());
        if (index < players.size()) LevelGroups.push_back(m_rows[index]->Owner());
    }
    m_moving = ShowPlaceAsync(old - 1, current - 1, OnModelTokenSource.Token());
    m_moving.Forget();
}

void LeaguesLevelCompleteScrollableBar::ShowRow(int index, const records::Player& player, int position) {
    if (std::cmp_greater_equal(index, m_rows.size())) {
        // The league may have gone since its banner was made.
        auto templates = m_provider->GetTemplates();
        if (!templates || !templates->m_leagueLevelGroupTemplate) return;
        auto original = templates->m_leagueLevelGroupTemplate->Find<LeagueLevelGroup>();
        m_rows.push_back(Instantiate(original, m_levelGroupsHolder, m_diContainer));
    }
    bool isPlayer = player.playerTag == m_playerProfile->GetPlayerTag();
    int score = isPlayer ? Model()->PlayerLocalScore : player.score;
    auto name = isPlayer ? m_playerProfile->GetPlayerName() : player.name;
    auto row = New<LeagueLevelGroupModel>();
    row->Score = score < 0 ? "" : std::to_string(score);
    row->Name = Trim(name).empty() ? ui::Localizer::Localize("NIMBRAPEAK/waitingPlayer")
                                   : data::StringUtils::ValidateString(name);
    row->PositionOneBased = position;
    row->IsPlayer = isPlayer;
    row->Player = player;
    m_rows[static_cast<std::size_t>(index)]->SetModel(row);
}

Task<> LeaguesLevelCompleteScrollableBar::ShowPlaceAsync(int old, int current, CancelToken ct) {
    co_await WaitUntil([this] { return Owner()->IsActive(); }, ct);  // The banner is hidden until it falls into view.
    for (int i = 0; i < 2; ++i) co_await NextFrame(ct);              // Until the layout has settled.
    Show(m_spinner, false);
    if (current < 0 || std::cmp_greater_equal(old, LevelGroups.size())) co_return;
    ScrollToLevelGroup(old);
    if (old == current) co_return;
    auto follow = [this](int place) { ScrollToLevelGroupSmooth(place, {}, 0.2f); };
    co_await m_scrollingBarAnimator->ScrollToPositionAnimated(m_rows, current, old, follow, ct);
}

COMPONENT(LeagueLevelGroup);
COMPONENT(LeaguesScrollingBarAnimator);
COMPONENT(LeaguesLevelCompleteScrollableBar);

}  // namespace game::events::league
