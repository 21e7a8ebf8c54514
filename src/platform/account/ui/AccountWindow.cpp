#include "platform/account/ui/AccountWindow.h"

#include "engine/text/RichText.h"
#include "framework/data/StoredFields.h"
#include "platform/account/ui/AuthenticationViews.h"
#include "platform/account/ui/ProfileViews.h"
#include "platform/account/ui/Widgets.h"

namespace game::account {

void AccountView::Describe(Fields& f) { STORED(localizedElements, hyperTextManager); }

// A window that is closing keeps its screen, so that it does not fade out empty.
void AccountView::SetViewState(bool isShowing) {
    auto window = OwnerPtr()->FindInParents<ui::Popup>();
    if (!window || !window->IsDissappearing()) OwnerPtr()->SetActive(isShowing);
}

void AccountView::CloseWindow() {
    if (auto window = OwnerPtr()->FindInParents<ui::Popup>()) window->Close();
}

void AccountView::LocalizeUI(const Ref<LocalizationManager>& localizationManager) {
    m_localizationManager = localizationManager;
    for (auto& element : localizedElements) {
        auto text = localizationManager->GetLocalizedString(element.gridlyKey);
        auto more =
            element.concatStringKey.empty() ? "" : localizationManager->GetLocalizedString(element.concatStringKey);
        if (element.isHyperLink)
            hyperTextManager->SetUpHyperLink(element.hyperLinkId, text, more);
        else
            element.textField->SetText(more.empty() ? text : text + " " + more);
    }
}

void AccountView::AddDateToUIElement(const std::string& name, const std::string& date) {
    auto element = std::ranges::find(localizedElements, name, &LocalizedElement::name);
    if (element == localizedElements.end() || date.empty()) return;
    element->textField->SetText(
        LocalizationManager::Format(m_localizationManager->GetLocalizedString(element->gridlyKey), date));
}

void AuthenticationWindow::Describe(Fields& f) {
    Popup::Describe(f);
    auto& [menuView, entryMenuView, registrationMenuView, loginMenuView, verificationMenuView, finalView] = m_views;
    STORED(menuView, entryMenuView, registrationMenuView, loginMenuView, verificationMenuView, finalView);
}

void AuthenticationWindow::BackButtonPress() { m_views.menuView->OnCloseButtonPressed(); }

void AccountProfileWindow::Describe(Fields& f) {
    Popup::Describe(f);
    auto& [mainProfileView, accountDetailsView, erasureView] = m_views;
    STORED(mainProfileView, accountDetailsView, erasureView);
}

void AccountProfileWindow::BackButtonPress() { m_views.mainProfileView->OnCloseButtonPressed(); }

COMPONENT(AuthenticationWindow);
COMPONENT(AccountProfileWindow);

}  // namespace game::account
