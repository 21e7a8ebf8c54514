#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/rules/match/MatchManager.h"
#include "engine/core/Game.h"

namespace game::rules {

using objects::Matchable;

namespace {
struct Coat {  // The look and place of a bubble before the shuffle. Another bubble takes over the look.
    Vec2 position;
    int color;
    bool magic;
};

using Places = std::vector<Ref<Matchable>>;

// The free place with the lowest cost; of equal ones the first. It is free no more.
template <class F> Ref<Matchable> TakeBest(Places& free, F cost) {
    auto best = std::min_element(free.begin(), free.end(), [&](auto& a, auto& b) {
        return cost(a->Owner()->Position()) < cost(b->Owner()->Position());
    });
    auto taken = *best;
    free.erase(best);
    return taken;
}
}  // namespace

// The rarest colour chooses first, so that its few bubbles are not scattered over the gaps that the others leave. Each
// colour begins at the rim and grows around its first place.
void MatchManager::Shuffle() {
    Places free;
    std::vector<Coat> coats;
    std::map<int, int> amounts;
    for (auto& bubble : GetAllMatchables()) {
        if (!bubble->IsActiveAndEnabled() || bubble->Chained() || bubble->Large()) continue;
        if (!bubble->IsVisibleOnPlayArea(TevikLevel()->LevelCamera())) continue;
        free.push_back(bubble);
        coats.push_back({bubble->Owner()->Position(), bubble->Index(), bubble->IsMagic()});
        ++amounts[bubble->Index()];
    }
    std::stable_sort(coats.begin(), coats.end(), [&](auto& a, auto& b) {
        return std::pair(amounts[a.color], a.color) < std::pair(amounts[b.color], b.color);
    });

    int color = -1;
    Vec2 seed;
    for (auto& coat : coats) {
        Ref<Matchable> place;
        if (coat.color == color) {
            place = TakeBest(free, [&](Vec2 at) { return (at - seed).LengthSquared(); });
        } else {
            Vec2 outwards = Vec2(1, 0).Turned(Random::Shared().Range(-180.0f, 180.0f));
            place = TakeBest(free, [&](Vec2 at) { return -Dot(at, outwards); });
            color = coat.color;
            seed = place->Owner()->Position();
        }
        place->AnimateFromPosition(coat.position, coat.color, coat.magic);
    }
}

}  // namespace game::rules
