#include "shared/progression/PhotoshootProps.h"

namespace game::progression {

// --- what is marked

void PropGrid::Describe(Fields& f) {
    f("Items", Items);
    Fit();
}

void PropGrid::Fit() {
    Items.resize(SETS);
    for (auto& set : Items) set.resize(PROPS_IN_SET);
}

int PropGrid::CountIn(int set) const {
    return static_cast<int>(std::ranges::count_if(Items[set], [](int mark) { return mark > 0; }));
}

int PropGrid::Count() const {
    int count = 0;
    for (int set = 0; set < SETS; ++set) count += CountIn(set);
    return count;
}

// --- what is for sale

void PropCatalogue::DescribeProps(Fields& f) {
    f("itemPrices", itemPrices)("itemLevelUnlocks", itemLevelUnlocks);
    f("lastTierUnlockRequirement", lastTierUnlockRequirement);
}

int PropCatalogue::UnlockThreshold(int set) const {
    return set >= 0 && set < std::ssize(itemLevelUnlocks) ? itemLevelUnlocks[set] : 0;
}

int PropCatalogue::LastSet(const PropGrid& bought) {
    for (int set = PropGrid::SETS - 1; set > 0; --set)
        if (bought.CountIn(set) > 0) return set;
    return 0;
}

bool PropCatalogue::IsSetUnlocked(int set, const PropGrid& bought) const {
    if (!lastTierUnlockRequirement) return bought.Count() >= UnlockThreshold(set);
    if (set == 0) return true;
    int last = LastSet(bought), next = std::min(last + 1, std::max(static_cast<int>(itemLevelUnlocks.size()) - 1, 0));
    return set <= next && bought.CountIn(last) >= UnlockThreshold(next);
}

bool PropCatalogue::IsForSale(int number, const PropGrid& bought) const {
    int set = number / PropGrid::PROPS_IN_SET;
    return IsProp(number) && !bought.Has(set, number % PropGrid::PROPS_IN_SET) && IsSetUnlocked(set, bought);
}

}  // namespace game::progression
