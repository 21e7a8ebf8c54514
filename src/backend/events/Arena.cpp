// The archery arena gives unlimited lives for the first score, and a bundle for each milestone.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

std::string TierSuffix(int tier) { return "_" + std::to_string(tier); }

class Arena : public EventKind {
public:
    void OnScore(PlayerEvent& event, int points) const override {
        int before = event.score - points, minutes = CountIn(event.record, "unlimitedLivesDurationMinutes");
        if (before == 0 && minutes > 0)
            event.AddBundle("",
                            Bundle{.Id = "archery_arena_lives", .Items = {{"Progress", "UnlimitedLives", minutes}}});
        int tier = 0;
        for (auto& milestone : event.record["milestoneRewards"].Items()) {
            int price = CountIn(milestone, "price");
            if (before < price && price <= event.score) event.AddBundle(TierSuffix(tier), milestone["items"]);
            ++tier;
        }
    }

    void OnClaim(PlayerEvent& event, const std::string& suffix) const override {
        event.notes.Set(suffix, event.call.now);
    }

    void Decorate(PlayerEvent& event, Json& record) const override {
        auto& milestones = record.Set("milestoneRewards", Json().MakeArray());
        for (auto& milestone : event.record["milestoneRewards"].Items()) {
            auto claimTime = event.notes[TierSuffix(static_cast<int>(milestones.Size()))].AsInt();
            milestones.Add(milestone).Set("claimTime", claimTime);
        }
    }
};

}  // namespace

BACKEND_EVENT(Arena, .name = "arena", .schedule = "events/arena/Arena.schedule", .list = "zodidozUvovoEvents",
              .source = BundleSource::ZodidozUvovo);

}  // namespace game::backend
