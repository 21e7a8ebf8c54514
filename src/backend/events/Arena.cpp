// The archery arena gives unlimited lives for the first score, and a bundle for each milestone.
#include "backend/events/TierEvents.h"

namespace game::backend {
namespace {

class Arena : public TierEventKind {
public:
    void OnScore(PlayerEvent& event, int points) const override {
        int minutes = CountIn(event.record, "unlimitedLivesDurationMinutes");
        if (event.score == points && minutes > 0)
            event.AddBundle("",
                            Bundle{.Id = "archery_arena_lives", .Items = {{"Progress", "UnlimitedLives", minutes}}});
        TierEventKind::OnScore(event, points);
    }

    const char* SummedState() const override { return "ZodidozUvovo"; }

protected:
    Track TrackOf(const PlayerEvent&) const override {
        return {.member = "milestoneRewards", .source = names.source, .isClaimedByHand = true};
    }
};

}  // namespace

BACKEND_EVENT(Arena, .name = "arena", .schedule = "events/arena/Arena.schedule", .list = "zodidozUvovoEvents",
              .source = BundleSource::ZodidozUvovo);

}  // namespace game::backend
