// The animated sequences of the journey map: the introduction, a new chapter and a new world.
#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "framework/data/InputBridge.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/cutscenes/CutsceneManager.h"
#include "meta/journey/JourneyManager.h"
#include "meta/journey/JourneyPopups.h"
#include "meta/journey/ProgressVisualisation.h"
#include "meta/journey/map/JourneyMapPopup.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/sound/sessions/JourneyRadioSession.h"
#include "shared/ui/popups/ChapterUnlockPopup.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::journey {
namespace {

using Radio = sound::JourneyRadioSession;
using ui::PopupHost;

// The signal goes out default-constructed, so this suits sounds that need no parameters.
template <class Signal> void PlaySound() { audio::RadioChannel<Signal>::Send({}); }

// Logs an error if the map has no such node.
Ref<ChapterNode> RequireNode(const Ref<WorldMap>& map, const ChapterData& chapter, int offset, const std::string& role,
                             const std::string& whichMap = "current") {
    // A null map counts as a missing node, so callers need to test just the result.
    auto node = map ? map->GetNode(chapter, offset) : nullptr;
    if (!node) LogError(role + " node for chapter " + chapter.Id + " not found in " + whichMap + " world map.");
    return node;
}

// Looks once a frame. A null popup counts as closed and ends the wait at once.
Routine UntilClosed(Ref<ui::Popup> popup) {
    while (popup && !popup->IsClosed()) co_await Frames();
}

// Takes one second in all. Callers start the walk when it returns, so the birds move off with the
// sound.
Routine CheerAndSetOff(Ref<ChapterNode> birdsNode) {
    co_await Seconds(0.75f);
    birdsNode->PlayBirdsVictoryAnimation();
    co_await Seconds(0.25f);
    PlaySound<Radio::OnBirdsMove>();
}

// Both parts shrink together, and the second wait matches their 0.25 seconds, so they are gone
// when this returns.
Routine CollectReward(Ref<ChapterNode> node) {
    co_await Seconds(0.5f);
    for (auto& part : {node->ProgressTransform(), node->ChapterIconTransform()})
        ScaleTo(part, 0, 0.25f)->SetEase(Ease::InCubic);
    co_await Seconds(0.25f);
}

}  // namespace

// --- Running a sequence

void JourneyMapPopup::Play(Routine sequence, Action<> onComplete) {
    // Both members must be in place before the routine starts, since a sequence may give up
    // without waiting and go straight on to Finish.
    m_onComplete = std::move(onComplete);
    m_skipped = false;
    m_sequence = StartRoutine(RunToEnd(std::move(sequence)));
}

// Sequences leave with co_return when a map or node is missing. Wrapped like this, those early
// exits reach Finish too, so the callback still runs.
Routine JourneyMapPopup::RunToEnd(Routine sequence) {
    co_await std::move(sequence);
    Finish();
}

void JourneyMapPopup::Finish() {
    m_tapToSkip->SetActive(false);
    SetBlocked(false);
    // The member is emptied before the call. A second Finish then calls nothing, and a callback
    // that starts another sequence keeps the new callback it has set.
    if (auto onComplete = std::exchange(m_onComplete, {})) onComplete();
}

// Repeating a call with the same value changes nothing, because m_blocker tells whether the
// blocker is up. Helpers can therefore block again without stacking popups.
void JourneyMapPopup::SetBlocked(bool blocked) {
    if (blocked && !m_blocker) m_blocker = PopupHost::Show<ui::InputBlockerPopup>();
    if (!blocked && m_blocker) std::exchange(m_blocker, {})->CloseImmediate();
}

// A touch holds the wait at its end, so that it does not also press what comes next.
Routine JourneyMapPopup::WaitOrSkip(float timeToWait) {
    bool allowsSkip = m_gameParameters->Data()->tapToContinue;
    if (allowsSkip) m_tapToSkip->SetActive(true);
    // The comparison includes equality so that a held touch keeps the loop going. With a wait of
    // 0.75, a touch at 0.2 sets the timer to 0.75 each frame; the first frame after release brings
    // it to about 0.77 and ends the wait.
    for (float timer = 0; timer <= timeToWait;) {
        co_await Frames();
        timer += Time::UnscaledDelta();
        if (!allowsSkip || !data::InputBridge::AnyKeyOrTouchHeld()) continue;
        timer = timeToWait;
        m_skipped = true;
    }
}

