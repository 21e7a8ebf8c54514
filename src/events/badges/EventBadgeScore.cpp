// How an EventBadge shows a new score: its ring, its fliers, the floating text and the doubler's animation.
#include "audio/Core.h"
#include "audio/playback/PostResult.h"
#include "audio/radio/MusicAndAmbienceSettings.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"
#include "events/badges/EventBadge.h"
#include "events/badges/EventBadgeDecorators.h"
#include "events/badges/EventBadgeHandler.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/controls/TemplateHolders.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::events {

using std::to_string;

constexpr float TEXT_RISE = 35;  // The anchored height at which the floating texts end.

// The score and position that UpdateAndShowScore last stored for the event. The gap between this
// score and BadgeProgress is what the fliers still have to bring in.
EventBadge::ScoreAndPosition EventBadge::Shown(const Event& ev) const {
    return m_eventInMemoryCache->GetLastShownValues(ev.Id());
}

// The values are stored before the redraw. The decorators wait while fliers are in the air.
// OnFlierLanded lowers the count before it calls this, so the landing that brings the count to
// zero refreshes them.
void EventBadge::UpdateAndShowScore(const std::string& eventId, int score, int position) {
    m_eventInMemoryCache->SetLastShownValues(eventId, score, position);
    if (m_trophiesFlying <= 0) RefreshDecorators();
    OnEventUpdate();
}

// --- the ring

void EventBadge::UpdateProgressBar(int score, bool animate) {
    auto ev = m_currentEvent;
    if (!ev || !m_progressionFillIndicator) return;
    // An event that the manager no longer knows counts as completed, so its ring is hidden too.
    if (m_eventManager->IsEventCompleted(ev->Id(), /*valueIfNotFound=*/true) || ev->AllEventRewardsClaimed())
        return m_progressionFillIndicator->Owner()->Parent()->SetActive(false);
    // The score is capped for the text: 120 points of 100 read "100/100".
    if (HidesTimer() && m_progressText)
        m_progressText->SetText(to_string(std::min(score, ev->GetMaxScore())) + "/" + to_string(ev->GetMaxScore()));
    // The redraw of each second must not restart a fill that is on its way.
    if (animate && m_fillRoutine && score == m_lastUpdatedScore) return;

    // Maps the progress onto the part of the ring that may be filled. With 0.1 as empty and 0.9 as
    // full, a progress of 0.25 gives a fill of 0.3.
    float fill = std::lerp(m_emptyProgressFillValue, m_fullProgressFillValue, ev->GetProgressToNextReward(score));
    // Two fills must not write to the same ring, so the old one stops before the new fill or the
    // direct set.
    m_fillRoutine.Stop();
    if (animate)
        m_fillRoutine = StartRoutine(FillProgressBar(fill, m_lastUpdatedScore, score));
    else
        SetProgressBar(fill);
    // Set last, because FillProgressBar above needs the old score to tell whether a reward was
    // passed.
    m_lastUpdatedScore = score;
}

void EventBadge::SetProgressBar(float fill) { m_progressionFillIndicator->SetFillAmount(fill); }

// A fill that falls, or stays equal while the score changes, means that a reward was passed. With
// 0 as empty and 1 as full, going from 0.8 to 0.2 on a higher score first fills the ring to 1. The
// next redraw then finds a full ring, starts again at 0 and fills to 0.2. If the score fell, the
// ring simply runs back.
Routine EventBadge::FillProgressBar(float fill, int oldScore, int newScore) {
    float start = m_progressionFillIndicator->FillAmount();
    bool passedReward = fill < start || (fill == start && oldScore != newScore);
    if (passedReward && start >= m_fullProgressFillValue)
        start = m_emptyProgressFillValue;
    else if (passedReward && newScore > oldScore)
        fill = m_fullProgressFillValue;  // The next redraw starts the new turn.
    return FillRing(m_progressionFillIndicator, start, fill);
}

// --- the fliers

bool EventBadge::ShouldSpawnFliers(const Ref<Event>& ev) {
    // Fliers need a gap to close: the shown score must be at least 0 and below the progress. A
    // negative shown score or a progress above the maximum rules them out, and ShowFlyingTrophy
    // then sets the score directly.
    if (!ev) return false;
    int shown = Shown(*ev).score, progress = ev->BadgeProgress();
    return progress <= ev->GetMaxScore() && shown >= 0 && shown < progress && ev->ShowMetaFlyers();
}

bool EventBadge::HasPendingFliers() { return Owner()->IsActiveSelf() && ShouldSpawnFliers(m_currentEvent); }

