#include "meta/teams/chat/ChatInputBoxPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/InputField.h"
#include "framework/data/StoredFields.h"
#include "meta/teams/chat/ChatRows.h"

namespace game::teams {

static std::string WithoutTags(std::string text) {
    for (auto open = text.find('<'); open != text.npos; open = text.find('<', open)) {
        auto close = text.find('>', open);
        if (close == text.npos) break;
        text.erase(open, close - open + 1);
    }
    return text;
}

void ChatInputBoxPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_inputfield, m_chatMessageRow);
    f.Operation("Submit", this, &ChatInputBoxPopup::Submit);
    f.Operation("Cancel", this, &ChatInputBoxPopup::Cancel);
}

void ChatInputBoxPopup::OnAwake() {
    constexpr int LONGEST_TEXT = 150;
    Popup::OnAwake();
    m_inputfield->SetMost(LONGEST_TEXT);
    m_inputfield->OnChanged().Add([this](const std::string& typed) { OnTyped(typed); });
    m_inputfield->OnSubmit().Add([this](const std::string&) { Submit(); });
}

void ChatInputBoxPopup::ShowKeyboard(const Ref<records::Member>& member, OnDone onDone) {
    Open(member, member->avatar, member->name, std::move(onDone));
}

void ChatInputBoxPopup::ShowKeyboard(int avatar, const std::string& nick, OnDone onDone) {
    Open(nullptr, avatar, nick, std::move(onDone));
}

void ChatInputBoxPopup::Open(const Ref<records::Member>& member, int avatar, const std::string& nick, OnDone onDone) {
    records::CompositeMessage preview;
    preview.Avatar = avatar;
    preview.Nick = nick;
    preview.Message = m_previousText;
    m_chatMessageRow->Setup(member, New<records::ChatMessage>(preview));
    m_onDone = std::move(onDone);
    m_inputfield->Select();
}

// The tap that opened the popup may have taken the selection away again.
void ChatInputBoxPopup::OnAppeared() {
    Popup::OnAppeared();
    m_inputfield->Select();
}

void ChatInputBoxPopup::OnTyped(const std::string& typed) {
    m_previousText = WithoutTags(typed);
    if (m_previousText != typed) m_inputfield->SetSilently(m_previousText);
    m_chatMessageRow->SetMessageContent(m_previousText);
}

void ChatInputBoxPopup::Submit() {
    Finish(m_previousText);
    Close();
}

void ChatInputBoxPopup::Cancel() {
    Finish(std::nullopt);
    Close();
}

void ChatInputBoxPopup::OnDisappearing() {
    Popup::OnDisappearing();
    Finish(std::nullopt);
}

void ChatInputBoxPopup::Finish(std::optional<std::string> text) {
    m_inputfield->Deselect();
    if (auto onDone = std::exchange(m_onDone, {})) onDone(std::move(text));
}

COMPONENT(ChatInputBoxPopup);

}  // namespace game::teams
