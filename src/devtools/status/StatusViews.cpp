#include "devtools/status/StatusViews.h"

#include "engine/core/Game.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/RichText.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/contracts/ITriggeredOffers.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/OfferConfig.h"

namespace game::status {

using namespace contracts;

void SafeguardDebugLog::Describe(Fields& f) { f("m_logListRoot", m_logListRoot)("m_logExample", m_logExample); }

void SafeguardDebugLog::OnAwake() {
    Signals::Connect<LevelCompleted>(this, &SafeguardDebugLog::ClearList);
    Signals::Connect<LevelFailed>(this, &SafeguardDebugLog::ClearList);
    Signals::Connect<LevelSafeguardIssueLoggedEvent>(this, &SafeguardDebugLog::NewSafeguardLog);
}

void SafeguardDebugLog::OnDestroyed() {
    Signals::Disconnect<LevelCompleted>(this, &SafeguardDebugLog::ClearList);
    Signals::Disconnect<LevelFailed>(this, &SafeguardDebugLog::ClearList);
    Signals::Disconnect<LevelSafeguardIssueLoggedEvent>(this, &SafeguardDebugLog::NewSafeguardLog);
    SceneBehaviour::OnDestroyed();
}

void SafeguardDebugLog::NewSafeguardLog(const LevelSafeguardIssueLoggedEvent& e) {
    auto entry = Instantiate(m_logExample, m_logListRoot);
    entry->SetName(e.Message);
    entry->SetActive(true);
    entry->FindInChildren<RichText>()->SetText(e.Message);
    m_logList.push_back(entry);
    UpdateLogListSize();
}

void SafeguardDebugLog::ClearList() {
    for (auto& entry : std::exchange(m_logList, {})) Destroy(entry);
}

void SafeguardDebugLog::ClearSingleLog(const Ref<Entity>& entry) {
    auto found = std::ranges::find(m_logList, entry);
    if (found == m_logList.end()) return;
    Destroy(entry);
    m_logList.erase(found);
    UpdateLogListSize();
}

void SafeguardDebugLog::UpdateLogListSize() {
    float height = m_logExample->Rect().Size().y;
    for (float row = 0; auto& entry : m_logList) entry->Rect().SetAnchoredPosition({0, -height * row++});
}

void OfferDebugStatus::Describe(Fields& f) { f("m_status", m_status); }

void OfferDebugStatus::OnStart() { StartRoutine(UpdateEverySecond()); }

Routine OfferDebugStatus::UpdateEverySecond() {
    for (;;) {
        UpdateStatusText();
        co_await Seconds(1);
    }
}

void OfferDebugStatus::UpdateStatusText() {
    std::string text;
    for (auto& offer : m_offerManager->TriggeredOffers())
        text += (text.empty() ? "" : "\n") + GetOfferDebugText(*offer);
    if (text.empty()) text = "No offer";
    if (std::exchange(m_cachedText, text) != text) m_status->SetText(text);
}

std::string OfferDebugStatus::GetOfferDebugText(const parameters::Offer& offer) const {
    std::string bundle = offer.AssetBundle;
    if (bundle.empty())
        bundle = "no bundle";
    else if (auto file = m_assetBundleDownloader->GetDownloadedBundle(bundle))
        bundle += ", " + file->Name + ", " + ToString(file->Info ? file->Info->State : bundles::BundleState::None) +
                  (file->Loaded ? ", True" : ", False");
    else
        bundle += ":Not downloaded";
    return "Offer: " + offer.OfferID + "," + offer.OfferGroup + ", " + offer.IapID + ", " + bundle + "  ";
}

COMPONENT(SafeguardDebugLog);
COMPONENT(OfferDebugStatus);

}  // namespace game::status
