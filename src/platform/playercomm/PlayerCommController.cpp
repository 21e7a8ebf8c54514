/*
 * SyncFeeds turns the repository's messages into a queue, which is read from its back to pick what
 * to show. The landing screen calls Init and then runs LandingSequence, which waits for that
 * queue, sets the badge and opens a forced message if there is one. ShowMessage serves the other
 * case, where a message need not be forced. Picking a message does not remove it, so the same one
 * is returned until the queue is rebuilt. The error popup at the end stands apart from the queue.
 */
#include "platform/playercomm/PlayerCommController.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "platform/playercomm/SeamlessSurveys.h"

namespace game::playercomm {

// Both are static and would otherwise keep their values, and the listeners their subscriptions,
// across a reset.
STATIC_RESET(ForgetMessageSettings) {
    PlayerCommControllerLogic::CheatDoNotClaim = false;
    PlayerCommControllerLogic::RaiseTextureReady = {};
}

void PlayerCommControllerLogic::Setup(const Ref<IPlayerCommModel>& model,
                                      const Ref<IPlayerCommMessageRepository>& repository) {
    m_model = model;
    m_playerCommMessageRepository = repository;
    SyncFeeds();
}

// Order matters here: direct messages are added after the feeds and so come up before them,
// because the queue is read from the back.
void PlayerCommControllerLogic::SyncFeeds() {
    m_messageData.clear();
    for (auto& [message, feed] : m_playerCommMessageRepository->FeedMessagesNames()) AddMessage(message, feed);
    for (auto& message : m_playerCommMessageRepository->DirectMessages()) AddMessage(message, "DirectMessage");
    // Messages with a survey element move to the front and are therefore shown last, while the
    // order within both groups stays. A queue of A, survey S, B becomes S, A, B, and is read as B,
    // A, S.
    std::ranges::stable_partition(m_messageData, [](auto& data) { return data->HasSurvey(); });
    CheckForAtlas();
    m_syncDone = true;
}

void PlayerCommControllerLogic::AddMessage(const Ref<Message>& message, const std::string& feed) {
    auto data = New<MessageData>(message, feed, Ref(this));
    // An invalid message is dropped before its image download starts.
    if (!data->IsValid()) return;
    m_messageData.push_back(data);
    if (!data->assetCdnUri.empty())
        data->imageLoadingRoutine = m_model->Behaviour()->StartRoutine(data->GetTextureSequence());
}

// The font must hold every character before a popup shows it.
void PlayerCommControllerLogic::CheckForAtlas() const {
    auto localizer = ui::Localizer::Instance();
    // With no localizer there is no current language to collect the texts for.
    if (!localizer || m_messageData.empty()) return;
    std::string texts;
    for (auto& data : m_messageData)
        texts +=
            data->GetLocalizedTitle(localizer->CurrentLocale()) + data->GetLocalizedBody(localizer->CurrentLocale());
    localizer->EnsureFontAtlas(texts);
}

// This looks for survey JSON in the message's texts, which is separate from the survey element
// that HasSurvey checks. The JSON is parsed anew on each call.
bool PlayerCommControllerLogic::MessageIsSeamlessSurvey(const Ref<Message>& message) {
    return static_cast<bool>(PlayerCommSeamlessSurveyDataProvider::TryDeserializeSurveyFromMessage(message));
}

// Seamless surveys are passed over even when forced, since they do not open in a message popup.
// The result is null if nothing fits.
Ref<MessageData> PlayerCommControllerLogic::GetNextMessageToshow(bool onlyForced) const {
    auto found = std::find_if(m_messageData.rbegin(), m_messageData.rend(), [=](auto& data) {
        return (data->isForced || !onlyForced) && !MessageIsSeamlessSurvey(data->message);
    });
    return found == m_messageData.rend() ? nullptr : *found;
}

void PlayerCommControllerLogic::ShowMessage(bool onlyForced, Action<bool> callback) {
    auto report = [callback](bool wasShown) {
        if (callback) callback(wasShown);
    };
    auto data = GetNextMessageToshow(onlyForced);
    auto popup = data ? m_model->CreateMessagePopup(onlyForced) : nullptr;
    // This covers both an empty choice and a popup that could not be created; the callback then
    // runs before ShowMessage returns.
    if (!popup) return report(false);
    popup->SetupComm(data, m_model, [report] { report(true); });
    // For a message with a survey element the badge is left as it was.
    if (!data->HasSurvey()) m_model->SetBadge(/*visible=*/false, /*notificationVisible=*/false);
}

// The wait ends after the first sync. The flag is not lowered again, so a later rebuild does not
// hold up the landing screen.
Routine PlayerCommControllerLogic::ProcessMessagesSequence(std::string activeSurveyMessageId, Action<bool> callback) {
    while (!m_syncDone) co_await Frames();
    auto next = GetNextMessageToshow(/*onlyForced=*/false);
    // If the next message has the id that the player passed on, the badge stays visible but its
    // notification is off. An empty id matches nothing.
    bool wasPassedOn = next && !activeSurveyMessageId.empty() && next->message->Id == activeSurveyMessageId;
    // A seamless survey opens by itself, so it must not show a badge that opens nothing.
    m_model->SetBadge(/*visible=*/static_cast<bool>(next), !wasPassedOn);
    // The callback is handed on to ShowMessage, which reports the result itself; without assets
    // the answer is false at once.
    if (m_model->HasAssets())
        ShowMessage(/*onlyForced=*/true, callback);
    else if (callback)
        callback(false);
}

void PlayerCommController::Init(const Ref<IPlayerCommModel>& model,
                                const Ref<IPlayerCommMessageRepository>& repository) {
    // A repeated Init keeps the same logic object and only gives it the new model and repository,
    // then rebuilds the queue.
    if (!m_logic) m_logic = New<PlayerCommControllerLogic>();
    m_logic->Setup(model, repository);
}

Routine PlayerCommController::LandingSequence(std::string activeSurveyMessageId, Action<bool> callback) {
    if (m_logic)
        co_await m_logic->ProcessMessagesSequence(activeSurveyMessageId, callback);
    else if (callback)
        callback(false);
}

void PlayerCommController::ShowMessage() {
    if (m_logic) m_logic->ShowMessage(/*onlyForced=*/false);
}

void PlayerCommErrorPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_laterBtn, m_supportBtn);
}

void PlayerCommErrorPopup::Setup(Action<> onSupport) {
    m_open = true;
    m_laterBtn->OnClick().Add([this] { Close(); });
    m_supportBtn->OnClick().Add([this, onSupport] {
        // Once the popup has closed, a further tap on the support button no longer calls
        // onSupport.
        if (m_open && onSupport) onSupport();
        Close();
    });
}

void PlayerCommErrorPopup::Close() {
    // The flag falls first, so IsOpen already returns false while the base class closes the popup.
    m_open = false;
    Popup::Close();
}

COMPONENT(PlayerCommErrorPopup);

static void InstallPlayerComm(Container& c) { c.Single<PlayerCommController>(); }

INSTALLER("App", InstallPlayerComm);

}  // namespace game::playercomm
