// ConsoleUI is the frame of the log console: the button that opens it, with the number of unseen errors, and the
// picture of the game that is sent with the log.
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"
#include "platform/logs/OsprinGameLogs.h"

namespace game::devtools {

class ConsoleLog;

class ConsoleUI : public runtime::SceneBehaviour, public logs::ILogConsoleWindow {
public:
    struct OpenDebugLogEvent {};  // Send this signal to open or close the console.

    void Describe(Fields& f) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Toggle() override;
    void SetError(int errorCount);
    std::string GetScreenshot() const;  // A PNG file, or "" while the console is closed.

private:
    Routine CoShow();
    void ToggleActive();
    void SetTextFilter(std::string text);

    Ref<ConsoleLog> m_console;
    Ref<Entity> m_panel;
    Ref<Image> m_backgroundMask;
    Ref<RichText> m_buttonText, m_errorLabel;
    Ref<Texture> m_screenshot;
};

}  // namespace game::devtools