Routine JourneyMapPopup::PlayCutscene(std::string bundleName, Action<> whileCovered) {
    // The callback shares this holder and does not refer to the coroutine's locals. It stays empty
    // until the cutscene reports, which is how the loop below knows that it is over.
    auto skipped = New<std::optional<bool>>();
    m_cutscenes->ShowCutscenePopup(bundleName, [skipped](bool wasSkipped) { *skipped = wasSkipped; });
    if (whileCovered) {
        // The second gives the cutscene time to cover the map. If it has already been skipped
        // there is nothing to wait for, but whileCovered must still run, as it switches the world.
        if (!skipped->value_or(false)) co_await Seconds(1);
        whileCovered();
    }
    while (!skipped->has_value()) co_await Frames();
    // Overwrites the flag, so a skipped cutscene makes the animation that follows start in its
    // skipped form.
    m_skipped = **skipped;
}

// --- The start of a world

Routine JourneyMapPopup::PlayWorldStartAnimation(bool enterFromPortal) {
    constexpr float OFF_SCREEN = 800;
    auto map = m_mapList->CurrentWorldMap();
    auto birdsNode = RequireNode(map, m_journey->GetCurrentChapter(), -1, "Birds");
    if (!birdsNode) co_return;
    SetBlocked(true);
    auto birds = birdsNode->BirdsTransform();
    // Read before the birds are moved, since both the tween and the skipped branch bring them back
    // to it.
    Vec2 restPosition = birds->LocalPosition();

    if (!m_skipped) {
        map->HideNodes();
        map->HidePortal();
        m_journeyMapNavigation->HideButtons();
        birds->SetLocalPosition(restPosition - Vec2(enterFromPortal ? 0 : OFF_SCREEN, 0));
        birds->SetLocalScale(0);
        co_await WaitOrSkip(0.75f);
    }
    // The flag goes in and comes back through the callback, so a touch while the nodes appear also
    // shortens the steps after them.
    co_await map->ShowNodesAnimation(m_skipped, [this](bool skipped) { m_skipped = skipped; });
    map->HighlightPortal();
    PlaySound<Radio::OnVortexOpen>();
    if (!m_skipped) co_await WaitOrSkip(1);

    birdsNode->PlayBirdsEnterAnimation(enterFromPortal);
    // Tested again because any wait above may have been skipped. The birds may then still be at
    // zero scale and off their place, so both are set directly.
    if (m_skipped) {
        birds->SetLocalScale(1);
        birds->SetLocalPosition(restPosition);
    } else {
        ScaleTo(birds, 1, 0.5f)->SetEase(Ease::OutCubic);
        LocalMoveTo(birds, restPosition, 1)->SetEase(Ease::OutQuad);
        co_await WaitOrSkip(1.5f);
    }
    StartRoutine(m_journeyMapNavigation->ShowButtons());
    m_tapToSkip->SetActive(false);
}

Routine JourneyMapPopup::Onboarding() {
    // The nodes are hidden behind the clouds, so that they do not flash up when those part.
    if (auto map = m_mapList->CurrentWorldMap()) map->HideNodes();
    co_await PlayCutscene("cutscene-insert-cloud", {});
    co_await PlayWorldStartAnimation(/*enterFromPortal=*/false);
    // The blocker goes before the introduction popup comes up, so that the player can use that
    // popup.
    SetBlocked(false);
    m_mapList->InstantiateNeighbours();
    auto intro = PopupHost::Show<JourneyIntroPopup>();
    Signals::Send(contracts::TutorialStepEvent{"MetaFeature", "VisualProgressionOnboardingComplete", 0});
    co_await UntilClosed(intro);
}

// --- A new chapter

void JourneyMapPopup::PlayChapterUnlock(const ChapterData& chapter, Action<> onComplete) {
    Play(ChapterUnlockAnimationCoroutine(chapter), std::move(onComplete));
}

// Replays the step to a chapter that is already current. The birds belong to the node before it
// and are drawn there, so they are first put back one node. For the first chapter of a world,
// offset -2 falls before the start node, so the sequence ends with an error and no animation.
Routine JourneyMapPopup::ChapterUnlockAnimationCoroutine(ChapterData chapter) {
    auto map = m_mapList->CurrentWorldMap();
    auto currentNode = RequireNode(map, chapter, 0, "Current chapter");
    auto birdsNode = currentNode ? RequireNode(map, chapter, -1, "Birds") : nullptr;
    auto behindNode = birdsNode ? RequireNode(map, chapter, -2, "Behind birds") : nullptr;
    if (!behindNode) co_return;
    SetBlocked(true);

    auto birds = birdsNode->BirdsTransform(), birdsParent = birds->Parent();
    // The target is given in the space of the node behind, where the birds are about to be
    // attached. With that node at y 100, the birds' node at y 300 and a resting height of 20, it
    // is 20 + 300 - 100 = 220.
    Vec2 end = behindNode->BirdsTransform()->LocalPosition() + birdsNode->Owner()->LocalPosition() -
               behindNode->Owner()->LocalPosition();
    birds->SetParent(behindNode->BirdsTransform()->Parent(), Keep::Local);
    birdsNode->ShowProgressFull();
    currentNode->ProgressTransform()->SetLocalScale(0);
    co_await CheerAndSetOff(birdsNode);
    LocalMoveTo(birds, end, 1.0f / 3)->SetEase(Ease::InOutCubic);
    co_await CollectReward(birdsNode);
    ScaleTo(currentNode->ProgressTransform(), 1, 0.5f)->SetEase(Ease::OutBounce);
    co_await Seconds(0.5f);
    // Back under their own node, keeping the place they have reached on screen.
    birds->SetParent(birdsParent, Keep::World);
    co_await MechanicUnlockPopup::Show(birdsNode->Chapter(), {});
}

