// The spin wheel of a flower's close-up. The event's manager draws the sector and pays for the spin; the wheel shows
// it, and then lets the play area show the new points.
//   m_wheel->Setup(Ref(this));      each time a flower is opened
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Component.h"
#include "shared/Forward.h"

namespace game::events {
class FlowerCoopEvent;
}

namespace game::events::flowercoop {

class FlowerCoopEventManager;
class FlowerCoopEventSpinWheelButton;
class FlowerCoopSpinAnimationConfig;
class FlowerCoopWheelSector;
class IFlowerCoopPlayArea;
class IFlowerCoopTutorial;

class FlowerCoopEventWheel : public Component {
public:
    struct VisitCounts {  // The play area reports them when the player leaves the flower.
        int TokensUsed = 0, MaxMultiplierUsed = 1, SpinsUsed = 0;
        bool AutoSpinUsed = false;
    };

    VisitCounts Visit;
    bool IsAutoSpinActivated = false;  // The player wants automatic spins, and has not stopped them.

    void Describe(Fields& f) override;
    void OnDisabled() override;

    void Setup(const Ref<IFlowerCoopPlayArea>& playArea);
    void SpinButtonClicked(Action<> onEndCallback);  // It is called if the spin ends normally.
    void AutoSpin();                                 // Spins on until the player, the tokens or the flower end it.
    void NextMultiplierClicked();
    void UpdateWheelUI();
    void ShowNoSpinsNotification();
    void SaveLocalMultiplier();  // Call it when the player leaves the flower.

    int MultiplierIndex() const { return m_multiplierIndex; }

    bool IsSpinning() const { return m_isSpinning; }

    bool HasEnoughTokens() const;
    Ref<FlowerCoopEvent> EventReference() const;

private:
    int Multiplier() const;
    int BestMultiplierIndex() const;  // The highest one that the tokens pay for, or 0.
    bool IsSuperSpin() const;
    bool IsInTutorial() const;
    bool HasTokensFor(int multiplier) const;

    void LoadMultiplier();
    void ShowMultiplier();
    void ShowTokens(bool isSuperSpin);
    void TurnIntoSuperWheel();
    void OnMultiplierTapped();
    void StopAutoSpin();
    Task<> ChangeToSuperWheelAsync();
    Task<> ShowNoticeAsync(Ref<ClipPlayer> notice, float seconds);
    Task<> OfferMultiplierAsync();

    Task<> SpinAsync(int sectorIndex, bool wasSuperSpin, Action<> onEndCallback);
    Task<> PlaySpinAsync(int sectorIndex, bool wasSuperSpin);
    Task<> BlurAsync(Ref<FlowerCoopSpinAnimationConfig> config);
    Ref<FlowerCoopSpinAnimationConfig> DrawSpinConfig() const;

    // --- authored
    Ref<IFlowerCoopTutorial> m_tutorialHandler;  // The wheel also works without one.
    Ref<ui::CompositeStateSwitcher> m_wheelStateSwitcher;
    Ref<Entity> m_wheelTransform, m_wheelImageTransform, m_hoseStartTransform;
    std::vector<Ref<FlowerCoopWheelSector>> m_wheelSectors;  // Counter-clockwise from the arrow.
    std::vector<Ref<FlowerCoopSpinAnimationConfig>> m_spinConfigs;
    Ref<CanvasGroup> m_blurred, m_sharpPegs;
    Ref<ClipPlayer> m_noSpinsWarning, m_multiplierOnSuperSpinWarning, m_superSpinChangeAnimation, m_multiplierTooltip;
    Ref<RichText> m_tokenCount;
    Ref<Entity> m_freeSpinLabel;  // It takes the place of the token count.
    Ref<ui::LocalizedRichText> m_multiplierText;
    Ref<Button> m_multiplierButton;
    Ref<ui::CompositeStateSwitcher> m_multiplierLooks;
    Ref<ParticleSystem> m_multiplierButtonParticles, m_scaleNumbersParticles;
    int m_multiplierTooltipTriggerAmount = 10;  // In tokens.
    float m_timeBetweenAutoSpins = 1;           // In seconds.
    Ref<FlowerCoopEventSpinWheelButton> m_spinButton;

    Ref<IFlowerCoopPlayArea> m_playArea;
    CancelSource m_cts;  // It is cancelled when the wheel is disabled.
    Ref<Tween> m_turning, m_nextAutoSpin;
    int m_multiplierIndex = -1;               // It is -1 until the first flower is opened.
    std::vector<int> m_superSpinMultipliers;  // The indexes by slot, which a waiting super spin keeps.
    bool m_isSpinning = false, m_isAutoSpinning = false, m_multiplierTooltipShown = false;

    Inject<FlowerCoopEventManager> m_flowerManager;
};

}  // namespace game::events::flowercoop
