// A prototype that shares a picture of one of its canvases.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/popups/Popup.h"

namespace game::contracts {
class IShareSheet;
}

namespace game::ui {

class ShareSheetImagePrototypePopup : public Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void TakeScreenshot();
    void ShareImage(const Ref<Texture>& image, const std::string& subject);

private:
    Ref<Canvas> m_canvas;
    Ref<Button> m_shareButton;
    Inject<contracts::IShareSheet> m_shareSheet;
};

}  // namespace game::ui