// --- A new world

void JourneyMapPopup::PlayWorldUnlock(const WorldData& world, const Ref<ProgressVisualisation>& row, bool endOfDots,
                                      Action<> onComplete) {
    Play(WorldUnlockAnimationCoroutine(world, row, endOfDots), std::move(onComplete));
}

// A map of a completed world shows no birds, portal or progress, so all three are switched on
// before the walk.
Routine JourneyMapPopup::WalkToPortal(Ref<ChapterNode> birdsNode, Ref<ChapterNode> portalNode) {
    portalNode->ShowProgressFull();
    portalNode->ShowPortal(true);
    auto birds = birdsNode->BirdsTransform();
    birds->SetActive(true);
    co_await CheerAndSetOff(birdsNode);
    // Moves in world space, because the birds stay attached to their own node while they head for
    // another.
    MoveTo(birds, portalNode->BirdsTransform()->Position(), 1)->SetEase(Ease::InOutCubic);
    co_await CollectReward(portalNode);
    co_await MechanicUnlockPopup::Show(portalNode->Chapter(), {});
}

// The arguments are taken by value because the routine runs on after its caller has returned. It
// plays the end of the previous world, changes worlds behind a cutscene, then plays the start of
// the new one.
Routine JourneyMapPopup::WorldUnlockAnimationCoroutine(WorldData world, Ref<ProgressVisualisation> row,
                                                       bool endOfDots) {
    auto currentWorld = m_journey->GetCurrentWorld(), previousWorld = m_journey->GetWorldForNumber(world.Number - 1);
    auto previousMap = m_mapList->PreviousWorldMap();
    std::string both = ", world = " + world.Id + ", previousWorld = " + previousWorld.Id;
    if (world.Number != currentWorld.Number)
        co_return LogError("World mismatch, world = " + world.Id + ", currentWorld = " + currentWorld.Id);
    if (world.Number == previousWorld.Number) co_return LogError("Previous world should not match" + both);
    if (!previousMap) co_return LogError("Previous world map is null" + both);
    auto previousChapter = m_journey->GetPreviousChapter();
    auto portalNode = RequireNode(previousMap, previousChapter, 0, "Portal", "previous");
    auto birdsNode = portalNode ? RequireNode(previousMap, previousChapter, -1, "Birds", "previous") : nullptr;
    if (!birdsNode) co_return;

    SetBlocked(true);
    // Pages count from zero and worlds from one. When world 3 opens, this jumps to page 1 for
    // world 2, and the cutscene's callback scrolls on to page 2.
    m_journeyMapNavigation->ScrollImmediateTo(previousWorld.Number - 1);
    ShowWorld(previousWorld);
    m_journeyMapHeader->HideCompletedLabel();
    m_mapList->CurrentWorldMap()->HideNodes();
    m_journeyMapNavigation->HideButtons();
    co_await WalkToPortal(birdsNode, portalNode);
    if (row) co_await row->ShowJourneyRewards(endOfDots);
    co_await Seconds(1);

    PlaySound<Radio::OnVortexHighlight>();
    co_await previousMap->HighlightPortalCoroutine();
    co_await birdsNode->PlayBirdsVortexInAnimation();
    ScaleTo(portalNode->PortalTransform(), 0, 0.5f)->SetEase(Ease::InCubic);
    PlaySound<Radio::OnVortexClose>();
    co_await Seconds(1.5f);
    birdsNode->BirdsTransform()->SetActive(false);
    co_await PlayCutscene("cutscene-insert-vortex", [this, world] {
        m_journeyMapHeader->ShowCompletedLabel();
        m_journeyMapNavigation->Scroll(world.Number - 1);
        ShowWorld(world);
    });

    co_await PlayWorldStartAnimation(/*enterFromPortal=*/true);
    // A skip of the cutscene or of the start animation also leaves out the celebration.
    if (!m_skipped) {
        auto celebration = PopupHost::Show<ui::WorldUnlockPopup>();
        celebration->SetWorldName(m_journey->GetWorldVisualData(world.Id)->TitleLocalizationKey.Value);
        co_await UntilClosed(celebration);
    }
    // Gives the finished node its checkmark and badge back, which the portal had replaced.
    portalNode->ShowPortal(false);
}

}  // namespace game::journey
