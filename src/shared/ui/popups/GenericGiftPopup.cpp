#include "shared/ui/popups/GenericGiftPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "foundation/records/Items.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::ui {

using records::MessageType;

void GenericGiftLogic::MessageContent::Describe(Fields& f) { STORED(Id, Image, Title, Description); }

bool GenericGiftLogic::MessageContent::IsValid() const {
    return Id != MessageType::None && Image && !Title.Empty() && !Description.Empty();
}

const GenericGiftLogic::MessageContent* GenericGiftLogic::ChooseVariation(
    const std::vector<GenericGiftLogic::MessageContent>& variations, MessageType type) {
    if (type == MessageType::None) return nullptr;
    for (auto wanted : {type, MessageType::Generic})
        for (auto& variation : variations)
            if (variation.Id == wanted && variation.IsValid()) return &variation;
    return nullptr;
}

void GenericGiftPopup::Describe(Fields& f) {
    ButtonCallbackPopup::Describe(f);
    STORED(m_popupContent, m_variations, m_title, m_description, m_image, m_container, m_template,
           m_popupHeightWithoutImage, m_imageContainerWidth);
}

void GenericGiftPopup::OnAwake() {
    ButtonCallbackPopup::OnAwake();
    for (auto& variation : m_variations)
        if (!variation.IsValid()) LogWarning("MessageContent is missing items - " + ToString(variation.Id));
}

void GenericGiftPopup::Setup(const Ref<records::InventoryItemBundle>& gift, Action<bool> onComplete) {
    if (!gift || gift->Items.empty()) {
        CloseImmediate();
        if (onComplete) onComplete(false);
        return;
    }
    m_onComplete = std::move(onComplete);
    auto type = records::GiftMessage::GetMessages(gift).messageType;
    if (auto* variation = GenericGiftLogic::ChooseVariation(m_variations, type)) {
        m_title->SetKey(variation->Title.Value);
        m_description->SetKey(variation->Description.Value);
        m_image->SetSprite(variation->Image);
    }
    UpdateLayout();
    for (auto& item : m_rewardManager->GetConvertedItems(gift->Items)) AddItem(item);
    SetButtonAction({this, &GenericGiftPopup::OnClaimButton});
}

void GenericGiftPopup::UpdateLayout() {
    float imageHeight = 0;
    if (m_image) m_image->SetEnabled(static_cast<bool>(m_image->GetSprite()));
    if (m_image && m_image->GetSprite()) {
        Vec2 size = m_image->NativeSize();
        m_image->SetNativeSize();
        m_image->Owner()->SetLocalScale(m_imageContainerWidth / size.x);
        imageHeight = size.y * m_imageContainerWidth / size.x;
    }
    auto& content = m_popupContent->Rect();
    content.SetSize({content.Size().x, imageHeight + m_popupHeightWithoutImage});
}

void GenericGiftPopup::AddItem(const records::InventoryItemStacked& item) {
    records::RewardForm form{m_shopSpriteMapping->GetItemSprite(item), item.count, records::GetItemType(item),
                             item.itemID};
    auto view = Instantiate(m_template, m_container, m_diContainer);
    auto targeting = view->Find<RewardObjectFloaterTargeting>();
    targeting->SetInitialState(/*active=*/true, m_container, form.sprite, form.amount);
    if (targeting->Init(form))
        m_floaters.push_back(targeting);
    else
        m_items.push_back(view);
    view->Find<RewardObjectFloater>()->Setup(form, /*showGoldenFrame=*/false, /*showAvatarText=*/true);
}

void GenericGiftPopup::OnClaimButton() {
    if (IsDissappearing() || IsClosed()) return;
    audio::Core::PostEvent("ui/ui_reward_claim");
    audio::Core::PostEvent("ui/ui_select");
    for (auto& item : std::exchange(m_items, {})) Destroy(item);
    for (auto& floater : std::exchange(m_floaters, {})) {
        floater->Owner()->SetParent(Host()->PopupRoot(), Keep::World);
        floater->Run();
    }
    Close();  // It comes first, because the callback may open the next popup.
    if (auto onComplete = std::exchange(m_onComplete, {})) onComplete(true);
}

void GenericGiftPopup::RegisterOnClose(Action<> action) {
    if (action) OnCloseActions().push_back(std::move(action));
}

std::pair<std::string, std::string> GenericGiftPopup::GetTexts() const {
    return {m_title->LocalizationKey(), m_description->LocalizationKey()};
}

bool GenericGiftPopup::ShowPopupPreview(int state) {
    if (state < 0 || state >= std::ssize(m_variations)) return false;
    auto gift = New<records::InventoryItemBundle>();
    gift->Message = ToJson(records::GiftMessage{.messageType = m_variations[static_cast<std::size_t>(state)].Id});
    gift->Items.assign(static_cast<std::size_t>(1 + state), {"Currency", "HardCoin", 100});
    Setup(gift, {});
    return true;
}

COMPONENT(GenericGiftPopup);

}  // namespace game::ui
