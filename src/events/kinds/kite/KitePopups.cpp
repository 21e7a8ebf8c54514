/*
 * Runs three festival popups. The launch popup turns a score and a streak into a title, a kite and
 * sounds, then waits before sending a trophy from the score text to its target. The chest popup
 * adds a delayed announcement when the leaderboard has just opened, and the help popup records
 * that it was shown. Waiting work is tied to a cancel token, so it can be stopped before it
 * touches the popup again.
 */
#include "events/kinds/kite/KitePopups.h"

#include "engine/core/Random.h"
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "events/hub/EventManager.h"
#include "events/kinds/kite/KiteFestivalEvent.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/skins/EventSkin.h"
#include "shared/sound/sessions/KiteFestivalRadioSession.h"

namespace game::events::kite {

using runtime::Show;
using Sounds = sound::KiteFestivalRadioSession;

// The default argument lets a signal without data be sent by its type alone, as in Send<Signal>().
template <class TSignal> static void Send(const TSignal& signal = {}) { audio::RadioChannel<TSignal>::Send(signal); }

// --- the launch

void KiteFlyingPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_titleText, m_scoreAddedText, m_animator, m_lowStreakTitles, m_highStreakTitles, m_kiteAnimations,
           m_flyingTrophyTarget);
    f.Operation("ClosePopup", this, &KiteFlyingPopup::ClosePopup);
}

void KiteFlyingPopup::OnModelUpdate(const Ref<KiteFlyingPopupModel>& model) {
    constexpr int LONG_STREAK = 5;
    // Four wins still take a low title and five take a high one. The chosen list must not be
    // empty, because at() throws then.
    auto& titles = model->KitesCount < LONG_STREAK ? m_lowStreakTitles : m_highStreakTitles;
    m_titleText->SetKey(titles.at(Random::Shared().Range(0, static_cast<int>(titles.size()))).Value);
    m_scoreAddedText->SetText("+" + std::to_string(model->Score));
    m_animator->Play("ShowKite");

    // An earlier model may have left another kite showing.
    for (auto& kite : m_kiteAnimations) Show(kite, false);
    // Streak 1 takes the first kite, and longer streaks wrap around: with five kites, streak 7
    // gives 6 % 5 = 1, the second one. The max keeps a streak of 0 from becoming a huge unsigned
    // index. The list needs at least one kite, or the remainder divides by zero.
    auto kite = m_kiteAnimations.at(std::max(model->KitesCount - 1, 0) % m_kiteAnimations.size());
    Show(kite, true);
    // Copied out, so the callback below doesn't depend on the model.
    int count = model->KitesCount;
    kite->Set("Launch")->OnComplete([count] { Send(Sounds::OnKiteAnimationEnd{.KiteCount = count}); });
    kite->Queue("Idle", /*loop=*/true);
    Send(Sounds::OnKiteLaunch{.KiteCount = count});
    SendTrophyAsync(OnModelTokenSource.Token()).Forget();
}

// Without a skin, or with one that has no flier sprites, FloaterImage keeps its default. Both
// positions are read at the time of the call, so later movement doesn't change the flight.
Ref<records::TrophiesSpawnerData> TrophyFlight(const Ref<skins::EventSkin>& skin, const Ref<Entity>& from,
                                               const Ref<Entity>& to, int score) {
    auto flight = New<records::TrophiesSpawnerData>();
    if (skin && !skin->TrophyFlier.Sprites.empty()) flight->FloaterImage = skin->TrophyFlier.Sprites.front().Sprite;
    flight->Count = 1;
    flight->StartPos = from->Position();
    flight->TargetPos = to->Position();
    flight->ItemText = std::to_string(score);
    return flight;
}

Task<> KiteFlyingPopup::SendTrophyAsync(CancelToken ct) {
    // The event, the skin and the positions are looked up after this wait, so they are current
    // when the trophy leaves.
    co_await Delay(3, ct);
    auto evt = m_eventManager->GetCurrentEvent<KiteFestivalEvent>();
    auto skin = evt ? m_eventManager->GetEventSkin(evt) : nullptr;
    auto flight = TrophyFlight(skin, m_scoreAddedText->Owner(), m_flyingTrophyTarget, Model()->Score);
    flight->Parent = Owner();
    Send(Sounds::OnTrophyCollect());
    co_await m_flyingTrophiesSpawner->SpawnFliersAsync(flight, ct, /*clearPrevious=*/true);
}

void KiteFlyingPopup::ClosePopup() {
    if (!m_animator->IsPlaying("ShowKite")) Close();
}

// State 0 previews one win with 45 points and state 2 twelve wins with 540. From state 3 on it
// returns false, as there is nothing more to show.
bool KiteFlyingPopup::ShowPopupPreview(int state) {
    static constexpr int WINS[] = {1, 5, 12};
    if (state >= std::ssize(WINS)) return false;
    SetModel(New<KiteFlyingPopupModel>(KiteFlyingPopupModel{.Score = 45 * WINS[state], .KitesCount = WINS[state]}));
    return true;
}

COMPONENT(KiteFlyingPopup);

// --- a chest

void KiteFestivalChestPopup::Describe(Fields& f) {
    ChestReceivedPopup::Describe(f);
    STORED(m_leaderboardUnlockedText, m_textAnimations);
}

void KiteFestivalChestPopup::SetupChest(records::ChestType chestType, const Ref<records::Reward>& reward,
                                        bool leaderboardUnlocked, const Ref<Entity>& chestSourcePosition) {
    // The chest is set up in either case, with a null event. Only the announcement depends on
    // leaderboardUnlocked.
    Setup(chestType, reward, Ref<contracts::IEvent>(), chestSourcePosition);
    if (!leaderboardUnlocked) return;
    Send(Sounds::OnChestPopup());
    ShowUnlockAsync().Forget();
}

Task<> KiteFestivalChestPopup::ShowUnlockAsync() {
    // The destroy token ends the wait if the popup goes away first, so the text isn't touched
    // afterwards.
    co_await Delay(0.3f, DestroyToken());
    Show(m_leaderboardUnlockedText, true);
    for (auto& animation : m_textAnimations) animation->Play();
}

COMPONENT(KiteFestivalChestPopup);

// --- the help

void KiteFestivalInfoPopup::OnStart() {
    Popup::OnStart();
    // Recorded as soon as the help starts, not when the player closes it.
    m_kiteFestivalCoreEvent->SetTutorialShown();
}

COMPONENT(KiteFestivalInfoPopup);

}  // namespace game::events::kite
