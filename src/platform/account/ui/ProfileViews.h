// The frame and the two screens of the account's profile window.
#pragma once
#include "engine/Forward.h"
#include "platform/account/ui/AccountWindow.h"

namespace game::account {

class ProfileMenuPresenter;
struct ProfileViewModel;

class ProfileView : public AccountView {
public:
    ~ProfileView() override;
    void SetPresenter(const Ref<ProfileMenuPresenter>& presenter);

protected:
    Ref<ProfileMenuPresenter> m_presenter;
};

class MainProfileView : public ProfileView {
public:
    void Describe(Fields& f) override;
    void SetViewState(bool isShowing) override;

    void OnCloseButtonPressed();

private:
    Ref<Entity> backGround;
};

class AccountDetailsView : public ProfileView {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void UpdateViewModel(const ProfileViewModel& data);

private:
    void OnSummaryLabelClicked();
    void OnErasureLabelClicked();

    Ref<Entity> optionsPanel, openSummaryPanel, summaryPanel, requestErasurePanel, requestSummaryPanel, summaryLabel;
    Ref<Toggle> marketingToggle, uaToggle;
    Ref<RichText> emailValue;
    Ref<Entity> erasureBulletSign, summaryBulletSign;  // They are arrows that point down while their panel is open.
    Ref<Button> requestErasureButton, requestSummaryButton, openSummaryButton;
};

class ErasureView : public ProfileView {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void UpdateViewModel(const ProfileViewModel& data);

private:
    Ref<RichText> emailValue;
    Ref<Entity> requestErasurePanel, cancelErasurePanel;
    Ref<Button> requestErasureButton, cancelErasureButton;
};

}  // namespace game::account