// The callback runs at once if nothing flies, and otherwise after the wait. A badge that isn't
// showing keeps its old shown score, so its gap remains for a later call.
void EventBadge::UpdateTrophies(Action<> callback) {
    if (IsShowing() && ShowFlyingTrophy(m_currentEvent))
        WaitForFliersAsync(std::move(callback)).Forget();
    else if (callback)
        callback();
    m_readyToUpdateBadgeCTA = true;
}

// This is a task, because the badge stops its routines when its event ends, and the caller waits for the callback.
Task<> EventBadge::WaitForFliersAsync(Action<> callback) {
    // The wait ends after 1.5 seconds even if fliers are still in the air. They land later as
    // usual, but the caller isn't held up by them.
    for (float timeout = 1.5f; timeout > 0 && m_trophiesFlying > 0; timeout -= Time::Delta())
        co_await NextFrame(DestroyToken());
    if (callback) callback();
}

// Returns true if there are fliers to wait for, including those of an earlier call, which are not
// launched twice. Returns false once the score has been set without them.
bool EventBadge::ShowFlyingTrophy(const Ref<Event>& ev) {
    if (!ev) return false;
    if (m_trophiesFlying > 0) return true;
    if (!m_trophyFlier || !ShouldSpawnFliers(ev)) {
        UpdateAndShowScore(ev->Id(), ev->BadgeProgress(), ev->BadgePosition());
        return false;
    }
    m_fliersRoutine = StartRoutine(SpawnFliers(ev, Shown(*ev)));
    return true;
}

void EventBadge::CreateFlyingTrophy() {
    if (!m_currentEvent) return;
    // Moves the shown score to one below the progress, so that the gap is exactly one flier. With
    // a progress of 7, 6 is shown and the flier brings the 7th.
    UpdateAndShowScore(m_currentEvent->Id(), m_currentEvent->BadgeProgress() - 1, m_currentEvent->BadgePosition());
    ShowFlyingTrophy(m_currentEvent);
}

Routine EventBadge::SpawnFliers(Ref<Event> ev, ScoreAndPosition shown) {
    int target = ev->BadgeProgress(), count = target - shown.score, share = 1;
    // Halves the number of fliers until it is below the limit, and doubles what each one carries.
    // With a limit of 10, a gap of 25 becomes 12 and then 6 fliers, each worth 4. The lower bound
    // of 2 stops the halving at one flier; a limit of 0 would otherwise never end the loop.
    for (; count >= std::max(m_maxTokens, 2); count /= 2) share *= 2;
    if (!m_showMultipleFliers) count = std::min(count, 1);
    bool isSingle = count == 1;
    bool isDoubled = m_eventManager->HasDoubledOrMultipliedScoreAvailable(ev, /*levelCompleted=*/true,
                                                                          /*isMultiTokenLossAversion=*/false);
    // When the score is multiplied, the doubler's animation shows the gain instead of this text.
    if (!isDoubled)
        DisplayFloatingTokensScoreText(m_eventManager->RulesOf(*ev).FloatingScore(*ev, target - shown.score));

    m_flierAudioIndex = 0;
    for (int score = shown.score; count > 0;) {
        bool isLast = --count == 0;
        // The last flier lands on the target itself, which makes up for what the halving dropped.
        // From 0 to 25 the six fliers bring 4, 8, 12, 16, 20 and 25. A lone flier therefore
        // carries the whole gap.
        score = isLast ? target : std::min(target, score + share);
        LaunchFlier({ev, score, shown.position, isLast, m_flight}, isSingle);
        if (isDoubled) InitializeDoublerAnimation(ev);
        co_await Seconds(ui::RewardObjectFloater::WaitTimeBetweenFloaters);
    }
}

Ref<ui::RewardObjectFloater> EventBadge::CreateFlier(const Ref<Event>& ev) {
    Ref<Entity> parent = FlierConfig ? FlierConfig->FlierParent() : Owner();
    // The container for floating tokens wins over both other parents. It is switched on here
    // because it may be inactive.
    if (m_floatingTokensContainer) (parent = m_floatingTokensContainer)->SetActive(true);
    auto flier = Instantiate(m_trophyFlier, parent);
    flier->Owner()->SetName(m_trophyFlier->Owner()->Name());
    flier->Owner()->SetLastSibling();
    flier->OverrideSpeedMultiplier(3);
    if (m_tokenCurveConfig) flier->OverrideCurveConfig(m_tokenCurveConfig);
    // There is no haptic feedback once the event's rules say that it is full.
    flier->SetHapticFeedbackEnabled(!m_eventManager->RulesOf(*ev).IsFull(*ev));
    // The token's icon comes first, so that a skin need not know the names of the flier's objects.
    if (auto icon = m_eventManager->GetTokenIconSprite(ev, /*isFirstAttempt=*/false)) flier->SetImage(icon);
    if (auto skin = m_currentEventConfig ? m_currentEventConfig->Skin() : nullptr)
        skin->TrophyFlier.Apply(flier->Owner(), /*checkChildrenOfImages=*/true);
    return flier;
}

