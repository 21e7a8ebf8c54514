// The catalogue of player and team badges. It ships with a base set (config/Badges); new badges come in the content
// bundle "avatarbundle", which is merged in at run time.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Display.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"

namespace game::assets {

using Badges = std::vector<Ref<records::BadgeData>>;

class BadgeExpansionMapping : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    bool ReplaceExisting = false;  // Otherwise a badge whose id is already known is ignored.
    Badges PlayerBadges, TeamBadges;
};

class BadgeSpriteMappingBase : public ConfigAsset,
                               public records::IBadgeSpriteMapping,
                               public runtime::IInitializableWithInit {
public:
    static constexpr const char* AVATAR_BUNDLE_NAME = "avatarbundle";

    void Describe(Fields& f) override;

    void SetAssetBundleManager(const Ref<bundles::AssetBundleManager>& manager) { m_assetBundleManager = manager; }

    void Init() override;  // The bundle loads in the background.

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;  // Merged badges stay.

    // An unknown id gives the placeholder, and starts another download of the bundle, three times in a run at most.
    Ref<records::BadgeData> GetPlayerBadge(int id) override;
    Ref<records::BadgeData> GetPlayerBadge(const std::string& id) override;  // Null when the text is no number.
    Ref<records::BadgeFrame> GetFrame(int index) override;                   // Null outside the list.
    int GetRandomPlayerBadgeId() override;
    int GetRandomPlayerBadgeId(Random& random) const;
    void MergeDataFrom(const BadgeExpansionMapping& expansion);

    std::vector<Ref<records::BadgeFrame>> PlayerFrames, TeamFrames;
    std::vector<Color> BackgroundColors;
    Badges PlayerBadges, TeamBadges;
    Ref<records::BadgeData> NotFoundAvatarBadge;
    Actions<> OnAvatarBundleReady;  // Raised when the bundle is merged for the first time in this run.

private:
    Task<> LoadAvatarBundle(CancelToken ct);
    Task<Ref<BadgeExpansionMapping>> LoadExpansion(CancelToken ct);

    Ref<bundles::AssetBundleManager> m_assetBundleManager;
    CancelSource m_untilReset;
    int m_avatarBundleLoadingFailCounter = 0;
    bool m_isInit = false, m_avatarBundleIsLoading = false, m_avatarBundleReadyFired = false;
};

class BadgeSpriteMapping : public BadgeSpriteMappingBase {
public:
    // Player badges from this id on choose their ids freely. Every other id is the badge's position in its list.
    static constexpr int SPECIAL_AVATAR_STARTING_INDEX = 1000;

    Ref<records::BadgeData> GetTeamBadge(int id) const;           // An unknown id gives the first badge.
    Ref<records::BadgeFrame> GetTeamBadgeFrame(int index) const;  // Null outside the list.
    Color GetBackgroundColor(int badgeBackgroundColor) const;     // White outside the list.

    // Checks the shipped catalogue: it sets the badge types, and corrects and logs ids that are out of place.
    void Validate();
};

}  // namespace game::assets
