/*
 * Moves Rusk along a row of dots towards a chest, and hands out the reward or unlocks the next
 * chapter when he gets there. At rest, Init places him on the dot that ShownDot gives. A landing
 * screen event starts RunStep, whose sequence compares that dot with the current progress and
 * calls Move if they differ. HandleChestFlows then chooses between chapter unlock and saga chest,
 * and ScrollDots begins the row anew. The file-wide s_lastShownRuskProgress carries the dot over
 * to the next instance, and m_moving keeps progress signals from restarting Init during a hop.
 */
#include "meta/journey/ProgressVisualisation.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/journey/DifficultyGlow.h"
#include "meta/journey/IJourneyMapUnlocks.h"
#include "meta/journey/JourneyManager.h"
#include "meta/rewards/RewardManager.h"
#include "meta/shell/screen/PlayButton.h"
#include "meta/shell/screen/PlayScreen.h"
#include "meta/shell/widgets/ProgressAnimator.h"
#include "server/http/Requests.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/skins/SeasonalSkin.h"
#include "shared/ui/popups/NoticePopups.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::journey {
namespace {

using records::Screens;
using ui::PopupHost;
using Animation = shell::ProgressAnimator::ProgressAnimationType;

// These are in seconds.
constexpr float HOP_DURATION = 0.3f, WAIT_BEFORE_HOP = 0.1f, WAIT_BEFORE_ANIMATION = 0.75f, WAIT_BEFORE_UNLOCK = 1.2f;
constexpr float LONGEST_WAIT_FOR_HOP = 3;

// Empty until a sequence has shown a dot, and again after ResetCache. While it is empty, ShownDot
// works the dot out from the progress.
std::optional<int> s_lastShownRuskProgress;

STATIC_RESET(ForgetShownProgress) { s_lastShownRuskProgress.reset(); }

void SetX(const Ref<Entity>& object, float x) {
    object->Rect().SetAnchoredPosition({x, object->Rect().AnchoredPosition().y});
}

// Calls start with a callback, and ends with the value that the callback gets.
template <class T, class F> Task<T> Answer(F start, CancelToken ct) {
    // The holder is shared with the callback by value, so a callback that comes after a cancelled
    // wait still writes to live memory. The optional tells an answer of false or null from no
    // answer yet.
    auto answer = New<std::optional<T>>();
    // The default value lets the same lambda serve as a callback without arguments. It then stores
    // false for bool, which still counts as an answer.
    start([answer](T value = {}) { *answer = value; });
    co_await WaitUntil([answer] { return answer->has_value(); }, ct);
    co_return **answer;
}

void InstallProgressStep(Container& c) {
    landing::BindSceneLocatorRule<ProgressVisualisation>(c, contracts::LandingScreenEventTypes::LevelRewardProgress);
}

}  // namespace

void ProgressVisualisation::ResetCache() { ForgetShownProgress(); }

void ProgressVisualisation::Describe(Fields& f) {
    STORED(m_dots, m_rusk, m_chest, m_rewardChestImage, m_trail, m_ruskAnimation);
    STORED(m_scrollDuration, m_treasureDuration, m_moveLerpCurve);
}

void ProgressVisualisation::OnAwake() {
    m_playScreen = Owner()->FindInParents<shell::PlayScreen>();
    if (!m_playScreen) return;
    // The button may be inactive at this time, so inactive children are searched too.
    m_playButton = m_playScreen->Owner()->FindInChildren<shell::PlayButton>(Include::Inactive);
    m_difficultyGlow = m_playButton->Find<DifficultyGlow>();
}

void ProgressVisualisation::OnStart() {
    // The signal reports only changes, so the first placement is asked for here.
    OnProgressChanged();
    // The way from the splash screen reads no level ahead, and the play button needs its difficulty.
    if (m_difficultyGlow && !LaunchesPeak() && !m_coreManager->LoadedLevelInfo())
        m_coreManager->LoadLevelInfoAsync(m_progress->CurrentLevelNumber(), {}, "ProgressVisualisation").Forget();
}