void EventBadge::LaunchFlier(const Landing& landing, bool isSingle) {
    constexpr float SPREAD = 0.1f, GROW_SECONDS = 0.3f, HOVER_SECONDS = 0.5f;
    auto flier = CreateFlier(landing.ev);
    auto onLanded = [self = Ref(this), landing] {
        if (self) self->OnFlierLanded(landing);
    };
    // Counted before the flier is sent off, so that the decrement in OnFlierLanded always has its
    // match.
    ++m_trophiesFlying;
    flier->DoBounceAppearance(GROW_SECONDS, 1);
    flier->SpawnInAnArea((m_trophyTarget ? m_trophyTarget : Owner())->Position(),
                         CalculateOffsetPosition(m_tokenIconOffset), isSingle ? 0 : SPREAD, onLanded, HOVER_SECONDS,
                         /*hapticsOnAppear=*/true);
}

void EventBadge::OnFlierLanded(const Landing& landing) {
    // A flier from before ForgetFliers carries an old flight number. Without this check it would
    // push the count below zero and could overwrite the final score.
    if (landing.flight != m_flight) return;
    --m_trophiesFlying;
    auto& ev = *landing.ev;
    ScoreAndPosition shown = Shown(ev);  // Fliers may overtake each other, and the shown score must not fall.
    // If the flier worth 8 lands before the one worth 4, the score stays at 8. The last flier sets
    // its score regardless, and only it brings the event's current position; the others keep the
    // one from their launch.
    if (landing.isLast || landing.score > shown.score)
        shown = {landing.score, landing.isLast ? ev.BadgePosition() : landing.position};
    UpdateAndShowScore(ev.Id(), shown.score, shown.position);
    PlayFlierSound();
    Bounce();
}

// Doesn't remove the fliers from the screen. The new flight number makes OnFlierLanded ignore them
// when they arrive.
void EventBadge::ForgetFliers() {
    m_trophiesFlying = 0;
    ++m_flight;
}

void EventBadge::FinishProgressAnimation() {
    // The launching routine stops first, or it would send more fliers under the new flight number
    // after the final score is shown.
    m_fliersRoutine.Stop();
    if (m_trophiesFlying > 0) {
        ForgetFliers();
        if (auto ev = m_currentEvent) UpdateAndShowScore(ev->Id(), ev->BadgeProgress(), ev->BadgePosition());
    }
    if (auto indicator = FlierConfig ? FlierConfig->DoubleEventTokensIndicator() : nullptr) indicator->SetActive(false);
    m_readyToUpdateBadgeCTA = true;
}

void EventBadge::PlayFlierSound() {
    auto settings = m_currentEventConfig ? m_currentEventConfig->GetAudioSettings() : nullptr;
    bool isCustom = settings && !settings->CustomEventTokenFlierAudioEvent.empty();
    auto sound = audio::Core::PostEvent(isCustom ? settings->CustomEventTokenFlierAudioEvent : "ui/ui_eventitem_gain");
    // The pitch rises with each landing, and SpawnFliers sets the index back to 0. With a step of
    // 50 cents, the first flier sounds unchanged and the third 100 cents higher.
    float cents = static_cast<float>(m_flierAudioIndex++) * FlierAudioPitchStepInCents;
    if (sound && cents > 0) sound->SetPitch(audio::Core::GetPitchFactorFromDeltaCents(cents));
}

void EventBadge::Bounce() {
    if (!m_mainElements) return;
    if (m_bounceSequence && m_bounceSequence->IsRunning()) {
        m_bounceSequence->Kill();
        // A punch that is cut short leaves the scale somewhere in between, and the next one would
        // build on it.
        m_mainElements->SetLocalScale(1);
    }
    m_bounceSequence = PunchScale(m_mainElements, {0.1f, 0.1f}, 0.2f);
    m_bounceSequence->SetEase(Ease::OutQuad);
}

