// The Nimbra pass. Its score goes on after the last tier, where it counts in a challenge. The schedule's "stories" take
// turns. Each has an orb, and a bundle with the look of the pass.
#include "backend/events/PassTrack.h"
#include "foundation/records/Display.h"

namespace game::backend {
namespace {

constexpr const char *ORBS = "orbs", *ORB_SUFFIX = "_orb";

class NimbraPass : public PassKind {
public:
    // Whoever reaches the last tier begins the challenge with its price.
    Json Rivals(const PlayerEvent& event) const override {
        Json rivals = event.schedule["rivals"];
        if (!HasChallenge(event) || !rivals) return {};
        rivals.Set("startScore", LastPrice(event));
        return rivals;
    }

    void OnClaim(PlayerEvent& event, const std::string& suffix) const override {
        PassKind::OnClaim(event, suffix);
        if (suffix != ORB_SUFFIX) return;
        Json orb;
        orb.Set("orbId", Story(event)["orb"]);
        orb.Set("unlockTimestamp", event.call.now / 1000);
        orb.Set("purchased", IsBought(event));
        // An orb that a bought pass has brought before stays golden.
        if (OwnedOrb(event)["purchased"].AsBool()) orb.Set("purchased", true);
        StoreOrb(event, orb);
    }

    // The player has just bought the pass. If it has already brought its orb, the orb turns golden now.
    void OnUnlocked(PlayerEvent& event) const override {
        Json orb = OwnedOrb(event);
        if (!orb || orb["unlockTimestamp"].AsInt() * 1000 < event.start) return;
        orb.Set("purchased", true);
        StoreOrb(event, orb);
    }

    void Conclude(PlayerEvent& event) const override { event.AddBundle(names.endSuffix, Prize(event)); }

    void Decorate(PlayerEvent& event, Json& record) const override {
        PassKind::Decorate(event, record);
        for (auto& [name, value] : Story(event).Members()) record.Set(name, value);
        if (event.concluded) record.Set("completionReward", Prize(event));
        if (!HasChallenge(event)) return;
        Json challenge = event.record["eoc"];
        challenge.Set("groupId", event.groupId);
        if (record["leaderboard"]) challenge.Set("leaderboard", record["leaderboard"]);
        record.Set("eoc", std::move(challenge));
    }

protected:
    Members MembersOf() const override { return {.prefix = "nimbraPass", .paidTiers = "paidRewards"}; }

    Track TrackOf(const PlayerEvent&) const override { return {.isClaimedByHand = true}; }

    void OnTier(PlayerEvent& event, int tier) const override {
        PassKind::OnTier(event, tier);
        auto orb = TextIn(Story(event), "orb");
        bool isLast = std::cmp_equal(tier + 1, event.record["rewards"].Size());
        if (isLast && !orb.empty()) event.AddBundle(ORB_SUFFIX, Bundle{.Items = {Item("Orb", orb, 1)}});
    }

private:
    static const Json& Story(const PlayerEvent& event) { return event.EditionIn("stories"); }

    static Json OwnedOrb(PlayerEvent& event) {  // The orb of this pass's story, or null.
        auto orbs = event.call.Me().features[ORBS].Items();
        auto owned = std::ranges::find_if(orbs, [&](auto& orb) { return orb["orbId"] == Story(event)["orb"]; });
        return owned == orbs.end() ? Json() : *owned;
    }

    static void StoreOrb(PlayerEvent& event, const Json& orb) {
        Json orbs;
        for (auto& owned : event.call.Me().features[ORBS].Items())
            if (owned["orbId"] != orb["orbId"]) orbs.Add(owned);
        orbs.Add(orb);
        event.call.Me().features[ORBS] = std::move(orbs);
    }

    static bool HasChallenge(const PlayerEvent& event) { return event.record["eoc"]["enabled"].AsBool(); }

    static Json Prize(const PlayerEvent& event) {
        int place = event.Position();
        Json prize = place > 0 ? event.record["eoc"]["rewards"][place - 1] : Json();
        return prize ? prize : Json().MakeArray();
    }
};

void WriteOrbs(Call& call, Json& state) {
    Json profile = state["profile"], orbs = call.Me().features[ORBS];
    profile.Set("UnlockedOrbs", orbs.MakeArray());
    state.Set("profile", std::move(profile));
}

}  // namespace

BACKEND_KEPT(ORBS, std::vector<records::OrbUnlockData>);
BACKEND_STATE(INVENTORY_ORDER + 10, WriteOrbs);
BACKEND_EVENT(NimbraPass, .name = "nimbrapass", .schedule = "events/nimbrapass/NimbraPass.schedule",
              .list = "nimbraPassEvents", .source = BundleSource::NimbraPassEvent, .item = "NimbraPassToken");

}  // namespace game::backend
