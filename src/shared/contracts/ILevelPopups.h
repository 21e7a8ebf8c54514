// The popups around a level.
#pragma once
#include "engine/core/Math.h"
#include "foundation/records/Enums.h"
#include "shared/contracts/IPopup.h"

namespace game {
struct Pointer;
}
namespace game::records {
struct TokenInfo;
}

namespace game::contracts {

class ILossAversionFlowHandler;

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

class IOutOfMovesPopup : public virtual IPopup {
public:
    virtual Ref<ILossAversionFlowHandler> LossAversionFlowHandler() = 0;
    virtual void CloseWithCelebration(Action<> callback, bool showFlyingMoves) = 0;
    virtual Action<>& ShopCloseCallback() = 0;
    virtual Action<>& ShopOpenCallback() = 0;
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
class IBoosterAdvicePopup : public virtual IPopup {};
class IGenericPlayPopup : public virtual IPopup {};
class INewsFeedPopup : public virtual IPopup {};
class IOfferPopup : public virtual IPopup {};
class IPausePopup : public virtual IPopup {};
class IPowerUpUnlockPopup : public virtual IPopup {};
class ITutorialPopup : public virtual IPopup {};

}  // namespace game::contracts
