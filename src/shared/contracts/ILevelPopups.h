// The popups around a level.
#pragma once
#include "engine/core/Math.h"
#include "engine/core/Task.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/ScreenEnums.h"
#include "framework/ui/popups/IPopup.h"
#include "shared/Forward.h"

namespace game {
struct Pointer;
}

namespace game::contracts {

class ILossAversionFlowHandler;

// Covers the screen while one scene replaces another. The scene that is left opens it, and the next one closes it.
class ILevelTransitionPopup : public virtual ui::IPopup {
public:
    virtual void SetSource(records::TransitionSource source) = 0;  // Says which screen is being left or entered.
    virtual void SetupRewardLevel() = 0;
    virtual void Open(Action<> callback) = 0;  // Calls back when the screen is covered, or at once if it already is.
    using IPopup::Close;
    virtual void Close(Action<> callback) = 0;  // Calls back once the screen is uncovered.
};

class ILevelComplete {
public:
    virtual ~ILevelComplete() = default;
    virtual Actions<>& RaiseEndOfSequence() = 0;
};

class ILevelCompletePopup : public virtual ui::IPopup, public ILevelComplete {
public:
    virtual void SetLevelNumber(int levelNumber) = 0;
    virtual void SetLevelText(
        const std::string& text) = 0;  // For a mode that does not count its levels, such as "3/5".
    virtual void ApplyBonusLevelSkin() = 0;
    virtual void SetDifficultySkin(records::DifficultyLabelType difficulty, bool isRewardLevel) = 0;
    virtual void SetEventTokenBonus(const std::vector<Ref<records::TokenInfo>>& response, bool firstTry) = 0;
    virtual Actions<>& CloseCallback() = 0;  // With a handler, the popup stays open when it leads on.
    virtual void SetPopupOffset(Vec2 newOffset) = 0;
};

class IOutOfMovesPopup : public virtual ui::IPopup {  // Its first button buys moves and its second gives up.
public:
    virtual void SelectAdPlacement(bool canShowExtraMovesAd, bool showSafetyNetAd) = 0;
    virtual bool IsAdsButtonAvailable() = 0;
    virtual Task<> SetupExtraMovesAsync(int levelAttemptsFailed, int extraMovesPurchasesThisAttempt,
                                        Ref<IPlayerStatistics> playerStatistics) = 0;
    virtual void SetDifficultySkin(records::DifficultyLabelType difficulty) = 0;
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
    // Fires when a video ends, with whether it was watched to the end.
    virtual Actions<bool>& CallbackExtraMoves() = 0;
    virtual Ref<ILossAversionFlowHandler> LossAversionFlowHandler() = 0;
    virtual void CloseWithCelebration(Action<> callback, bool showFlyingMoves) = 0;
    virtual Action<>& ShopCloseCallback() = 0;
    virtual Action<>& ShopOpenCallback() = 0;
};

class IGenericPlayPopup : public virtual ui::IPopup {  // It is shown before a level and before a retry.
public:
    virtual Actions<>& OnExitButtonPressed() = 0;
    virtual Actions<>& OverridePlayButtonAction() = 0;  // If it has a handler, the button does nothing else.
    virtual void AutoSelectBoosters() = 0;
};

class IBoosterAdvicePopup : public virtual ui::IPopup {  // Its first button takes the advice.
public:
    virtual void SetDifficultySkin(records::DifficultyLabelType difficulty) = 0;
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
};

// Its first button buys lives. Its second declines, as a failed video does. The third callback reports a life won by a
// video.
class IOutOfLivesPopup : public virtual ui::IPopup {
public:
    virtual void Setup(const parameters::IngameProduct& livesProduct, bool hideCoinCounter,
                       const std::string& placement) = 0;
    virtual Actions<>& OnFreeLivesClicked() = 0;
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
    virtual Actions<>& Callback3() = 0;
};

class IOutOfCoinsPopup : public virtual ui::IPopup {  // Its first button leads to the shop.
public:
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
};

class IOutOfPreLevelBoostersPopup : public virtual ui::IPopup {
public:
    virtual void Setup(const parameters::IngameProduct& product) = 0;
    virtual std::string LandingScreen() const = 0;  // The shop opens on this tab.
    virtual Actions<>& Callback() = 0;              // The player wants to buy.
};

class IInLevelMessagePopup : public virtual ui::IPopup {
public:
    virtual void ApplyBonusLevelSkin() = 0;
};

class IAssetDownloadPopup : public virtual ui::IPopup {
public:
    virtual void SetDownloadSize(float downloadSizeInBytes) = 0;
    virtual Action<bool>& OnResponse() = 0;  // Passes whether the player agrees.
    virtual void SetDownloadProgress(float kilobytesDownloaded, float kilobytesTotal) = 0;
};

class IAssetDownloadPopupProvider {
public:
    virtual ~IAssetDownloadPopupProvider() = default;
    virtual Ref<IAssetDownloadPopup> ShowPopup(int64_t downloadSizeInBytes) = 0;
};

class ICustomisableTutorialPopup : public virtual ui::IPopup {
public:
    virtual void OnPointerDown(Pointer& pointer) = 0;
};

// These have no operations. They only identify a popup.
class IExitLevelPopup : public virtual ui::IPopup {};

class INewsFeedPopup : public virtual ui::IPopup {};

class IOfferPopup : public virtual ui::IPopup {};

class IPausePopup : public virtual ui::IPopup {};

class IPowerUpUnlockPopup : public virtual ui::IPopup {};

class ITutorialPopup : public virtual ui::IPopup {};

}  // namespace game::contracts
