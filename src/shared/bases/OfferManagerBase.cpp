/*
 * Turns the stored times of offers into DateTime values and back.
 */
#include "shared/bases/OfferManagerBase.h"

#include "engine/core/Game.h"

namespace game::bases {

using data::DateTime;

// The parts stand in another order than in "2024-03-05T13:07:09".
DateTime OfferManagerBase::OfferTiming::Read(const std::string& stored) {
    DateTime time;
    // Text of another shape, such as the empty one in a new OfferTiming, gives the default time.
    if (stored.size() < 10 || stored[2] != '/' || stored[5] != '/') return time;
    // "03/05/2024 13:07:09" is read as "2024-03-05 13:07:09".
    auto date = stored.substr(6, 4) + '-' + stored.substr(0, 2) + '-' + stored.substr(3, 2);
    return DateTime::TryParse(date + stored.substr(10), time) ? time : DateTime();
}

std::string OfferManagerBase::OfferTiming::Written(DateTime time) {
    auto text = time.Text();
    return text.substr(5, 2) + '/' + text.substr(8, 2) + '/' + text.substr(0, 4) + ' ' + text.substr(11, 8);
}

}  // namespace game::bases
