// The analytics events of the album. Its progress is sent by EventManager::SendEventProgressAnalytics, which takes the
// parameters below as additional ones.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/album/NimbraAlbumEvent.h"
#include "shared/Forward.h"

namespace game::events::album {

class AlbumAnalytics : public Object {
public:
    using Parameters = contracts::Parameters;

    struct Action {
        records::AlbumAction Kind = records::AlbumAction::OpenAlbum;
        records::AlbumLocation Location = records::AlbumLocation::InSetView;
        std::string ChestId{};  // The bundle of the chest that was bought.
        Parameters Additional{};
    };

    void SendAction(const NimbraAlbumEvent& evt, const Action& action);

    static Parameters GetProgressAnalytics(const NimbraAlbumEvent& evt, NimbraAlbumEventManager& albums);
    static Parameters GetProgressOpenEnvelopeAnalytics(const progression::EnvelopeDefinition& envelope,
                                                       const std::vector<std::string>& snapIds,
                                                       const std::vector<bool>& isNewSnap, int starsGained,
                                                       double pityProbability);
    static Parameters GetProgressCompleteSetAnalytics(int setIndex);
    static Parameters GetProgressEventEndAnalytics(int starBalance);
    // The id of the tier. The last tier, which repeats, also has the number of the round.
    static std::string ResolveAlbumId(const NimbraAlbumEvent& evt, int tierIndex);

private:
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::events::album