void ProgressVisualisation::OnEnabled() {
    Signals::Connect<contracts::InventoryProgressChangedEvent>(this, &ProgressVisualisation::OnProgressChanged);
}

void ProgressVisualisation::OnDisabled() {
    Signals::Disconnect<contracts::InventoryProgressChangedEvent>(this, &ProgressVisualisation::OnProgressChanged);
}

void ProgressVisualisation::OnDestroyed() {
    // A destroyed row cancels its waiting tasks before they reach their own UnblockInput, so the
    // blocker must be closed here.
    UnblockInput();
    SceneBehaviour::OnDestroyed();
}

// --- The row at rest

float ProgressVisualisation::DotX(int index) const {
    // Gives the centre of a dot, counted from the index and not from the dot's present position,
    // so it holds while the dots scroll. With dots 100 wide, index 2 gives 250. All dots are taken
    // to be as wide as the first, and m_dots must not be empty.
    return (static_cast<float>(std::clamp(index, 0, LastDot())) + 0.5f) * m_dots.front()->Rect().Size().x;
}

// A remembered dot wins over the calculated one. Otherwise, with LastDot at 5, a first screen
// after a won level turns progress 3 into 2, and progress 0 into 4, the last dot before the chest.
int ProgressVisualisation::ShownDot() {
    int dot = m_rewards->CurrentSagaRewardProgress();
    // The first screen of a run may follow a won level, and then starts one dot back.
    if (!m_hasShownWin && m_coreManager->ExitScreen() == Screens::completed && m_progress->CurrentSagaLevel() > 1)
        dot = dot > 0 ? dot - 1 : LastDot() - 1;
    return std::clamp(s_lastShownRuskProgress.value_or(dot), 0, LastDot());
}

bool ProgressVisualisation::LaunchesPeak() const {
    return m_gameModes->DefaultLaunchMode() == records::LevelType::NimbraPeak;
}

void ProgressVisualisation::OnProgressChanged() {
    // During a hop, a restarted Init would put Rusk back on a resting place. At other times the
    // running Init is replaced, so that two never compete.
    if (m_moving || m_dots.empty()) return;
    m_init.Stop();
    m_init = StartRoutine(Init());
}

Routine ProgressVisualisation::Init() {
    int shown = ShownDot(), current = m_rewards->CurrentSagaRewardProgress();
    // A hop is due if progress has grown, or if it has wrapped to 0 from the dot before the chest.
    // With LastDot at 5, 2 to 3 and 4 to 0 are due, but 3 to 1 is not. Until the hop, the button
    // shows the level before the current one.
    bool isHopDue = shown < current || (current == 0 && shown == LastDot() - 1);
    ShowLevel(m_progress->CurrentLevelNumber() - (isHopDue ? 1 : 0), /*effects=*/false);
    UpdateChestImage();
    PlaceRusk(DotX(shown));
    while (!m_ruskAnimation->HasInitialized()) co_await Frames();
    // Init may run many times, but the skin is applied once, and only after the animation is
    // ready.
    if (!std::exchange(m_isSkinSet, true))
        skins::SeasonalSkinHelper::ApplyProgressRuskSkin(m_ruskAnimation->Find<Puppet>());

    co_await Seconds(WAIT_BEFORE_ANIMATION);
    Screens exit = m_coreManager->ExitScreen();
    // A failed level plays nothing, a completed one celebrates, and any other exit greets.
    if (exit != Screens::failed)
        m_ruskAnimation->Play(exit == Screens::completed ? Animation::celebrate : Animation::greet, /*clear=*/true);

    // With a slow network, the hop waits for the server. The won level must not look lost meanwhile.
    if (!isHopDue) co_return;
    // Move stops this routine, so the next line is reached only if no hop has begun by then.
    co_await Seconds(LONGEST_WAIT_FOR_HOP);
    ShowLevel(m_progress->CurrentLevelNumber(), /*effects=*/false);
}

