// AssetDownloadPopup: asks whether level packs may be downloaded, and then shows the progress.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::ui {

class AssetDownloadPopup : public Popup, public contracts::IAssetDownloadPopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void BackButtonPress() override;
    bool ShowPopupPreview(int state) override;
    void Close() override;  // Counts as a refusal unless the player has agreed.

    void SetDownloadSize(float downloadSizeInBytes) override;
    void SetDownloadProgress(float kilobytesDownloaded, float kilobytesTotal) override;

    Action<bool>& OnResponse() override { return m_onResponse; }

    void ConfirmDownload();

private:
    void ShowState(bool downloading);
    void Respond(bool agreed);

    Ref<Entity> m_progressBar, m_confirmButton, m_closeButton;
    Ref<Image> m_progressBarImage;
    Ref<LocalizedRichText> m_progressLabel, m_infoLabel;
    Action<bool> m_onResponse;
    bool m_isDownloading = false;
};

}  // namespace game::ui
