// The fourth booster slot of the play popup. It offers a booster for a video, or shows a sponsored one.
#pragma once
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class ILevelSummaryAnalyticsHandler;
}  // namespace game::contracts

namespace game::level {
class PreLevelChoice;
}

namespace game::hud {

// Once the popup has appeared, the row of boosters makes room and the slot grows in.
class ExtraBoosterSlot : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

protected:
    void OnPopupAppeared(Action<> action);
    void MoveRowAside();    // Moves it to where it stands without the slot.
    void PlaceRowAtOnce();  // Moves it to where it stands beside the slot.
    Routine SlideRowAndGrow();

    Ref<Image> m_buttonImage;
    Ref<Entity> m_particles;
    Inject<contracts::IBrandedSpellManager> m_brandedSpellManager;

private:
    Ref<Entity> m_preLevelBoostersContainer;
    float m_containerMoveAmount = 0;
    float m_containerScale = 1;  // The row shrinks to this, so that four slots fit.
};

class BoosterBrandedSpellButton : public ExtraBoosterSlot {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

private:
    void StartPopIn() { StartRoutine(PopIn()); }

    Routine PopIn();

    Ref<Image> m_boosterImage;
};

class BoosterAdButton : public ExtraBoosterSlot {
public:
    ENUM_MEMBER(Mode, Disabled, Revealed, Mystery)

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnPressed();

private:
    Mode ConfiguredMode() const;
    std::string Placement() const;
    bool IsOffered() const;
    bool IsSuperBombActive() const;
    void StartPopIn();
    Routine PopIn();

    void SetBoosterSpriteFromSkin();
    void ShowLook(bool isSelected);
    void PlayBoosterAnimation(bool isSelected);
    Routine AlreadySelectedFeedback();

    Task<> VideoRewardAsync(CancelToken ct);
    Action<> MakeRewardCallback();
    void CelebrateReward();

    Ref<Button> m_button;
    Ref<Image> m_mysteryImage;
    Ref<Puppet> m_boosterAnimation;
    std::vector<Ref<Entity>> m_tutorialContainers;  // The slot waits until these are gone.
    Ref<Sprite> m_buttonSelectedSprite, m_buttonUnselectedSprite;
    Ref<Entity> m_watchAdIcon, m_selectedIcon, m_freeText, m_freeBoostText;

    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
    Inject<level::PreLevelChoice> m_preLevelChoice;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::ILevelSummaryAnalyticsHandler> m_levelSummaryAnalyticsHandler;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;

    RoutineHandle m_alreadySelectedRoutine;
    bool m_isVideoRequested = false;  // A second tap must not ask for a second video.
};

}  // namespace game::hud
