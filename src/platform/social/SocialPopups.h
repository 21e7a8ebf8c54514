// The popups that the sign-in flows open. They only report the player's choice.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"

namespace game::social {

struct SaveFileInfo {
    std::string playerName;
    int avatarIndex = 0, playerLevel = 0, sagaLevel = 0;
    bool isSignedOut = false;  // Then it still belongs to the account that was signed out.
};

// It is a TwoButtonCallbackPopup. Callback 1 keeps the device's progress, and callback 2 loads the account's.
class IChooseSaveFilePopup : public virtual ui::IPopup {
public:
    virtual void SetSaveFileInfos(const SaveFileInfo& localSave, const SaveFileInfo& cloudSave) = 0;
};

class ISignInConnectPopup : public virtual ui::IPopup {};  // Offers the networks to sign in with.

// The back key counts as the second button, so that whoever waits for a choice always gets one.
class SocialQuestionPopup : public ui::TwoButtonCallbackPopup {
public:
    void BackButtonPress() override { Button2Clicked(); }

    Task<bool> AskAsync();  // Either button closes the popup. The result is true for the first.
};

class FacebookDisconnectPopup : public SocialQuestionPopup {};  // Callback 1 unlinks a network, whichever it is.

class ContinueAppleSignInPopup : public SocialQuestionPopup {};  // Callback 1 tries again, and callback 2 gives up.

}  // namespace game::social
