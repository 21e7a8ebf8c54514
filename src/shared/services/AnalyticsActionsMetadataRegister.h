// Knows for every source of bundles who describes them to analytics, and in which words.
//   if (auto provider = m_register->GetProvider(bundle.Source)) provider->GetMetadata(bundle);
#pragma once
#include <map>

#include "engine/core/Container.h"
#include "shared/Forward.h"

namespace game::contracts {
class IAnalyticsMetadataProvider;
class IPlayerProgress;
}  // namespace game::contracts

namespace game::records {
enum class InventoryItemBundleSourceType : int;
}

namespace game::services {

class AnalyticsActionsMetadataRegister : public Object, public IInitialize {
public:
    using Source = records::InventoryItemBundleSourceType;
    void Initialize() override;
    Ref<contracts::IAnalyticsMetadataProvider> GetProvider(Source sourceType) const;  // It may be null.

private:
    void Add(const Ref<contracts::IAnalyticsMetadataProvider>& provider);
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IPlayerProgress> m_playerProgress;
    std::map<Source, Ref<contracts::IAnalyticsMetadataProvider>> m_providers;
};

}  // namespace game::services
