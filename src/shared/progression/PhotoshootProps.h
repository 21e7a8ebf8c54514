// The props of the photoshoot: what they cost, and which sets are open. The game follows these rules at once, and the
// backend when it hears of a purchase.
#pragma once
#include "engine/core/Fields.h"

namespace game::progression {

struct PropGrid {  // One mark for each prop, by set.
    static constexpr int SETS = 10, PROPS_IN_SET = 3;

    std::vector<std::vector<int>> Items;

    PropGrid() { Fit(); }

    void Describe(Fields& f);

    bool Has(int set, int prop) const { return Items[set][prop] > 0; }

    int Count() const;
    int CountIn(int set) const;

    bool operator==(const PropGrid&) const = default;

private:
    void Fit();  // A stored grid may have any shape.
};

struct PropCatalogue {
    std::vector<int> itemPrices;        // In tokens, set by set.
    std::vector<int> itemLevelUnlocks;  // By set. A missing entry counts as 0.
    // If false, a set opens with so many bought props as its entry says. If true, it opens with so many props of the
    // last set from which the player has bought one.
    bool lastTierUnlockRequirement = false;

    void DescribeProps(Fields& f);

    int UnlockThreshold(int set) const;
    bool IsSetUnlocked(int set, const PropGrid& bought) const;

    bool IsProp(int number) const { return number >= 0 && number < std::ssize(itemPrices) && number < PROPS; }

    bool IsForSale(int number, const PropGrid& bought) const;  // It exists, its set is open and it is not bought.

    static int LastSet(const PropGrid& bought);  // The highest set with a bought prop, or 0.

    static constexpr int PROPS = PropGrid::SETS * PropGrid::PROPS_IN_SET;
};

}  // namespace game::progression
