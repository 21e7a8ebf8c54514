/*
 * Lists each folder once and answers later searches from memory until the reset.
 */
#include "framework/data/ContentListing.h"

#include "engine/core/Game.h"
#include "engine/core/Statics.h"
#include "engine/scene/Content.h"

namespace game::data {

static std::map<std::string, std::vector<std::string>> s_listings;

STATIC_RESET(ForgetListings) { s_listings.clear(); }

const std::vector<std::string>& ContentListing::In(const std::string& folder) {
    auto [listing, isNew] = s_listings.try_emplace(folder);
    // An empty folder is remembered too, so it is not listed again.
    if (isNew) listing->second = Content::List(".json", folder);
    return listing->second;
}

std::string ContentListing::Find(const std::string& name, const std::vector<std::string>& folders) {
    // Earlier folders win. The slash makes the whole file name match: "Shop" does not find
    // "popups/BigShop".
    for (auto& folder : folders)
        for (auto& path : In(folder))
            if (path.ends_with("/" + name)) return path;
    return "";
}

}  // namespace game::data
