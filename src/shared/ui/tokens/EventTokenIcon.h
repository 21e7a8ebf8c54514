// One token of a live event as the popups around a level show it: its picture, its amount, and the marks and timers
// that say that the amount is multiplied. The template is ui/frame/Token.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelCompleteHold.h"

namespace game::contracts {
class ILevelComplete;
}  // namespace game::contracts

namespace game::ui {

class TooltipControl;

class MultiplierIcon : public Component {  // The small badge that reads "x2".
public:
    void Describe(Fields& f) override;

    void Setup(int multiplier);
    void SetDoublerStyle();
    void SetGeneralMultiplierStyle();
    void SetLevelDifficultyBasedMultiplierStyle(records::DifficultyLabelType difficulty);

private:
    Ref<RichText> m_multiplierText;
    Ref<Image> m_backgroundImage;
    Ref<Sprite> m_generalMultiplierSprite, m_hardLevelMultiplierSprite, m_extremeLevelMultiplierSprite;
    Ref<Sprite> m_firstTryDoublerSprite;
};

class EventTokenIcon : public Component, public contracts::ILevelCompleteHold {
public:
    using LevelComplete = Ref<contracts::ILevelComplete>;

    struct EventTokenDetail {
        Ref<Sprite> TokenIcon{}, DoublerIcon{};
        bool ShowDoublerBackgroundAndUseDoublerStyleBlip = false, UseDifficultyBasedMultiplierStyle = false;
        bool FirstTryDoubler = false, ShowWagerTimer = false, AlwaysShowPrefix = false;
        int ChangedAmount = 0, TokenMultiplier = 0;
        std::string Prefix{}, ExtraTextOnTop{}, OverrideAmountText{}, Configuration{};
        records::DifficultyLabelType LevelDifficulty = records::DifficultyLabelType::Normal;
    };

    void Describe(Fields& f) override;  // It includes the operation OnDoublerClick.
    void OnDestroyed() override;

    // The duration is the seconds left of a running multiplier. With levelComplete, animations wait for its end.
    virtual void Setup(const EventTokenDetail& tokenDetail, double duration, int amount,
                       const LevelComplete& levelComplete, bool hideAmount);
    virtual void SetupLossAversion(const Ref<Sprite>& tokenIcon, int amount, bool isDoublerActive, bool firstTryDoubler,
                                   bool firstTryDoublerBackground, float overrideWidth, int tokenMultiplier);
    void SetupMultiTokenLossAversion(const EventTokenDetail& tokenDetail);

    void SetTokenIcon(const Ref<Sprite>& sprite);
    void SetAmountText(int amount, const std::string& prefix = "");
    void SetExtraMoves(bool active);  // Each call with true adds one to the shown amount.
    Ref<Sprite> IconSprite() const;
    void OnDoublerClick();
    void PlayDoublerAnimation(bool levelComplete);

    bool HoldsLevelComplete() const override { return bool(m_amountRoutine); }

private:
    void SetMultiplierItems(const EventTokenDetail& detail, bool showsMultiplier, bool hasDoublerLook);
    void SetTimers(const EventTokenDetail& detail, double duration);
    void ShowAmount(bool show);
    void OverrideAmount(const std::string& text, float size);
    void RunScoreDoubler();
    void RunScoreChangedAnimation();
    void SeasonPassMultiplierEnded();
    Routine ChangeAmount(int added, bool levelComplete);
    Routine PlayGainSound();

    Ref<Image> m_icon, m_iconDuplicate, m_doublerBg;
    Ref<RichText> m_amountText, m_changedAmountText;
    Ref<Entity> m_doubleScoreBackground, m_timesTwo, m_doublerInfoPopup;
    Ref<MultiplierIcon> m_multiplierIcon;
    Ref<ClipPlayer> m_animation;  // It has the clip "Multiply".
    std::string m_audioTrigger, m_configuration;
    Ref<EventTimer> m_seasonPassMultiplierTimer, m_wagerEventTimer;
    Ref<Sprite> m_doublerTimesTwoIcon;
    Ref<LocalizedRichText> m_extraText;
    float m_raisedOutline = 0.25f;  // The outline of an amount that has grown.

    int m_amount = 0, m_setupAmount = 0, m_changedAmount = 0, m_multiplier = 1;
    bool m_isDoubler = false, m_alwaysShowPrefix = false;
    float m_outline = 0;
    Color m_outlineColor;
    RoutineHandle m_amountRoutine;
    Token m_doublerCue, m_gainCue;
};

// A token with a button that opens the tooltip or the info popup of its event.
class EventTokenInteractableControl : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Setup(const records::TokenInfo& collectable, const Ref<contracts::ILevelComplete>& levelComplete,
               int levelDifficulty, bool multiTokenLossAversion);
    void OnButtonClicked();

    bool HasDoubler() const { return m_hasDoubler; }

    const Ref<ui::EventTokenIcon>& EventTokenIcon() const { return m_eventTokenIcon; }

private:
    Ref<Button> m_tooltipButton;
    Ref<TooltipControl> m_tooltipControl;
    Ref<ui::EventTokenIcon> m_eventTokenIcon;
    Inject<contracts::IPopupService> m_popupService;

    Ref<Entity> m_infoPopup;
    bool m_hasDoubler = false, m_hasTooltip = false;
};

}  // namespace game::ui
