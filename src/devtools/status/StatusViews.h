// Two small views for developers: the problems that a level's safeguards have logged, and the triggered offers.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class ITriggeredOffers;
struct LevelSafeguardIssueLoggedEvent;
}  // namespace game::contracts

namespace game::status {

class SafeguardDebugLog : public runtime::SceneBehaviour {  // The end of the level empties it.
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void NewSafeguardLog(const contracts::LevelSafeguardIssueLoggedEvent& e);
    void ClearList();
    void ClearSingleLog(const Ref<Entity>& entry);
    void UpdateLogListSize();

private:
    Ref<Entity> m_logListRoot, m_logExample;
    std::vector<Ref<Entity>> m_logList;  // The name of an entry is its message.
};

class OfferDebugStatus : public Component {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

    void UpdateStatusText();
    std::string GetOfferDebugText(const parameters::Offer& offer) const;

private:
    Routine UpdateEverySecond();

    Ref<RichText> m_status;
    std::string m_cachedText;
    Inject<contracts::ITriggeredOffers> m_offerManager;
    Inject<bundles::AssetBundleDownloader> m_assetBundleDownloader;
};

}  // namespace game::status
