/*
 * Plays a celebration once and then closes itself. OnStart hides the effects and the text and
 * starts AnimationRoutine, which waits for the animators, plays them and lets animation events
 * switch on the particles. The routine ends with the burst animation or, if the parameters allow
 * it, as soon as a key or touch is held. The world variant adds a name to the same flow.
 */
#include "shared/ui/popups/ChapterUnlockPopup.h"

#include "engine/core/Game.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IGameplayAudio.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::ui {

static const SkeletalGraphicAnimator::Animation StartAnimation{"Chapter Unlocked"}, TextStartAnimation{"Start2"};

void ChapterUnlockPopup::Describe(Fields& f) {
    SortedPopup::Describe(f);
    f("LevelEndBeginAnimation", m_levelEndBeginAnimation)("LevelEndText", m_levelEndText);
    STORED(m_particleFireBurst, m_particleLevelEndConfettiBurst, m_particleLevelEndConfetti, m_tapToContinue);
}

void ChapterUnlockPopup::OnStart() {
    for (auto& object :
         {m_tapToContinue, m_particleFireBurst, m_particleLevelEndConfettiBurst, m_particleLevelEndConfetti})
        object->SetActive(false);
    // The text is optional. A scale of zero hides it while its object stays active, and the
    // routine restores the scale when the text animation starts.
    if (m_levelEndText) m_levelEndText->Owner()->SetLocalScale(0);
    StartRoutine(AnimationRoutine());
}

Routine ChapterUnlockPopup::AnimationRoutine() {
    auto burst = m_levelEndBeginAnimation;
    while (!burst->HasInitialized() || (m_levelEndText && !m_levelEndText->HasInitialized())) co_await Frames();
    burst->SetAnimation(StartAnimation, 0, /*clearTracks=*/false);
    if (m_levelEndText) {
        m_levelEndText->Owner()->SetLocalScale(1);
        m_levelEndText->SetAnimation(TextStartAnimation, 0, /*clearTracks=*/false);
    }

    // Read once, so that the hint and the skip test in the loop below agree.
    bool allowSkip = m_gameParameters->Data()->tapToContinue;
    m_tapToContinue->SetActive(allowSkip);
    // The particles follow events in the burst animation, so their timing is set there and not in
    // this routine.
    burst->AddTrackEntryEventHandler("ParticleFireBurst", [this] { m_particleFireBurst->SetActive(true); });
    burst->AddTrackEntryEventHandler("ParticleLevelEndConfettiBurst", [this] {
        m_particleLevelEndConfettiBurst->SetActive(true);
        m_particleLevelEndConfetti->SetActive(true);
    });
    m_audioEventSystem->OnChapterUnlockPopupOpen();

    while (!burst->CurrentAnimationEnded() && !(allowSkip && data::InputBridge::AnyKeyOrTouchHeld())) co_await Frames();
    // Both the natural end and a skip come through here.
    m_tapToContinue->SetActive(false);
    burst->Owner()->SetActive(false);
    Close();
}

void WorldUnlockPopup::Describe(Fields& f) {
    ChapterUnlockPopup::Describe(f);
    f("m_worldNameText", m_worldNameText);
}

void WorldUnlockPopup::SetWorldName(const std::string& worldNameKey) { m_worldNameText->SetText(worldNameKey); }

COMPONENT(ChapterUnlockPopup);
COMPONENT(WorldUnlockPopup);

}  // namespace game::ui
