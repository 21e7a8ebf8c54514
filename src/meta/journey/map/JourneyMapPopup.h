// The full-screen map of all worlds. It borrows the play screen, so that the next level can be started from it.
// Its animated sequences are in JourneyMapSequences.cpp. However the map closes, their callback is called once.
#pragma once
#include "framework/signals/Disposables.h"
#include "framework/ui/popups/Popup.h"
#include "meta/journey/IJourneyMapUnlocks.h"
#include "meta/journey/map/JourneyMapList.h"
#include "shared/Forward.h"

namespace game::cutscenes {
class CutsceneManager;
}

namespace game::journey {

class JourneyMapPopup : public ui::Popup, public IJourneyMapUnlocks {
public:
    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnDestroyed() override;
    void Close() override;
    void BackButtonPress() override;

    // Without a play screen it looks for one. With a callback it plays the introduction.
    void Setup(const Ref<shell::PlayScreen>& playScreen, Action<> onOnboardingDone) override;
    void PlayChapterUnlock(const ChapterData& chapter, Action<> onComplete) override;
    void PlayWorldUnlock(const WorldData& world, const Ref<ProgressVisualisation>& row, bool endOfDots,
                         Action<> onComplete) override;
    void InfoButtonClicked();

protected:
    void OnDisappearing() override;
    void OnDisappeared() override;

private:
    void OnScrollStart(JourneyMapNavigation::JourneyMapScrollStartEvent& e);
    void OnScroll(JourneyMapNavigation::JourneyMapScrollEvent& e);
    void OnPopupOpened(const Ref<Popup>& popup);
    void OnZoomedIn();
    void ShowWorld(const WorldData& world);
    void BorrowPlayScreen(const Ref<shell::PlayScreen>& playScreen);
    void ShowPlayScreenExtras(bool visible);
    void Leave();

    // --- The sequences
    void Play(Routine sequence, Action<> onComplete);
    Routine RunToEnd(Routine sequence);
    void Finish();
    void SetBlocked(bool blocked);
    Routine Onboarding();
    Routine ChapterUnlockAnimationCoroutine(ChapterData chapter);
    Routine WorldUnlockAnimationCoroutine(WorldData world, Ref<ProgressVisualisation> row, bool endOfDots);
    Routine WalkToPortal(Ref<ChapterNode> birdsNode, Ref<ChapterNode> portalNode);
    Routine PlayCutscene(std::string bundleName, Action<> whileCovered);
    Routine PlayWorldStartAnimation(bool enterFromPortal);
    Routine WaitOrSkip(float timeToWait);

    Ref<JourneyMapHeader> m_journeyMapHeader;
    Ref<JourneyMapNavigation> m_journeyMapNavigation;
    Ref<JourneyMapList> m_mapList;
    Ref<ui::ZoomEffect> m_zoomEffect;
    Ref<Entity> m_playScreenParent, m_playButtonBackground, m_tapToSkip;
    Inject<JourneyManager> m_journey;
    Inject<cutscenes::CutsceneManager> m_cutscenes;
    Inject<contracts::ICoreProgress> m_progress;
    Inject<parameters::GameParametersBase> m_gameParameters;

    Ref<shell::PlayScreen> m_playScreen;
    Ref<Entity> m_playScreenOriginalParent;
    std::size_t m_playScreenSiblingIndex = 0;
    signals::CompositeDisposable m_subscriptions;
    RoutineHandle m_sequence;
    Action<> m_onComplete;
    Ref<Popup> m_blocker;
    bool m_skipped = false;  // The player has asked to skip the running sequence.
    bool m_hasLeft = false;
};

}  // namespace game::journey
