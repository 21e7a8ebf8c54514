// The big button of the play screen. It opens the play popup, or the lives offer if the player has no lives.
#pragma once
#include "engine/scene/Component.h"
#include "framework/ui/popups/ViewType.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::contracts {
class ILevelLibrary;
}

namespace game::shell {

class PlayButtonBase : public Component, public contracts::IAutoPlayButton {
public:
    // While a level reward waits to be shown, taps are ignored until there have been this many.
    static constexpr int MaxPlayButtonClickBlockedOnLevelReward = 5;

    void Describe(Fields& f) override;

    void OpenPlayPopup() { OpenPlayPopupOf(PopupType(), /*isAutoTrigger=*/false, ""); }

    void AutoOpenPlayPopup(const std::string& trigger) override {
        OpenPlayPopupOf(PopupType(), /*isAutoTrigger=*/true, trigger);
    }

protected:
    virtual ui::ViewType PopupType() const = 0;

    virtual void OnBeforeOpenPlayPopup() {}

    virtual bool HasLevelToPlay() { return true; }

private:
    void OpenPlayPopupOf(ui::ViewType type, bool isAutoTrigger, const std::string& trigger);

    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<bases::RewardManagerBase> m_rewardManager;
    int m_playButtonClickBlockedCounter = 0;
};

class PlayButton : public PlayButtonBase {
public:
    void Describe(Fields& f) override;

    void OnAwake() override { OnBeforeOpenPlayPopup(); }

    void TrySetLevelNumber(int level);
    void UpdateLevelNumber(int level, bool effects);

protected:
    ui::ViewType PopupType() const override;
    void OnBeforeOpenPlayPopup() override;
    bool HasLevelToPlay() override;

private:
    bool Exists(int level);

    Ref<ui::LocalizedRichText> m_localizedText;
    Ref<ParticleSystem> m_levelChangeParticles;
    Inject<contracts::ICoreProgress> m_progress;
    Inject<contracts::ILevelLibrary> m_levels;
};

}  // namespace game::shell
