/*
 * Runs the gift step of the landing screen. OnEnabled starts to load the asset bundles that
 * waiting gifts name, and StartLandingScreenEvent later walks through the gifts until one has been
 * shown. ShowGiftPopup prefers a popup from a loaded bundle, then the generic one, and without
 * either claims the gift unseen. The landing event is completed after the loop, also when there
 * were no gifts.
 */
#include "shared/ui/popups/MessageBadge.h"

#include "engine/core/Game.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/popups/GenericGiftPopup.h"

namespace game::ui {

using records::GiftMessage;
using Source = records::InventoryItemBundleSourceType;

static Ref<MessageBadge> s_instance;

STATIC_RESET(ForgetMessageBadge) { s_instance = nullptr; }

void MessageBadge::OnAwake() {
    if (s_instance) return Destroy(Ref<Component>(this));
    s_instance = this;
}

void MessageBadge::OnEnabled() {
    if (!m_rewardManager) return;
    for (auto& gift : m_rewardManager->GetExistingRewardBundles(Source::Gift))
        if (auto name = GiftMessage::GetMessages(gift).assetBundle; !name.empty())
            m_assetBundleManager->LoadAssetBundle(name);
}

void MessageBadge::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    StartRoutine(TriggerMessages(m_rewardManager->GetExistingRewardBundles(Source::Gift), evt));
}

Routine MessageBadge::TriggerMessages(std::vector<Gift> gifts, Ref<contracts::LandingScreenEvent> evt) {
    bool anyTriggered = false;
    for (auto& gift : gifts) {
        // A gift without a popup yields false, so the loop tries the next: if A has none, A is
        // claimed unseen and B is shown. The flag then skips the remaining gifts, and those of
        // later runs on this component.
        if (m_messageWasShown || gift->Items.empty()) continue;
        m_messageWasShown = anyTriggered = co_await ShowGiftPopup(gift);
    }
    evt->Complete(anyTriggered);
}

Task<bool> MessageBadge::ShowGiftPopup(const Gift& gift) {
    CompletionSource<bool> done;
    // Holds its own reference to the reward manager and a copy of the id, so it does not reach
    // through the badge. Claiming and closing can both settle the result; TrySetResult keeps the
    // first answer.
    auto claim = [done, rewards = Ref(m_rewardManager), id = gift->Id](bool isShown) {
        rewards->ClaimReward(id, /*flagEventClaimed=*/false);
        done.TrySetResult(isShown);
    };
    auto popup = LoadFromBundle(GiftMessage::GetMessages(gift));
    if (!popup) popup = m_popupService->Show<GenericGiftPopup>();
    if (popup) {
        // If other code closes the popup, the gift stays for the next visit.
        popup->RegisterOnClose([done] { done.TrySetResult(true); });
        popup->Setup(gift, claim);
    } else {
        claim(false);
    }
    return done.Task();
}

Ref<IGenericGift> MessageBadge::LoadFromBundle(const GiftMessage& message) {
    auto& name = message.assetBundle;
    if (name.empty()) return nullptr;
    // Readiness must be read before LoadAssetBundle, which may start a load. A bundle that is not
    // ready is not waited for: null is returned and the generic popup takes its place.
    bool wasReady = m_assetBundleManager->IsAssetBundleReady(name);
    auto loaded = m_assetBundleManager->LoadAssetBundle(name);
    if (!wasReady || !loaded) return nullptr;
    auto original =
        bundles::AssetBundleManager::LoadSceneObjectWithComponentFromBundle<GenericGiftPopup>(loaded->AssetBundle());
    if (original) return m_popupService->ShowFromBundle<GenericGiftPopup>(original->Owner());
    LogError("No gift popup found from asset bundle " + name);
    return nullptr;
}

COMPONENT(MessageBadge);

static void InstallGiftCheck(Container& c) {
    landing::BindSceneLocatorRule<MessageBadge>(c, contracts::LandingScreenEventTypes::GiftReceivedCheck);
}

INSTALLER("App", InstallGiftCheck);

}  // namespace game::ui
