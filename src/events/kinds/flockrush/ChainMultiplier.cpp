/*
 * Reads the increments once and sums them for a chain's length.
 */
#include "events/kinds/flockrush/ChainMultiplier.h"

#include <charconv>
#include <cmath>

#include "engine/core/Text.h"

namespace game::events::flockrush {

ChainMultiplier::ChainMultiplier(std::string_view increments) {
    for (auto listed : Split(increments, ',')) {
        auto part = Trim(listed);
        double value = 0;
        auto [end, problem] = std::from_chars(part.data(), part.data() + part.size(), value);
        m_isValid &= problem == std::errc() && end == part.data() + part.size() && std::isfinite(value);
        m_increments.push_back(value);
    }
    // One bad entry discards the whole list.
    if (!m_isValid) m_increments = {1, 0};
}

double ChainMultiplier::After(int birds) const {
    double sum = 0;
    int listed = static_cast<int>(m_increments.size());
    for (int i = 0; i < std::min(birds, listed); ++i) sum += m_increments[static_cast<std::size_t>(i)];
    // With "1,0.5,0.25", five birds give 1.75 + 2 * 0.25 = 2.25.
    return sum + std::max(birds - listed, 0) * m_increments.back();
}

bool ChainMultiplier::IsHighestAfter(int birds) const {
    // With "1,0.5,0" this holds from two birds on, as the third adds 0.
    return m_increments.back() == 0 && birds >= static_cast<int>(m_increments.size()) - 1;
}

}  // namespace game::events::flockrush
