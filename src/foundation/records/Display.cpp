/*
 * Ties the display records to their data keys and holds their small lookups. Each Describe pairs a
 * key with a member, and the key has to match the data, whatever the member is called. IsDouble
 * serves both records that warn of a loss, so they cannot disagree about an event. GetPath prefers
 * the template name of a single bundle to the shared one.
 */
#include "foundation/records/Display.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"

namespace game::records {

void BadgeData::Describe(Fields& f) {
    f("id", id)("sprite", sprite)("backgroundColor", backgroundColor)("frame", frame)("badgeType", badgeType);
    f("scale", scale)("pivot", pivot);
}

BadgeData BadgeData::WithSprite(const BadgeData& fromBadge, const Ref<Sprite>& newSprite) {
    // The change is made on a copy, so fromBadge keeps its sprite and its extra data.
    auto badge = fromBadge;
    badge.sprite = newSprite;
    // The extra data holds a badge of its own, which does not receive the new sprite.
    badge.ExtraData = nullptr;
    return badge;
}

void BadgeFrame::Describe(Fields& f) { f("sprite", sprite)("backgroundSprite", backgroundSprite); }

// A frame without a sprite gives an empty text, even if it has a background sprite.
std::string BadgeFrame::Text() const { return sprite ? sprite->name : ""; }

void OrbUIData::Describe(Fields& f) {
    f("Type", Type)("StoryBeatAssetBundle", StoryBeatAssetBundle)("OrbMonthTextKey", OrbMonthTextKey);
    f("OrbYearText", OrbYearText)("OrbPreviewImageName", OrbPreviewImageName)("OrbTitleTextKey", OrbTitleTextKey);
}

static bool IsDouble(const std::string& eventConfig) {
    // The names are compared whole and with their case: "SeasonPassChallenge" counts because it is
    // listed, not because it begins with "SeasonPass".
    return eventConfig == "SeasonPass" || eventConfig == "SeasonPassChallenge" || eventConfig == "NimbraPass";
}

bool EventRewardLossAversion::IsDoubleEvent() const { return IsDouble(eventConfig); }

bool EventProgressLossAversion::IsDoubleEvent() const { return IsDouble(eventConfig); }

void PathByAssetBundlesOverrides::Describe(Fields& f) {
    f("assetBundleName", assetBundleName)("TemplatePath", TemplatePath);
    // The spelling of this key is part of the data format. Correcting it here alone would stop
    // existing data from matching.
    f("AssetBunbleTemplateName", AssetBunbleTemplateName);
}

void AssetBundleTemplatePath::Describe(Fields& f) {
    f("TemplatePath", TemplatePath)("AssetBunbleTemplateName", AssetBunbleTemplateName);
    f("AssetBundlesOverrides", AssetBundlesOverrides);
}

const std::string& AssetBundleTemplatePath::GetPath(std::string_view assetBundleName) const {
    // A blank name skips the search, so it cannot match an override whose own name was left blank.
    // Otherwise the first override with an equal name wins, and the name is compared without
    // trimming.
    if (!Trim(assetBundleName).empty())
        for (auto& o : AssetBundlesOverrides)
            if (o.assetBundleName == assetBundleName) return o.AssetBunbleTemplateName;
    // The reference points into this object, as does one to an override's name, so it must not
    // outlive the object or a change to its list.
    return AssetBunbleTemplateName;
}

}  // namespace game::records
