#include "events/kinds/league/LeaguesEventBadge.h"

#include "audio/Core.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/kinds/league/LeaguesDataProvider.h"
#include "framework/data/StoredFields.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/ui/controls/TemplateHolders.h"
#include "shared/ui/floaters/TokenFloaters.h"

namespace game::events::league {

void LeaguesEventBadge::Describe(Fields& f) {
    EventBadge::Describe(f);
    STORED(m_midPointOverride);
}

void LeaguesEventBadge::OnEventUpdate() {
    auto ev = m_currentEvent;
    if (ev && Shown(*ev).score < 0)
        m_eventInMemoryCache->SetLastShownValues(ev->Id(), ev->BadgeProgress(), ev->BadgePosition());
}

bool LeaguesEventBadge::ShouldSpawnFliers(const Ref<Event>& ev) {
    return ev && Owner()->IsActive() && Shown(*ev).score < ev->Score() && ev->ShowMetaFlyers();
}

void LeaguesEventBadge::UpdateTrophies(Action<> callback) {
    if (ShowFlyingTrophy(m_currentEvent))
        WaitForFliersAsync(std::move(callback)).Forget();
    else if (callback)
        callback();
}

Task<> LeaguesEventBadge::WaitForFliersAsync(Action<> callback) {
    constexpr float MOST_SECONDS = 2.5f;
    for (float left = MOST_SECONDS; left > 0 && m_inFlight > 0; left -= Time::Delta())
        co_await NextFrame(DestroyToken());
    if (callback) callback();
}

bool LeaguesEventBadge::ShowFlyingTrophy(const Ref<Event>& ev) {
    if (!ev || !Owner()->IsActive()) return false;
    if (m_inFlight > 0) return true;
    auto templates = m_leaguesDataProvider->GetTemplates();
    auto token = templates ? templates->m_leaguesTokenFlyerTemplate : nullptr;
    m_flier = token ? token->Find<ui::LeaguesTokenFloater>() : nullptr;
    if (!m_flier || !FlierConfig || !ShouldSpawnFliers(ev)) {
        UpdateAndShowScore(ev->Id(), ev->Score(), ev->BadgePosition());
        return false;
    }
    StartRoutine(SpawnFliers(ev, Shown(*ev)));
    return true;
}

Routine LeaguesEventBadge::SpawnFliers(Ref<Event> ev, ScoreAndPosition shown) {
    constexpr int FEWER_THAN = 5;
    int count = ev->Score() - shown.score, share = 1;
    for (; count >= FEWER_THAN; count /= 2) share *= 2;
    for (int score = shown.score; count > 0;) {
        --count;
        score = count == 0 ? ev->Score() : std::min(ev->Score(), score + share);
        Launch({ev->Id(), score, count == 0 ? ev->BadgePosition() : shown.position}, count);
        co_await Seconds(ui::RewardObjectFloater::WaitTimeBetweenFloaters);
    }
}

void LeaguesEventBadge::Launch(const Landing& landing, int countAfterThis) {
    auto flier = Instantiate(m_flier, FlierConfig->FlierParent());
    flier->Owner()->SetName(m_flier->Owner()->Name());
    flier->Owner()->SetLastSibling();
    flier->Owner()->SetPosition(FlierConfig->TrophyStartPosition()->Position());
    flier->SetupMidPoint(m_midPointOverride);
    flier->SetHapticFeedbackEnabled(true);
    flier->OverrideSpeedMultiplier(countAfterThis < 3 ? 2 : 4);
    flier->SetSpawnAudioEvent("ui/leagues/token_move");
    flier->SetReachTargetAudioEvent("ui/leagues/token_collect");
    if (auto skin = m_currentEventConfig ? m_currentEventConfig->Skin() : nullptr)
        skin->TrophyFlier.Apply(flier->Owner(), /*checkChildrenOfImages=*/true);
    ++m_inFlight;
    auto onLanded = [self = Ref(this), landing] {
        if (!self) return;
        --self->m_inFlight;
        self->UpdateAndShowScore(landing.eventId, landing.score, landing.position);
        audio::Core::PostEvent("ui/ui_eventitem_gain");
    };
    flier->Init(Owner()->Position(), onLanded, /*useRealtime=*/true);
}

COMPONENT(LeaguesEventBadge);

}  // namespace game::events::league
