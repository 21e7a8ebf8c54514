// GenericGiftPopup shows a gift from the server with the picture and the words that fit its occasion.
#pragma once
#include "foundation/records/Items.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"

namespace game::ui {

class IGenericGift : public virtual IPopup {
public:
    // onComplete gets true when the player claims the gift, and false if there is nothing to show. The caller grants
    // it.
    virtual void Setup(const Ref<records::InventoryItemBundle>& gift, Action<bool> onComplete) = 0;
    virtual void RegisterOnClose(Action<> action) = 0;
    virtual std::pair<std::string, std::string> GetTexts() const = 0;  // The keys of the title and the description.
};

class GenericGiftLogic {
public:
    struct MessageContent {
        records::MessageType Id = records::MessageType::None;
        Ref<Sprite> Image;
        LocalizationKey Title, Description;

        void Describe(Fields& f);
        bool IsValid() const;
    };

    // A type without a valid variation gets the generic one. Returns null if the template's own content is to stay.
    static const MessageContent* ChooseVariation(const std::vector<MessageContent>& variations,
                                                 records::MessageType type);
};

class GenericGiftPopup : public ButtonCallbackPopup, public IGenericGift {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override { OnClaimButton(); }

    void Setup(const Ref<records::InventoryItemBundle>& gift, Action<bool> onComplete) override;
    void RegisterOnClose(Action<> action) override;
    std::pair<std::string, std::string> GetTexts() const override;

private:
    void UpdateLayout();
    void AddItem(const records::InventoryItemStacked& item);
    void OnClaimButton();

    std::vector<GenericGiftLogic::MessageContent> m_variations;
    Ref<Entity> m_popupContent, m_container, m_template;
    Ref<LocalizedRichText> m_title, m_description;
    Ref<Image> m_image;
    float m_popupHeightWithoutImage = 530, m_imageContainerWidth = 975;

    std::vector<Ref<Entity>> m_items;  // These cannot fly.
    std::vector<Ref<RewardObjectFloaterTargeting>> m_floaters;
    Action<bool> m_onComplete;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::ui
