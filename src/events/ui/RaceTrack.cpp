#include "events/ui/RaceTrack.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/core/Random.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/records/Display.h"
#include "framework/data/JsonHelper.h"
#include "framework/data/ListExt.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events {
namespace {

using runtime::Show;

constexpr float BELOW_TRACK = -0.075f;

struct ScoreCollection {  // It is stored by the order of the racers, not by their ids.
    std::vector<int> scores;

    void Describe(Fields& f) { f("scores", scores); }
};

const char* KeyOf(RaceType type) { return type == RaceType::Team ? "TeamRace" : "PlayerRace"; }

}  // namespace

// --- One racer

void Racer::Describe(Fields& f) { STORED(m_racer, m_animation, m_score, m_badge, m_disableOnFinal); }

void Racer::OnEnabled() { MoveTo(BELOW_TRACK); }

void Racer::Init(const RacerData& racer, const BadgePressed& badgeCallback, int scoreMargin, bool showTargetScore) {
    Owner()->SetActive(true);
    m_racerItem = racer;
    m_scoreMargin = scoreMargin;
    m_showTargetScore = showTargetScore;
    ShowScore(racer.previousScore);
    if (racer.type == RaceType::Team) {
        m_badge->SetTeamBadge(racer.emblem);
    } else {
        auto badge = m_badgeSpriteMapping->GetPlayerBadge(racer.emblem);
        m_badge->SetBadge(badge, New<records::BadgeDataExtra>(racer.avatarFrameType, racer.rankId, badge));
        m_badge->SetNimbraPeakCrown(racer.nimbraPeakData.value_or(records::NimbraPeakPlayerData()));
    }
    MoveTo(0);
    for (auto& object : m_disableOnFinal) Show(object, true);
    if (m_animation) m_animation->SetLoop("", true);
    if (m_animation && m_animation->Play()) m_animation->SetTime(Random::Shared().Range(0.0f, m_animation->Length()));
    InitBadgeButton(badgeCallback);
}

void Racer::InitBadgeButton(const BadgePressed& badgeCallback) {
    auto button = Owner()->FindInChildren<Button>(Include::Inactive);
    if (!button) return;
    button->OnClick().Clear();
    button->OnClick().Add([badgeCallback, self = Weak<Racer>(Ref(this))] {
        if (auto racer = self.Lock(); racer && badgeCallback) badgeCallback(racer->m_racerItem.id, racer);
    });
}

void Racer::SetFinal() {
    if (m_animation) m_animation->SetLoop("", false);
    for (auto& object : m_disableOnFinal) Show(object, false);
}

void Racer::MoveTo(float height) {
    auto& rect = m_racer->Rect();
    rect.SetAnchors({0.5f, height}, {0.5f, height});
    rect.SetAnchoredPosition({});
}

void Racer::ShowScore(int score) {
    auto text = std::to_string(score);
    m_score->SetText(m_showTargetScore ? text + "/" + std::to_string(m_scoreMargin) : text);
}

float Racer::HeightOf(int score, int lowScore, int topScore, int scoreMargin) {
    if (scoreMargin >= topScore) return static_cast<float>(score) / static_cast<float>(std::max(scoreMargin, 1));
    if (topScore == lowScore) return 1;
    return static_cast<float>(score - lowScore) / static_cast<float>(topScore - lowScore);
}

void Racer::InitMovement(Climb climb) {
    MoveTo(0);
    m_climb.Stop();
    m_climb = StartRoutine(MoveToPosition(std::move(climb)));
}

Routine Racer::MoveToPosition(Climb climb) {
    float seconds = climb.seconds > 0 ? climb.seconds : 1;
    float target = HeightOf(m_racerItem.score, climb.lowScore, climb.topScore, m_scoreMargin);
    for (float time = 0; time <= seconds;) {
        time += Time::Delta();
        float share = time / seconds;
        auto gained = static_cast<float>(m_racerItem.score - m_racerItem.previousScore);
        ShowScore(m_racerItem.previousScore + static_cast<int>(Clamp01(share) * gained));
        MoveTo(target * Clamp01(climb.curve.Empty() ? share : climb.curve.Evaluate(share)));
        co_await Frames(1);
    }
    if (climb.onComplete) climb.onComplete(m_racerItem);
}

// --- A leader's row

void LeaderItem::Describe(Fields& f) { STORED(m_frameBadge, m_teamName, m_score, m_image); }

void LeaderItem::SetActive(bool isShown) const { Show(m_frameBadge->Owner()->Parent(), isShown); }

