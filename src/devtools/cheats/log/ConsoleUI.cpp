/*
 * Opens and closes the log console and takes the picture of the game that goes with an upload.
 * Toggle is the way in, by operation or by signal: opening runs through CoShow, closing goes
 * straight to ToggleActive. ConsoleLog holds the state of being shown, and calls back with the
 * error count.
 */
#include "devtools/cheats/log/ConsoleUI.h"

#include "devtools/cheats/log/ConsoleLog.h"
#include "devtools/cheats/log/LogUpload.h"
#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/render/ImageFile.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"

namespace game::devtools {

constexpr int SENT_HEIGHT = 960;  // Pixels of the picture.

void ConsoleUI::Describe(Fields& f) {
    STORED(m_console, m_panel, m_backgroundMask, m_buttonText, m_errorLabel);
    f.Operation("Toggle", this, &ConsoleUI::Toggle);
    f.Operation("SetTextFilter", this, &ConsoleUI::SetTextFilter);
}

void ConsoleUI::OnStart() {
    SetError(0);
    m_console->SetShown(false);
    m_panel->SetActive(false);
    m_backgroundMask->SetEnabled(false);
}

void ConsoleUI::OnEnabled() { Signals::Connect<OpenDebugLogEvent>(this, &ConsoleUI::Toggle); }

void ConsoleUI::OnDisabled() { Signals::Disconnect<OpenDebugLogEvent>(this, &ConsoleUI::Toggle); }

void ConsoleUI::Toggle() {
    if (!m_console->IsShown()) {
        StartRoutine(CoShow());
        return;
    }
    // Frees the picture, so that GetScreenshot returns "" while the console is closed.
    m_screenshot = nullptr;
    ToggleActive();
}

Routine ConsoleUI::CoShow() {
    // The picture is taken once the frame is drawn and before the panel opens, or it would show
    // the console instead of the game.
    co_await EndOfFrame();
    m_screenshot = Drawing::Picture();
    ToggleActive();
}

void ConsoleUI::ToggleActive() {
    bool isShown = !m_console->IsShown();
    m_panel->SetActive(isShown);
    m_backgroundMask->SetEnabled(isShown);
    m_console->SetShown(isShown);
    m_buttonText->SetText(isShown ? "X" : "L");
}

void ConsoleUI::SetError(int errorCount) {
    m_errorLabel->Owner()->SetActive(errorCount > 0);
    m_errorLabel->SetText(std::to_string(errorCount));
}

// A picture of 1080 x 1920 is sent as 540 x 960. Lower ones are enlarged to 960.
std::string ConsoleUI::GetScreenshot() const {
    return m_screenshot ? WritePng(*ScaledToHeight(*m_screenshot, SENT_HEIGHT)) : "";
}

void ConsoleUI::SetTextFilter(std::string text) { m_console->SetTextFilter(text); }

COMPONENT(ConsoleUI);

}  // namespace game::devtools
