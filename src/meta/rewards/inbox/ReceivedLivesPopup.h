// ReceivedLivesPopup lists the lives in the inbox. The player collects them one by one.
#pragma once
#include "framework/ui/controls/PopupControlBase.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "meta/rewards/inbox/InboxManager.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::shell {
class FrameBadge;
}

namespace game::rewards {

class InboxMessageView : public runtime::SceneBehaviour {  // One row of the popup.
public:
    void Describe(Fields& f) override;
    // Fills a fresh copy of the example row. The click handler is added by the popup, not here.
    void Setup(const InboxManager::InboxMessage& message);
    void ShowPlayerSafetyProfilePopup();

    // This method hides the type of the same name inside the class, which is why the type is
    // written as game::Button here.
    const Ref<game::Button>& Button() const { return m_button; }

    // The row keeps its own copy, because the manager's list can be replaced while the row is on
    // the screen.
    InboxManager::InboxMessage Message;

private:
    Ref<ui::LocalizedRichText> m_message;
    Ref<shell::FrameBadge> m_badge;
    Ref<game::Button> m_button, m_playerSafetyButton;
    Inject<contracts::ITeamManager> m_teamManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
};

struct ReceivedLivesPopupModel {
    // It is called when the popup is destroyed, also with 0 if nothing was collected, and it may
    // be left empty.
    Action<int> OnClosed;  // It gets the number of lives that were collected.
    // It is passed on with the analytics of each claim.
    std::string Placement;
};

class ReceivedLivesPopup : public ui::PopupModelControlBase<ReceivedLivesPopupModel> {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

protected:
    void OnModelUpdate(const Ref<ReceivedLivesPopupModel>& model) override;

private:
    void RefreshTeamInfo();
    void UpdateMessages();
    void OnClaimButtonClicked(const Ref<InboxMessageView>& row);
    void SpawnHeartFlyer(Vec2 startPosition);
    static void OnHeartFlyerComplete();

    Ref<Entity> m_unavailable, m_available, m_messageRoot, m_heartFloaterTemplate, m_emptyInboxText;
    Ref<InboxMessageView> m_messageExample;
    Ref<RichText> m_livesCountText;
    ui::LocalizationKey m_livesFullKey;
    Inject<contracts::ITeamManager> m_teamManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    // The concrete class is injected because the popup reads and edits the message list directly.
    Inject<InboxManager> m_inboxManager;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IInventory> m_inventory;

    // It starts at 0 with each model and grows by one per claim, so three claims report 3 to
    // OnClosed.
    int m_livesClaimedTotal = 0;
};

}  // namespace game::rewards
