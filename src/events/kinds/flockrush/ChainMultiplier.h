// What a chain of booster birds multiplies its points by. Each bird adds to it.
#pragma once
#include <string_view>
#include <vector>

namespace game::events::flockrush {

class ChainMultiplier {
public:
    // The text lists what the first, the second and each further bird add, such as "1,0.5,0". The last number repeats.
    // With a broken list, every chain counts once.
    explicit ChainMultiplier(std::string_view increments = "");

    bool IsValid() const { return m_isValid; }

    double After(int birds) const;         // It is 0 without birds.
    bool IsHighestAfter(int birds) const;  // Further birds add nothing.

private:
    std::vector<double> m_increments;
    bool m_isValid = true;
};

}  // namespace game::events::flockrush
