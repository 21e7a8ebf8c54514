// PlayerCommGenericPopup shows one message of the platform, with a link, a survey or a reward to claim.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Items.h"
#include "framework/ui/popups/Popup.h"
#include "platform/playercomm/PlayerCommContracts.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::messages {

// Returns nothing if one of the products is unknown, so that a popup never shows only a part of the reward.
std::vector<records::InventoryItemStacked> RewardItemsOf(const playercomm::Rewards& rewards,
                                                         const records::ShopConfig& shop);
// Adds an icon for each item to the parent, and returns those that can fly to a target.
std::vector<Ref<ui::RewardObjectFloaterTargeting>> ShowRewardItems(
    const std::vector<records::InventoryItemStacked>& items, const Ref<Entity>& iconTemplate, const Ref<Entity>& parent,
    const Ref<Container>& services, contracts::IShopSpriteMapping& sprites);

// Returns whether the player has the message's gift.
Task<bool> ClaimGift(Ref<osprin::PlayerComm> messages, Ref<playercomm::Message> message);

class PlayerCommConfig : public ConfigAsset {  // Holds the looks that a message can name instead of bringing its own.
public:
    struct PopupConfig {
        std::string ConfigName;
        Ref<Sprite> MessageImage;
        std::string TitleText, ContentText;  // These are text keys.

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override { f("Configs", Configs); }

    const PopupConfig* GetConfig(const std::string& name) const;

    std::vector<PopupConfig> Configs;
};

class PlayerCommGenericPopup : public ui::Popup, public playercomm::IPlayerCommPopup {
public:
    static inline bool IsSurveyOpen = false;

    void Describe(Fields& f) override;
    void OnDestroyed() override;
    void OnApplicationFocus(bool focused) override;

    void SetupComm(const Ref<playercomm::MessageData>& data, const Ref<playercomm::IPlayerCommModel>& model,
                   Action<> onComplete) override;
    void Close() override;
    void BackButtonPress() override;
    void Exit();
    void SwitchLayoutConfig();  // Shows the next look of the configuration, for developers.

    bool IsOpen() const override { return m_isOpen; }

private:
    void ApplyConfig(const PlayerCommConfig::PopupConfig& config);
    void ShowTexts();
    void OnTextureReady(const Ref<playercomm::MessageData>& data);
    void ShowSurveyButtons(bool shown);
    void ShowSpinner(bool shown);
    void LayOutRewards();

    void OnConfirm();
    void OnExit();
    void MarkRead();
    void GoToUrl();

    void ShowSurvey();
    void PassSurvey();
    Task<bool> SyncMessage();
    Task<> ReturnFromSurveyAsync();
    Task<> CheckClaimStatusAsync();
    bool IsRewardClaimable() const;
    void SetClaimAvailable();

    Task<bool> ClaimOnServer();
    Task<> StartClaim();
    void AnimateClaim();

    Ref<PlayerCommConfig> m_config;
    Ref<RichText> m_titleText, m_bodyText;
    Ref<Button> m_confirmButton;
    Ref<ui::LocalizedRichText> m_confirmButtonText;
    Ref<Entity> m_buttonSpinner, m_exitButton, m_surveyYesButton, m_surveyNoButton;
    std::string m_surveyRewardClaimKey;
    Ref<Image> m_commImage;
    Ref<Entity> m_rewardContainer, m_rewardObjectTemplate;

    Ref<playercomm::MessageData> m_data;
    Ref<playercomm::IPlayerCommModel> m_model;
    Action<> m_onComplete;
    std::vector<Ref<ui::RewardObjectFloaterTargeting>> m_floaters;
    std::size_t m_editorConfig = 0;
    bool m_isOpen = false, m_isClaiming = false, m_isSurveyPending = false;
    Inject<records::ShopConfig> m_shopConfig;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<bases::UserDataBase> m_userData;
};

}  // namespace game::messages
