/*
 * Asks for consent to a download and then turns into its progress display. ShowState swaps the two
 * buttons for the progress bar. ConfirmDownload and Close both answer through Respond, so closing
 * after consent reports nothing more. The total size arrives in bytes and the progress in
 * kilobytes, but both are shown as megabytes.
 */
#include "shared/ui/popups/AssetDownloadPopup.h"

#include <cstdio>

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::ui {

static std::string Megabytes(float kilobytes) {
    // Even the largest float fits: 39 digits, a point and two decimals.
    char text[48];
    std::snprintf(text, sizeof text, "%.2f", kilobytes / 1024);
    return text;
}

void AssetDownloadPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("ProgressBar", m_progressBar)("ProgressBarImage", m_progressBarImage)("ProgressLabel", m_progressLabel);
    f("InfoLabel", m_infoLabel)("ConfirmButton", m_confirmButton)("CloseButton", m_closeButton);
    f.Operation("ConfirmDownload", this, &AssetDownloadPopup::ConfirmDownload);
}

void AssetDownloadPopup::OnAwake() {
    Popup::OnAwake();
    ShowState(/*downloading=*/false);
}

void AssetDownloadPopup::ShowState(bool downloading) {
    m_progressBar->SetActive(downloading);
    m_confirmButton->SetActive(!downloading);
    m_closeButton->SetActive(!downloading);
}

void AssetDownloadPopup::SetDownloadSize(float downloadSizeInBytes) {
    // 5242880 bytes become 5120 kilobytes here and "5.00" in the helper.
    auto size = Megabytes(downloadSizeInBytes / 1024);
    m_infoLabel->SetArgument("assetSize", size);
    m_progressLabel->SetArgument("total", size);
}

void AssetDownloadPopup::SetDownloadProgress(float kilobytesDownloaded, float kilobytesTotal) {
    // A total of zero shows an empty bar instead of dividing by it.
    m_progressBarImage->SetFillAmount(kilobytesTotal > 0 ? Clamp01(kilobytesDownloaded / kilobytesTotal) : 0);
    m_progressLabel->SetArgument("downloaded", Megabytes(kilobytesDownloaded));
}

void AssetDownloadPopup::ConfirmDownload() {
    // From now on the back button no longer closes the popup.
    m_isDownloading = true;
    ShowState(/*downloading=*/true);
    Respond(/*agreed=*/true);
}

void AssetDownloadPopup::Close() {
    Respond(/*agreed=*/false);
    Popup::Close();
}

// Only the first answer is reported.
void AssetDownloadPopup::Respond(bool agreed) {
    // The action is taken out before it is called, so a handler that closes the popup does not
    // cause a second answer.
    if (auto respond = std::exchange(m_onResponse, {})) respond(agreed);
}

void AssetDownloadPopup::BackButtonPress() {
    if (!m_isDownloading) Close();
}

bool AssetDownloadPopup::ShowPopupPreview(int state) {
    if (state < 0 || state > 1) return false;
    ShowState(/*downloading=*/state == 1);
    if (state == 1) SetDownloadProgress(1.234f, 2.345f);
    return true;
}

COMPONENT(AssetDownloadPopup);

}  // namespace game::ui
