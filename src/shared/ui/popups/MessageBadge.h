// MessageBadge is the step of the landing screen that shows gifts from the server, one on each visit. Despite its name,
// it draws nothing.
#pragma once
#include "engine/scene/Component.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::ui {

class IGenericGift;

class MessageBadge : public Component, public contracts::ILandingScreenEventSource {
public:
    void OnAwake() override;
    void OnEnabled() override;  // Starts to load the custom popups of the gifts that wait.

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    using Gift = Ref<records::InventoryItemBundle>;

    Routine TriggerMessages(std::vector<Gift> gifts, Ref<contracts::LandingScreenEvent> evt);
    Task<bool> ShowGiftPopup(const Gift& gift);  // The result tells whether the player saw and claimed it.
    Ref<IGenericGift> LoadFromBundle(const records::GiftMessage& message);

    bool m_messageWasShown = false;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace game::ui