// Offsets are given for the left column and mirrored for the right: (40, 10) becomes (-40, 10).
// Without a handler or a side, the offset is ignored.
Vec2 EventBadge::CalculateOffsetPosition(Vec2 offset) const {
    auto side = BadgeHandler ? BadgeHandler->Position() : BadgePosition::None;
    if (side == BadgePosition::None) return Owner()->Position();
    return Owner()->Position() + Vec2(side == BadgePosition::Left ? offset.x : -offset.x, offset.y);
}

// --- the texts

void EventBadge::DisplayFloatingTokensScoreText(int score) {
    auto text = m_floatingTokensScoreText;
    // A text that is still running is left to finish, so a second gain in that time gets no text
    // of its own.
    if (score < 1 || !text || (m_floatingTextSequence && m_floatingTextSequence->IsRunning())) return;
    auto label = text->Find<RichText>();
    if (!label)
        return LogError(
            "[EventBadge] RichText component not found on floating tokens score text object. "
            "Current Event: " +
            (m_currentEvent ? m_currentEvent->PlayerPrefsName() : "null"));
    label->SetText("+" + to_string(score));
    text->SetPosition(CalculateOffsetPosition(m_tokenTextOffset));
    // The last run faded the text to 0, so it must be made visible again.
    SetAlpha(*text, 1);
    text->SetActive(true);
    auto sequence = TweenSequence::Make(text);
    // The text stands still for one second, then rises and fades together during the next.
    sequence->AppendWait(1)->Append(AnchoredYTo(text, TEXT_RISE, 1))->Join(AlphaTo(text, 0, 1));
    sequence->OnComplete([text] { text->SetActive(false); });
    m_floatingTextSequence = sequence;
}

// Each landing shrinks this gap, so the doubler reads it right after a launch. It is at least 1,
// so that no text says "+0".
int EventBadge::Gained(const Event& ev) const { return std::max(1, ev.BadgeProgress() - Shown(ev).score); }

// A multiplier from the event's own rules takes precedence over the manager's.
int EventBadge::GetMultiplierToDisplay(const Ref<Event>& ev) {
    auto own = m_eventManager->RulesOf(*ev).ShownMultiplier(*ev, Gained(*ev));
    return own ? *own : m_eventManager->GetTokenMultiplier(ev, /*levelCompleted=*/true);
}

// The labels are reused, so the scale and alpha that the last animation left behind are reset.
// Without a place, the label stays where it is.
static Ref<Entity> PrepareHiddenText(const Ref<RichText>& label, const std::string& text, const Ref<Entity>& place) {
    label->SetText(text);
    label->Owner()->SetLocalScale(1);
    SetAlpha(*label->Owner(), 0);
    if (place) label->Owner()->SetPosition(place->Position());
    return label->Owner();
}

void EventBadge::InitializeDoublerAnimation(const Ref<Event>& ev) {
    // SpawnFliers calls this for each flier, but while a sequence is held, further calls do
    // nothing.
    if (m_doublerSequence || !m_initialTokens || !m_tokensMultiplier || !m_resultTexts) return;
    auto container = m_doublerIndicatorContainer;
    if (container) {
        container->SetActive(true);
        container->SetPosition(CalculateOffsetPosition(m_tokenTextOffset));  // One template serves both columns.
    }
    int multiplier = GetMultiplierToDisplay(ev), gained = Gained(*ev);
    // A gain of 10 with a multiplier of 2 reads "+5", "x2" and "+10". A multiplier of 0 would
    // divide by zero, so "+1" is shown as the base.
    int plain = multiplier == 0 ? 1 : std::max(1, gained / multiplier);
    auto base = PrepareHiddenText(m_initialTokens, "+" + to_string(plain), nullptr);
    auto factor = PrepareHiddenText(m_tokensMultiplier, "x" + to_string(multiplier), m_initialMultiplierTextTransform);
    auto result = PrepareHiddenText(m_resultTexts, "+" + to_string(gained), m_initialResultTextTransform);

    auto sequence = TweenSequence::Make(Owner());
    sequence->Append(AlphaTo(base, 1, 0.5f))->Join(AlphaTo(factor, 1, 0.5f));
    // The factor moves onto the base, and both shrink away while the result rises in their place
    // and then fades.
    sequence->Append(LocalMoveTo(factor, base->LocalPosition(), 0.2f));
    sequence->Append(ScaleTo(base, 0.0f, 0.5f))->Join(ScaleTo(factor, 0.0f, 0.5f));
    sequence->Join(AnchoredYTo(result, TEXT_RISE, 1))->Join(AlphaTo(result, 1, 1));
    sequence->Append(AlphaTo(result, 0, 1));
    if (container) sequence->OnComplete([container] { container->SetActive(false); });
    m_doublerSequence = sequence;
}

}  // namespace game::events
