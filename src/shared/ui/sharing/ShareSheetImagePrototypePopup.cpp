#include "shared/ui/sharing/ShareSheetImagePrototypePopup.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/render/ImageFile.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "shared/contracts/IShareSheet.h"
#include "shared/ui/sharing/CanvasScreenshotTaker.h"

namespace game::ui {

void ShareSheetImagePrototypePopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_canvas", m_canvas)("m_shareButton", m_shareButton);
}

void ShareSheetImagePrototypePopup::OnAwake() {
    Popup::OnAwake();
    m_shareButton->OnClick().Add(this, &ShareSheetImagePrototypePopup::TakeScreenshot);
}

void ShareSheetImagePrototypePopup::OnDestroyed() {
    if (m_shareButton) m_shareButton->OnClick().Clear();
    Popup::OnDestroyed();
}

void ShareSheetImagePrototypePopup::TakeScreenshot() {
    ShareImage(CanvasScreenshotTaker::TakeScreenshot(m_canvas), "Some text");
}

void ShareSheetImagePrototypePopup::ShareImage(const Ref<Texture>& image, const std::string& subject) {
    if (!image) return;
    auto path = Files::CacheFolder() + "/ShareSheetImagePrototypePopup.png";
    if (!Files::Write(path, WritePng(*image)))
        return LogError("The picture to share could not be written to " + path + ".");
    m_shareSheet->Share({.subject = subject, .filePath = path, .mimeType = "image/png"});
}

COMPONENT(ShareSheetImagePrototypePopup);

}  // namespace game::ui
