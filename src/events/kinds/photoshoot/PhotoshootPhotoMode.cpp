#include "events/kinds/photoshoot/PhotoshootPhotoMode.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/ImageFile.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IShareSheet.h"
#include "shared/ui/sharing/CanvasScreenshotTaker.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::events::photoshoot {

void PhotoshootPhotoModeControl::Describe(Fields& f) {
    STORED(m_shareButton, m_photoModeButton, m_defaultModeButton, m_canvasToCapture, m_tooltipPosition, m_stateSwitcher,
           m_flash, m_star);
}

void PhotoshootPhotoModeControl::OnAwake() {
    m_shareButton->OnClick().Add(this, &PhotoshootPhotoModeControl::Share);
    m_photoModeButton->OnClick().Add([this] { ChangeMode(m_isPhotoModeUnlocked ? PhotoMode : PhotoModeLocked); });
    m_defaultModeButton->OnClick().Add([this] { ChangeMode(DefaultMode); });
}

void PhotoshootPhotoModeControl::OnModelUpdate(const Ref<PhotoshootEvent>& shoot) {
    m_isPhotoModeUnlocked = shoot && shoot->HasAllProps();
    m_stateSwitcher->ChangeState(m_isPhotoModeUnlocked ? DefaultMode : PhotoModeLocked);
}

void PhotoshootPhotoModeControl::ChangeMode(const std::string& mode) {
    if (mode != PhotoModeLocked) {
        m_stateSwitcher->ChangeState(mode);
        // Nobody blinks in a picture.
        m_star->Set(mode == PhotoMode ? "Pose" : "Idle", /*loop=*/true);
        return;
    }
    auto tooltip = ui::PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>("lockedPhotoMode");
    if (!tooltip) return;
    tooltip->SetText(ui::Localizer::Localize("EVENTS/PHOTOSHOOT/PhotoModeLocked"));
    tooltip->Owner()->SetPosition(m_tooltipPosition->Position());
}

bool PhotoshootPhotoModeControl::LeavePhotoMode() {
    if (!m_defaultModeButton->Owner()->IsActive()) return false;
    ChangeMode(DefaultMode);
    return true;
}

void PhotoshootPhotoModeControl::WelcomeProp() {
    constexpr float LANDING = 0.28f;  // The prop falls into the picture first.
    audio::Core::PostEvent("event/photoshoot/shutter", nullptr, LANDING);
    m_flash->Play("Landing");
    m_star->Set("Glad");
    m_star->Queue("Idle", /*loop=*/true);
}

// --- The picture

// The camera takes a square as high as the screen, so the canvas is enlarged to fill it.
Ref<Texture> PhotoshootPhotoModeControl::TakePicture() {
    constexpr int SIDE = 4096;  // Every graphics device takes this.
    auto photo = m_canvasToCapture->Owner();
    auto camera = m_canvasToCapture->GetCamera();
    if (!camera) return nullptr;
    auto scale = photo->LocalScale(), place = photo->Position();
    photo->SetLocalScale(scale * (camera->ViewSize().y / photo->Rect().World().Size().y));
    photo->SetPosition(camera->Owner()->Position());
    auto picture = ui::CanvasScreenshotTaker::TakeScreenshot(m_canvasToCapture,
                                                             {.RenderTextureWidth = SIDE, .RenderTextureHeight = SIDE});
    photo->SetLocalScale(scale);
    photo->SetPosition(place);
    return picture;
}

void PhotoshootPhotoModeControl::Share() {
    if (m_isSharing || !Model()) return;
    auto picture = TakePicture();
    if (!picture) return;
    audio::Core::PostEvent("event/photoshoot/shutter");
    m_flash->Play("Flash");
    m_isSharing = true;
    ShareAsync(picture->Width(), picture->Pixels()).Forget();
    m_photoshootCoreEvent->SendEventActionAnalytics(Model()->Id(), "photo_shared");
}

Task<> PhotoshootPhotoModeControl::ShareAsync(int side, Texture::Bytes pixels) {
    auto path = Files::CacheFolder() + "/PlimvalePhotoshoot.jpeg";
    auto saving = InBackground([path, side, pixels = std::move(pixels)]() mutable {
        return bool(Files::Write(path, WriteJpeg(Texture(side, side, std::move(pixels)), /*quality=*/100)));
    });
    Ref self(this);
    co_await Settled(saving);
    if (!self) co_return;
    m_isSharing = false;
    if (saving.Status() == TaskStatus::Succeeded && saving.Result())
        m_shareSheet->Share({.filePath = path, .mimeType = "image/jpeg"});
    else
        LogError("The photo could not be written to " + path + ".");
}

COMPONENT(PhotoshootPhotoModeControl);

}  // namespace game::events::photoshoot
