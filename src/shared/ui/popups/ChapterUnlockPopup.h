// The short celebrations of a new chapter and of a new world. They close by themselves.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"

namespace game::contracts {
class IAudioEventSystem;
}

namespace game::ui {

class ChapterUnlockPopup : public SortedPopup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

    void BackButtonPress() override {}

private:
    Routine AnimationRoutine();

    Ref<SkeletalGraphicAnimator> m_levelEndBeginAnimation, m_levelEndText;
    Ref<Entity> m_particleFireBurst, m_particleLevelEndConfettiBurst, m_particleLevelEndConfetti, m_tapToContinue;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IAudioEventSystem> m_audioEventSystem;
};

class WorldUnlockPopup : public ChapterUnlockPopup {
public:
    void Describe(Fields& f) override;
    void SetWorldName(const std::string& worldNameKey);

private:
    Ref<LocalizedRichText> m_worldNameText;
};

}  // namespace game::ui
