// The countdown to the end of the album.
#pragma once
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "events/ui/TierEventServices.h"

namespace game::events::album {

class NimbraAlbumTimerAsync : public EventTimerAsync {
protected:
    float UrgentThresholdMinutes() const override;

private:
    Inject<NimbraAlbumDataProvider> m_dataProvider;
};

}  // namespace game::events::album