void ProgressVisualisation::ShowLevel(int level, bool effects) {
    if (m_playButton) m_playButton->UpdateLevelNumber(level, effects);
    if (m_difficultyGlow) m_difficultyGlow->UpdateLevelNumber(level);
}

void ProgressVisualisation::PlaceRusk(float x) {
    SetX(m_rusk, x);
    // The trail is filled to the same point as a share of the row's width: x of 250 in a row of
    // 1000 gives 0.25.
    m_trail->SetFillAmount(x / Owner()->Rect().Size().x);
}

void ProgressVisualisation::UpdateChestImage() {
    if (!m_journey->IsFeatureEnabled()) return;
    // Until Rusk has left the last dot before the chest, the chest is that of the finished chapter.
    bool isFinished = ShownDot() == LastDot() - 1 && m_rewards->CurrentSagaRewardProgress() == 0;
    // With the wrap still to be shown at level 21, the chapter of level 20 supplies the icon. An
    // id without an icon keeps the present image.
    auto chapter = m_journey->GetChapterForLevel(m_progress->CurrentLevelNumber() - (isFinished ? 1 : 0));
    if (auto icon = m_sprites->GetRewardIcon(chapter.RewardId)) m_rewardChestImage->SetSprite(icon);
}

// --- The hop

void ProgressVisualisation::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    RunStep(evt).Forget();
}

Task<> ProgressVisualisation::RunStep(Ref<contracts::LandingScreenEvent> evt) {
    auto sequence = LevelRewardProgressSequence();
    co_await Logged(sequence);
    // Move and the chest flows reset these only on their normal way out. After a sequence that
    // ended early, progress signals would stay ignored and input blocked without these two lines.
    m_moving = false;
    UnblockInput();
    if (m_playScreen && sequence.Status() == TaskStatus::Succeeded)
        m_playScreen->SetLevelScreen(LaunchesPeak(), /*isFromCreation=*/false);
    // The event is completed on each path that gets here, even if the sequence returned at once
    // because the row is inactive or has no dots.
    evt->Complete(/*popupOpened=*/false);
}

Task<> ProgressVisualisation::LevelRewardProgressSequence() {
    if (!Owner()->IsActive() || m_dots.empty()) co_return;
    int shown = ShownDot(), current = m_rewards->CurrentSagaRewardProgress();
    // ShownDot must be read before this line, since it returns the new dot from here on. For the
    // same reason, UpdateChestImage picks the new chapter's icon after the chest flow.
    s_lastShownRuskProgress = current;
    m_hasShownWin = true;  // A new login on this screen forgets the dot, but must not take the level back.
    if (shown != current) {
        // Progress has wrapped to 0 here, but Rusk first goes forward to the last dot, at the
        // chest. ScrollDots then brings him back to the start.
        bool endOfDots = shown == LastDot() - 1;
        co_await Move(DotX(shown), DotX(endOfDots ? LastDot() : current), endOfDots);
    } else if (m_rewards->IsSagaProgressRewardAvailable()) {
        co_await HandleChestFlows(/*endOfDots=*/false);
    }
}

// Calls show with the elapsed share once a frame, and ends with exactly 1. One second in frames of
// 0.25 s gives 0.25, 0.5, 0.75 and 1. A duration of zero skips the loop, so there is no division
// by zero.
Task<> ProgressVisualisation::Animate(float seconds, Action<float> show) {
    for (float elapsed = Time::Delta(); elapsed < seconds; elapsed += Time::Delta()) {
        show(elapsed / seconds);
        co_await NextFrame(DestroyToken());
    }
    show(1);
}

