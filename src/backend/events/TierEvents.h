// The base of the kinds whose score climbs through tiers: the record's "rewards", by rising "price", with "items". Each
// tier that is reached adds the bundle "ID_n". With the last one comes the end bundle, if the record has a
// "completionReward". After the end there is an empty end bundle, which keeps the event until the game claims it.
#pragma once
#include "backend/events/Calendar.h"

namespace game::backend {

class TierEventKind : public EventKind {
public:
    void OnScore(PlayerEvent& event, int points) const override;
    void OnClaim(PlayerEvent& event, const std::string& suffix) const override;
    void Conclude(PlayerEvent& event) const override;                // Pays no place from a list of tiers.
    void Decorate(PlayerEvent& event, Json& record) const override;  // Writes each tier's "claimTime".

protected:
    struct Track {
        const char* member = "rewards";  // The tiers' place in the record.
        BundleSource source = BundleSource::SinglePlayerEventProgress;
        // The game shows a tier either by itself, and then it counts as claimed at once, or when the player takes it.
        bool isClaimedByHand = false;
    };

    virtual Track TrackOf(const PlayerEvent& event) const;  // By default, the record's "manualClaiming" decides.

    int ReachedTiers(const PlayerEvent& event, int score) const;

    // Pays one tier. A kind with a second track also pays that one's tier here.
    virtual void OnTier(PlayerEvent& event, int tier) const;
};

}  // namespace game::backend
