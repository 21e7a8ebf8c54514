/*
 * Draws a place in proportion to its weight, and seeds new random sources from the system.
 */
#include "framework/data/ListExt.h"

#include <random>

#include "engine/core/Game.h"

namespace game::data {

std::size_t ListExt::PickByWeight(const std::vector<int>& weights) {
    int total = 0;
    for (int weight : weights) total += std::max(0, weight);
    int drawn = Random::Shared().Range(0, total), sum = 0;
    // With weights 2, 0 and 3, draws of 0 and 1 give place 0, and 2 to 4 give place 2.
    for (std::size_t i = 0; i < weights.size(); ++i) {
        sum += std::max(0, weights[i]);
        if (drawn < sum) return i;
    }
    return NOTHING;
}

Random ListExt::NewRandom() { return Random(std::random_device{}()); }

}  // namespace game::data