Task<> ProgressVisualisation::Move(float startX, float endX, bool endOfDots) {
    // The flag is set before the first wait, so that a progress signal cannot start Init again.
    // Stopping Init also drops its delayed level change.
    m_moving = true;
    m_init.Stop();
    co_await Delay(WAIT_BEFORE_HOP, DestroyToken());
    m_ruskAnimation->Play(Animation::move, /*clear=*/true);
    audio::Core::PostEvent("ui/ui_progress_jump");
    Signals::Send<RuskHopStartEvent>();
    co_await Animate(HOP_DURATION, [=, this](float time) {
        // The clamp keeps a curve that overshoots from carrying Rusk past either end.
        PlaceRusk(std::lerp(startX, endX, std::clamp(m_moveLerpCurve.Evaluate(time), 0.f, 1.f)));
    });
    PlaceRusk(endX);

    // The chest is dealt with while Rusk stands at it. Only then may the dots scroll, which also
    // shows a hidden chest again.
    co_await HandleChestFlows(endOfDots);
    if (endOfDots) co_await ScrollDots();
    m_ruskAnimation->Play(endOfDots ? Animation::celebrate : Animation::idle, /*clear=*/true);
    ShowLevel(m_progress->CurrentLevelNumber(), /*effects=*/true);
    m_moving = false;
    Signals::Send<RuskHopEndEvent>();
}

// The dots slide left until the last one is where the first was. It carries Rusk along.
Task<> ProgressVisualisation::ScrollDots() {
    float width = DotX(LastDot()) - DotX(0);
    // The first dot is hidden because the last one arrives at its place.
    m_dots.front()->SetActive(false);
    co_await Animate(m_scrollDuration, [=, this](float time) {
        for (int i = 1; i <= LastDot(); ++i) {
            // A dot that passes the first place comes back in on the right. With six dots 100
            // wide, the width is 500: halfway, dot 1 is at 150 - 250 = -100 and is drawn at 400.
            // At the end, dots 1 to 4 are back in their own places and dot 5 is at 50.
            float x = DotX(i) - width * time;
            SetX(m_dots[static_cast<std::size_t>(i)], x < DotX(0) ? x + width : x);
        }
        PlaceRusk(DotX(LastDot()) - width * time);
    });
    m_chest->SetActive(true);
    m_dots.front()->SetActive(true);
    // The last dot now covers the first place, so putting the dots back in order does not show as
    // a jump.
    for (int i = 0; auto& dot : m_dots) SetX(dot, DotX(i++));
    PlaceRusk(DotX(m_rewards->CurrentSagaRewardProgress()));
}

// --- The chest

Task<> ProgressVisualisation::HandleChestFlows(bool endOfDots) {
    auto chapter = m_journey->GetCurrentChapter();
    if (m_journey->IsFeatureEnabled() && chapter.StartLevel == m_progress->CurrentSagaLevel()) {
        // After a chapter whose reward was a reward level, there is neither an unlock nor a chest
        // here, and only the image changes.
        if (m_journey->GetPreviousChapter().RewardId != ChapterData::REWARD_LEVEL_REWARD_ID)
            co_await UnlockChapter(chapter, endOfDots);
    } else if (m_rewards->IsSagaProgressRewardAvailable()) {
        co_await ShowSagaChestReward(endOfDots);
    }
    UpdateChestImage();
}

Task<> ProgressVisualisation::UnlockChapter(ChapterData chapter, bool endOfDots) {
    auto world = m_journey->GetWorldForLevel(chapter.StartLevel);
    bool opensWorld = world.StartChapter == chapter.Number;
    bool participatesInPeak = LaunchesPeak() && m_peak->HasLevelContentForEvent();
    // The wait must come before BlockInput, because the blocker is a popup too.
    co_await WaitUntil([] { return !PopupHost::AnyPopupVisible(); }, DestroyToken());
    BlockInput();
    co_await DelayReal(WAIT_BEFORE_UNLOCK, DestroyToken());
    UnblockInput();

    // The first chapter of a world always asks for the map. Other chapters do so unless the rules
    // limit the map to world unlocks. Without a map, the rewards are shown directly.
    bool wantsMap = opensWorld || !m_chapters->Data().ShowJourneyMapOnlyOnWorldUnlock;
    auto map = wantsMap ? PopupHost::Show<contracts::IJourneyMapPopup>().As<IJourneyMapUnlocks>() : nullptr;
    if (!map) co_return co_await ShowJourneyRewards(endOfDots);

    map->Setup(m_playScreen, {});
    ShowLevel(m_progress->CurrentLevelNumber(), /*effects=*/false);  // The map shows the play button.
    if (opensWorld) {
        // The map gets this row and shows the rewards through it, so ShowJourneyRewards is called
        // only in the other branch. The bool carries no meaning; it just marks that the animation
        // has ended.
        co_await Answer<bool>([&](Action<> done) { map->PlayWorldUnlock(world, this, endOfDots, done); },
                              DestroyToken());
    } else {
        co_await Answer<bool>([&](Action<> done) { map->PlayChapterUnlock(chapter, done); }, DestroyToken());
        co_await ShowJourneyRewards(endOfDots);
    }
    if (!participatesInPeak) m_playScreen->SetLevelScreen(/*isInNimbraPeak=*/false, /*isFromCreation=*/false);
}

