#include "events/kinds/expert/ExpertModePlayButton.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/ui/Button.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::events::expert {

// --- the cover

void ExpertModeOfflineButton::Describe(Fields& f) {
    STORED(m_cover);
    f.Operation("ExplainOffline", this, &ExpertModeOfflineButton::ExplainOffline);
}

void ExpertModeOfflineButton::SetCovered(bool isOffline) {
    m_wasOffline = isOffline;
    m_cover->SetActive(isOffline);
}

void ExpertModeOfflineButton::OnEnabled() {
    SetCovered(IsOffline());
    RegisterUpdate();
}

void ExpertModeOfflineButton::OnDisabled() { UnregisterUpdate(); }

bool ExpertModeOfflineButton::IsOffline() const {
    return m_osprinServices->InternetReachability() == Reachability::None || m_expertModeEventManager->IsOffline();
}

void ExpertModeOfflineButton::OnUpdate() {
    constexpr int CHECK_FRAMES = 10;
    if (Time::Frame() % CHECK_FRAMES != 0 || IsOffline() == m_wasOffline) return;
    SetCovered(!m_wasOffline);
    OfflineChanged();
}

void ExpertModeOfflineButton::ExplainOffline() {
    if (!IsOffline()) return;
    if (m_clientOperationManager->CurrentSyncStatus() != records::SyncStatus::Syncing)
        m_clientOperationManager->Flush();
    Signals::Send(ui::FloatingTextEvent{.messageKey = "ERRORS/serverConnectionRequired", .parent = Owner()});
}

// --- the play button

void ExpertModePlayButton::Describe(Fields& f) {
    STORED(m_button, m_label, m_offline, m_timeWarning, m_timeWarningLabel);
}

void ExpertModePlayButton::OnAwake() {
    m_button->OnClick().Add([this] { Clicked(); });
    m_offline->OfflineChanged.Add(this, &ExpertModePlayButton::UpdateInteractable);
    m_timeWarning->SetActive(false);
}

void ExpertModePlayButton::OnEnabled() { UpdateInteractable(); }

void ExpertModePlayButton::SetModel(const Ref<ExpertModeEventPopupModel>& model) {
    m_model = model;
    m_label->SetArguments({{"level", model->NextLevel}, {"levels", model->TotalLevels}});
    UpdateInteractable();
    UpdateWarning();
}

void ExpertModePlayButton::SetBlocked(ExpertModePlayBlocker blocker, bool isBlocked) { m_gate.Set(blocker, isBlocked); }

void ExpertModePlayButton::UpdateVisibility() { Owner()->SetActive(m_gate.IsOpen(m_model)); }

void ExpertModePlayButton::LockForLaunch() {
    m_isLaunching = true;
    UpdateInteractable();
}

void ExpertModePlayButton::UpdateInteractable() {
    m_button->SetInteractable(m_model && m_model->CanPlay && !m_isLaunching && !m_offline->IsOffline());
}

void ExpertModePlayButton::UpdateWarning() {
    std::exchange(m_warning, {}).Cancel();
    m_timeWarningLabel->SetArgument("Minutes", m_model->WarningTimeMinutes);
    auto wait = m_model->TimeUntilWarning;
    m_timeWarning->SetActive(wait && *wait <= 0);
    if (!wait || *wait <= 0) return;
    Run([self = Ref(this), seconds = static_cast<float>(*wait), ct = m_warning.Token()](Async) -> Task<> {
        co_await DelayReal(seconds, ct);
        if (self) self->m_timeWarning->SetActive(true);
    }).Forget();
}

COMPONENT(ExpertModeOfflineButton);
COMPONENT(ExpertModePlayButton);

}  // namespace game::events::expert
