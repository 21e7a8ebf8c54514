// The buttons that begin a level or a challenge of the expert mode. They wait for the server's connection.
#pragma once
#include "events/kinds/expert/ExpertModePopupControllers.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events::expert {

// While there is no connection, it covers the button that needs one. A tap on it explains that, and tries again.
class ExpertModeOfflineButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate() override;

    bool IsOffline() const;

    Actions<> OfflineChanged;

private:
    void ExplainOffline();
    void SetCovered(bool isOffline);

    Ref<Entity> m_cover;
    bool m_wasOffline = false;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

class ExpertModePlayButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    void SetModel(const Ref<ExpertModeEventPopupModel>& model);
    void SetBlocked(ExpertModePlayBlocker blocker, bool isBlocked);  // A blocked button is hidden.
    void UpdateVisibility();
    void LockForLaunch();

    Actions<> Clicked;

private:
    void UpdateInteractable();
    void UpdateWarning();

    Ref<Button> m_button;
    Ref<ui::LocalizedRichText> m_label, m_timeWarningLabel;
    Ref<ExpertModeOfflineButton> m_offline;
    Ref<Entity> m_timeWarning;
    ExpertModePlayButtonGate m_gate;
    Ref<ExpertModeEventPopupModel> m_model;
    bool m_isLaunching = false;
    CancelSource m_warning;
};

}  // namespace game::events::expert