Task<> ProgressVisualisation::ShowJourneyRewards(bool endOfDots) {
    if (!m_rewards->IsSagaProgressRewardAvailable()) co_return;
    BlockInput();
    // The count is taken after BlockInput, so the blocker and an open map belong to the base. If
    // that makes two and the reward opens a third popup, the wait lasts until two are left.
    int popups = PopupHost::VisiblePopupCount();
    co_await ShowSagaChestReward(endOfDots);
    co_await WaitUntil([popups] { return PopupHost::VisiblePopupCount() <= popups; }, DestroyToken());
    UnblockInput();
}

Task<> ProgressVisualisation::ShowSagaChestReward(bool endOfDots) {
    co_await Delay(m_treasureDuration, DestroyToken());
    // ScrollDots shows the chest again, and it runs only at the end of the dots. Otherwise the
    // chest must stay visible.
    if (endOfDots) m_chest->SetActive(false);
    Ref<ui::SpinnerPopup> spinner;
    auto ask = [&](Action<Ref<records::Reward>> onReward) {
        if (m_rewards->GetReward(records::InventoryItemBundleSourceType::SagaProgress, "\"chapterId\"", onReward,
                                 server::RequestType::Mandatory))
            spinner = PopupHost::Show<ui::SpinnerPopup>("");
    };
    // A null reward is an answer too, so the wait ends, the spinner closes, and the flow stops a
    // few lines below.
    auto reward = co_await Answer<Ref<records::Reward>>(ask, DestroyToken());
    if (spinner) spinner->Close();
    m_ruskAnimation->Play(Animation::treasure, /*clear=*/true);
    if (!reward) co_return;

    // A chest type that came with the reward is kept. Otherwise it is that of the chapter just
    // finished, found through the level before the current one: reward id 3 gives
    // ChapterCompletionChestMedium.
    if (m_journey->IsFeatureEnabled() && reward->chestType.empty())
        reward->chestType = JourneySpriteMapping::GetChestType(
            m_journey->GetChapterForLevel(m_progress->CurrentLevelNumber() - 1).RewardId);
    auto open = [&](Action<bool> onFinished) {
        m_rewards->ApplySagaReward(reward, onFinished, m_rewardChestImage->Owner());
    };
    if (co_await Answer<bool>(open, DestroyToken())) m_ruskAnimation->Play(Animation::treasure, /*clear=*/true);
}

// At most one blocker is held, so a repeated call opens no second one.
void ProgressVisualisation::BlockInput() {
    if (!m_blocker) m_blocker = PopupHost::Show<ui::InputBlockerPopup>();
}

void ProgressVisualisation::UnblockInput() {
    // The field is emptied before the blocker closes, so a further call does nothing. RunStep and
    // OnDestroyed can therefore call it at any time.
    if (auto blocker = std::exchange(m_blocker, {})) blocker->CloseImmediate();
}

COMPONENT(ProgressVisualisation);
INSTALLER("App", InstallProgressStep);

}  // namespace game::journey
