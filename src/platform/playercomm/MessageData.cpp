/*
 * The constructor reads a platform message once and copies what a popup shows into plain fields,
 * so later changes to the message's elements do not reach them. Localised title and body, and the
 * survey, are still looked up in the message on each call. Missing parts become empty strings,
 * null or an unset optional rather than errors. The image arrives later through
 * GetTextureSequence, which fills assetImage and then raises RaiseTextureReady.
 */
#include "platform/playercomm/MessageData.h"

#include "engine/core/Game.h"
#include "engine/net/Transport.h"
#include "engine/render/ImageFile.h"
#include "engine/render/Sprite.h"
#include "platform/playercomm/PlayerCommController.h"

namespace game::playercomm {

// A missing property and an empty one look the same to callers; both give "".
static std::string ValueOf(const osprin::Properties& properties, const std::string& name) {
    auto found = properties.find(name);
    return found == properties.end() ? "" : found->second;
}

// The first element of that name wins, whatever its letter case, whereas TextNamed compares names
// exactly.
static osprin::Properties CustomProperties(const Message& message, std::string_view elementName) {
    for (auto& element : message.GetCustomContentElements())
        if (EqualsIgnoreCase(element->Name, elementName)) return element->Properties;
    return {};
}

static std::string TextNamed(const Message& message, std::string_view name) {
    for (auto& element : message.GetTextContentElements())
        if (element->Name == name) return element->Value;
    return "";
}

MessageData::MessageData(const Ref<Message>& source, std::string feed, const Ref<PlayerCommControllerLogic>& logic)
    : message(source),
      feedType(std::move(feed)),
      titleText(TextNamed(*source, "titleText")),
      bodyText(TextNamed(*source, "bodyText")),
      isForced(EqualsIgnoreCase(Trim(ValueOf(source->Properties, "Forced")), "true")),
      contentConfig(ValueOf(source->Properties, "Config")),
      m_logic(logic) {
    if (auto images = message->GetAssetContentElements(); !images.empty()) assetCdnUri = images[0]->CdnUrl;
    auto link = CustomProperties(*message, "weblink");
    url = ValueOf(link, "android_link");
    backUpUrl = ValueOf(link, "web_link");
    urlButtonLabel = ValueOf(link, "button_label");
    ReadRewards();
}

// The optional keeps two cases apart: unset means the message never had rewards, while an empty
// list means that all of them are claimed. With five elements of which the first is claimed, the
// second to fourth are kept and the fifth is dropped.
void MessageData::ReadRewards() {
    constexpr std::size_t MAX_REWARDS = 3;
    for (auto& element : message->GetRewardContentElements()) {
        if (!rewards) rewards.emplace();
        if (!element->IsClaimed && rewards->size() < MAX_REWARDS)
            rewards->push_back({element->ProductName, element->ProductQuantity});
    }
}

// The download is stopped before the image is dropped, so that it cannot set the image again
// afterwards.
void MessageData::Dispose() {
    imageLoadingRoutine.Stop();
    assetImage = nullptr;
}

std::string MessageData::GetText(const Message& message, const std::string& key, const std::string& language) {
    auto texts = CustomProperties(message, key);
    auto text = ValueOf(texts, language);
    // An empty translation counts as missing and falls back to English too.
    return text.empty() ? ValueOf(texts, "en-EN") : text;
}

std::string MessageData::GetLocalizedTitle(const std::string& language) const {
    return GetText(*message, "title", language);
}

std::string MessageData::GetLocalizedBody(const std::string& language) const {
    auto body = GetText(*message, "body", language);
    // The body carries line breaks as a backslash followed by the letter n; each such pair becomes
    // one real line break.
    for (std::size_t at = 0; (at = body.find("\\n", at)) != std::string::npos;) body.replace(at, 2, "\n");
    return body;
}

Ref<osprin::PlayerComm::SurveyContentElement> MessageData::Survey() const {
    auto surveys = message->GetSurveyContentElements();
    return surveys.empty() ? nullptr : surveys[0];
}

Ref<PlayerCommControllerLogic> MessageData::Logic() const { return m_logic.Lock(); }

// A message without rewards passes. One with rewards fails if the list is empty, or if a kept
// reward has no product name or an amount of 0.
bool MessageData::IsValid() const {
    auto isWhole = [](const PlayerCommReward& reward) { return reward.amount != 0 && !reward.type.empty(); };
    return !rewards || (!rewards->empty() && std::ranges::all_of(*rewards, isWhole));
}

Routine MessageData::GetTextureSequence() {
    Ref<MessageData> self(this);  // The queue may drop the message meanwhile.
    auto answer = co_await Transport::Send({.url = assetCdnUri});
    auto texture = answer ? ReadImage(answer.body) : nullptr;
    // Without a texture, assetImage stays null and no event is raised, so a listener must not wait
    // for one.
    if (!texture) co_return;
    assetImage = Sprite::Of(texture);
    PlayerCommControllerLogic::RaiseTextureReady(self);
}

}  // namespace game::playercomm
