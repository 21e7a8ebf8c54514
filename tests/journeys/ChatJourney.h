// The steps that the tests of the chat share.
#pragma once
#include "journeys/Journey.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/chat/ChatTabMessages.h"
#include "meta/teams/chat/IMessageManager.h"

namespace game {

template <class Base> class WithChat : public Base {
protected:
    using Texts = std::vector<std::string>;

    Ref<teams::IMessageManager> Chat() { return this->template Service<teams::IMessageManager>(); }

    Ref<teams::TeamManager> Teams() { return this->template Service<teams::TeamManager>(); }

    void ComeHome() {
        this->Begin({.level = 24, .items = {{"HardCoin", 500}}, .atHome = true});
        this->GoHome();
    }

    void JoinMadeUpTeam() {
        Teams()->SearchTeam("Hatchlings", {},
                            [this](const teams::TeamList& found) { Teams()->JoinTeam(*found.value().at(0), {}); });
        this->WaitUntil("the player is in the team", [this] { return Teams()->HasTeam(); });
    }

    void OpenChat() {
        this->Tap("Navigation/TeamTab");
        this->Tap("ChatTab");
        this->Wait(0.5);
    }

    void Write(const std::string& text) {
        this->Tap("Write");
        this->WaitForPopup("ChatInputBoxPopup");
        this->Type(text);
        this->PressKey("Return");
        this->WaitForNoPopup();
    }

    Texts ListedTexts() {  // It includes those that are out of view.
        Texts texts;
        for (auto& holder : Scenes::Find<teams::ChatTabMessages>()->Messages())
            if (holder->ChatMessage) texts.push_back(holder->ChatMessage->Message);
        return texts;
    }

    void PullDown() {
        this->Drag(Vec2(270, 560), Vec2(270, 230), /*seconds=*/0.1);
        this->Wait(0.6);
    }
};

}  // namespace game