void LeaderItem::SetLeaderItem(const RacerData& leader, assets::BadgeSpriteMapping& badges, int targetScore,
                               Color background) const {
    SetActive(true);
    if (leader.type == RaceType::Team)
        m_frameBadge->SetTeamBadge(leader.emblem);
    else
        m_frameBadge->SetBadge(badges.GetPlayerBadge(leader.emblem));
    m_teamName->SetText(leader.name);
    m_score->SetText(std::to_string(leader.score) + (targetScore >= 2 ? "/" + std::to_string(targetScore) : ""));
    if (m_image) m_image->SetTint(background);
}

// --- The track

void RacerController::Describe(Fields& f) {
    STORED(m_serverProcess, m_raceContainer, m_racers, m_items, m_ownLeaderColor);
}

void RacerController::SetWaiting(bool isWaiting) {
    Show(m_serverProcess, isWaiting);
    Show(m_raceContainer, !isWaiting);
}

bool RacerController::Prepare(RaceSetup setup, int targetScore) {
    bool isWaiting = !setup.racers || setup.racers->empty();
    SetWaiting(isWaiting);
    if (isWaiting) return false;
    m_setup = std::move(setup);
    SetLeaderItems(targetScore);
    m_racerCollection = ReorderRacers(*m_setup.racers);
    return true;
}

void RacerController::InitRacers(RaceSetup setup) {
    if (!Prepare(std::move(setup), /*targetScore=*/-1)) return;
    PopulateCurrentWithPrevious();
    SetRacers(/*showTargetScore=*/false);
    InitRacerMovements();
    SaveCurrentData();
}

RacerList RacerController::ReorderRacers(RacerList racers) const {
    std::erase_if(racers, [](auto& racer) { return !racer.IsShown(); });
    std::ranges::sort(racers, {}, &RacerData::id);
    auto own = std::ranges::find_if(racers, [this](auto& racer) { return OwnRacerPredicate(racer); });
    if (own == racers.end())
        LogError("Could not find own racer in racer list");
    else
        std::rotate(racers.begin(), own, own + 1);
    return racers;
}

void RacerController::SetRacers(bool showTargetScore) {
    for (auto& slot : m_racers) Show(slot, false);
    for (std::size_t i = 0; i < std::min(m_racerCollection.size(), m_racers.size()); ++i)
        m_racers[i]->Init(m_racerCollection[i], m_setup.badgeCallback, m_setup.scoreMargin,
                          showTargetScore && OwnRacerPredicate(m_racerCollection[i]));
}

void RacerController::SetLeaderItems(int targetScore) {
    auto item = m_items.begin();
    for (auto& row : m_items) row.SetActive(false);
    for (auto& racer : *m_setup.racers)
        if (racer.IsShown() && item != m_items.end())
            (item++)->SetLeaderItem(racer, *m_badgeSpriteMapping, targetScore,
                                    OwnRacerPredicate(racer) ? m_ownLeaderColor : Color());
}

Racer::Climb RacerController::MakeClimb() const {
    auto [lowest, highest] = std::ranges::minmax_element(*m_setup.racers, {}, &RacerData::score);
    return {.lowScore = lowest->score, .topScore = highest->score, .seconds = m_setup.seconds, .curve = m_setup.curve};
}

void RacerController::InitRacerMovements() {
    if (m_racerCollection.empty()) return;
    auto climb = MakeClimb();
    for (auto& slot : m_racers)
        if (slot->Owner()->IsActive()) slot->InitMovement(climb);
    if (!m_setup.sound.empty()) audio::Core::PostEvent(m_setup.sound);
}

void RacerController::PopulateCurrentWithPrevious() {
    auto stored = m_userPrefs->GetString(KeyOf(m_setup.racers->front().type));
    auto shown = data::JsonHelper::DeserializeNoThrow<ScoreCollection>(stored).scores;
    for (std::size_t i = 0; i < m_racerCollection.size(); ++i)
        m_racerCollection[i].previousScore = data::ListExt::At(shown, static_cast<int>(i));
}

void RacerController::SaveCurrentData() {
    ScoreCollection current;
    for (auto& racer : m_racerCollection) current.scores.push_back(racer.score);
    m_userPrefs->SetString(KeyOf(m_setup.racers->front().type), ToJson(current));
}

void RacerController::ForgetScores(contracts::IUserPrefs& prefs, RaceType type) { prefs.DeleteKey(KeyOf(type)); }

COMPONENT(Racer);

}  // namespace game::events
