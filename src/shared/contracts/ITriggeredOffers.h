// Lets developer tools list the offers that have been triggered, also those that are sold or cooling down.
#pragma once
#include <vector>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::contracts {

class ITriggeredOffers {
public:
    virtual ~ITriggeredOffers() = default;
    virtual std::vector<Ref<parameters::Offer>> TriggeredOffers() = 0;
};

}  // namespace game::contracts
