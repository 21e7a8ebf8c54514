// Shows the finished picture without the shop around it, and shares it.
#pragma once
#include "engine/render/Texture.h"
#include "events/kinds/photoshoot/Photoshoot.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::contracts {
class IPhotoshootCoreEvent;
class IShareSheet;
}  // namespace game::contracts

namespace game::events::photoshoot {

class PhotoshootPhotoModeControl : public ui::ModelControlBase<PhotoshootEvent> {
public:
    static constexpr const char *PhotoMode = "PhotoMode", *DefaultMode = "DefaultMode",
                                *PhotoModeLocked = "PhotoModeLocked";

    void Describe(Fields& f) override;
    void OnAwake() override;

    void ChangeMode(const std::string& mode);
    bool LeavePhotoMode();  // Returns false if it was not on.
    void Share();
    void WelcomeProp();  // The flash fires, and the star is glad of the new prop.

protected:
    void OnModelUpdate(const Ref<PhotoshootEvent>& shoot) override;

private:
    Ref<Texture> TakePicture();
    Task<> ShareAsync(int side, Texture::Bytes pixels);

    Ref<Button> m_shareButton, m_photoModeButton, m_defaultModeButton;
    Ref<Canvas> m_canvasToCapture;
    Ref<Entity> m_tooltipPosition;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<ClipPlayer> m_flash;
    Ref<Puppet> m_star;

    bool m_isPhotoModeUnlocked = false, m_isSharing = false;
    Inject<contracts::IPhotoshootCoreEvent> m_photoshootCoreEvent;
    Inject<contracts::IShareSheet> m_shareSheet;
};

}  // namespace game::events::photoshoot
