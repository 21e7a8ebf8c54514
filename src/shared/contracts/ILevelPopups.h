// The popups around a level.
#pragma once
#include "engine/core/Math.h"
#include "engine/core/Task.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/ScreenEnums.h"
#include "shared/contracts/IPopup.h"

namespace game {
struct Pointer;
}

namespace game::parameters {
struct IngameProduct;
}

namespace game::records {
struct TokenInfo;
}

namespace game::contracts {

class ILossAversionFlowHandler;
class IPlayerStatistics;

// Covers the screen while one scene takes the place of another. Whoever leaves opens it; the next scene closes it.
class ILevelTransitionPopup : public virtual IPopup {
public:
    virtual void SetSource(records::TransitionSource source) = 0;  // what is left, or entered
    virtual void SetupRewardLevel() = 0;
    virtual void Open(Action<> callback) = 0;  // called when the screen is covered; at once when it already is
};

class ILevelComplete {
public:
    virtual ~ILevelComplete() = default;
    virtual Actions<>& RaiseEndOfSequence() = 0;
};

class ILevelCompletePopup : public virtual IPopup {
public:
    virtual void SetLevelNumber(int levelNumber) = 0;
    virtual void ApplyBonusLevelSkin() = 0;
    virtual void SetDifficultySkin(records::DifficultyLabelType difficulty, bool isRewardLevel) = 0;
    virtual void SetEventTokenBonus(const std::vector<Ref<records::TokenInfo>>& response, bool firstTry) = 0;
    virtual Action<>& CloseCallback() = 0;
    virtual void SetPopupOffset(Vec2 newOffset) = 0;
};

class IOutOfMovesPopup : public virtual IPopup {  // its first button buys moves, its second gives up
public:
    virtual void SelectAdPlacement(bool canShowExtraMovesAd, bool showSafetyNetAd) = 0;
    virtual bool IsAdsButtonAvailable() = 0;
    virtual Task<> SetupExtraMovesAsync(int levelAttemptsFailed, int extraMovesPurchasesThisAttempt,
                                        Ref<IPlayerStatistics> playerStatistics) = 0;
    virtual void SetDifficultySkin(records::DifficultyLabelType difficulty) = 0;
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
    virtual Actions<bool>& CallbackExtraMoves() = 0;  // a video has ended; whether it was seen to its end
    virtual Ref<ILossAversionFlowHandler> LossAversionFlowHandler() = 0;
    virtual void CloseWithCelebration(Action<> callback, bool showFlyingMoves) = 0;
    virtual Action<>& ShopCloseCallback() = 0;
    virtual Action<>& ShopOpenCallback() = 0;
};

class IGenericPlayPopup : public virtual IPopup {  // before a level, and before it is tried again
public:
    virtual Actions<>& OnExitButtonPressed() = 0;
    virtual Actions<>& OverridePlayButtonAction() = 0;  // with a handler, the button does only what that does
    virtual void AutoSelectBoosters() = 0;
};

class IBoosterAdvicePopup : public virtual IPopup {  // its first button takes the advice
public:
    virtual void SetDifficultySkin(records::DifficultyLabelType difficulty) = 0;
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
};

// Its first button buys lives, its second declines, as a video that fails does; the third callback tells of a life that
// was won by a video.
class IOutOfLivesPopup : public virtual IPopup {
public:
    virtual void Setup(const parameters::IngameProduct& livesProduct, bool hideCoinCounter,
                       const std::string& placement) = 0;
    virtual Actions<>& OnFreeLivesClicked() = 0;
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
    virtual Actions<>& Callback3() = 0;
};

class IOutOfCoinsPopup : public virtual IPopup {  // its first button leads to the shop
public:
    virtual Actions<>& Callback1() = 0;
    virtual Actions<>& Callback2() = 0;
};

class IInLevelMessagePopup : public virtual IPopup {
public:
    virtual void ApplyBonusLevelSkin() = 0;
};

class IAssetDownloadPopup : public virtual IPopup {
public:
    virtual void SetDownloadSize(float downloadSizeInBytes) = 0;
    virtual Action<bool>& OnResponse() = 0;  // whether the player agrees
    virtual void SetDownloadProgress(float kilobytesDownloaded, float kilobytesTotal) = 0;
};

class IAssetDownloadPopupProvider {
public:
    virtual ~IAssetDownloadPopupProvider() = default;
    virtual Ref<IAssetDownloadPopup> ShowPopup(int64_t downloadSizeInBytes) = 0;
};

class ICustomisableTutorialPopup : public virtual IPopup {
public:
    virtual void OnPointerDown(Pointer& pointer) = 0;
};

// Without operations of their own: they tell which popup it is.
class IExitLevelPopup : public virtual IPopup {};

class INewsFeedPopup : public virtual IPopup {};

class IOfferPopup : public virtual IPopup {};

class IPausePopup : public virtual IPopup {};

class IPowerUpUnlockPopup : public virtual IPopup {};

class ITutorialPopup : public virtual IPopup {};

}  // namespace game::contracts
