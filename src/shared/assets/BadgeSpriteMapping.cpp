#include "shared/assets/BadgeSpriteMapping.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/data/StringUtils.h"
#include "framework/runtime/StartUp.h"
#include "shared/bundles/AssetBundleManager.h"

namespace game::assets {

using bundles::BundleState;
using records::BadgeData;

namespace {
template <class T> T At(const std::vector<T>& list, int index, T otherwise = {}) {
    return static_cast<std::size_t>(index) < list.size() ? list[static_cast<std::size_t>(index)] : otherwise;
}

auto FindBadge(auto& badges, int id) {
    return std::ranges::find_if(badges, [id](auto& badge) { return badge->id == id; });
}

void Merge(Badges& catalogue, const Badges& additions, bool replaceExisting) {
    for (auto& badge : additions) {
        auto known = FindBadge(catalogue, badge->id);
        if (known == catalogue.end())
            catalogue.push_back(badge);
        else if (replaceExisting)
            *known = badge;
    }
}

// Returns whether an id was changed.
bool Renumber(const Badges& badges, const std::string& kind, int badgeType, int firstFreeId) {
    bool changed = false;
    for (int position = 0; auto& badge : badges) {
        badge->badgeType = badgeType;
        if (badge->id < firstFreeId && badge->id != position) {
            LogError(kind + " id: " + std::to_string(badge->id) + " changed into id: " + std::to_string(position));
            badge->id = position;
            changed = true;
        }
        ++position;
    }
    return changed;
}
}  // namespace

void BadgeExpansionMapping::Describe(Fields& f) {
    f("ReplaceExisting", ReplaceExisting)("PlayerBadges", PlayerBadges)("TeamBadges", TeamBadges);
}

void BadgeSpriteMappingBase::Describe(Fields& f) {
    f.Former("Frames", PlayerFrames)("PlayerFrames", PlayerFrames)("TeamFrames", TeamFrames);
    f("BackgroundColors", BackgroundColors)("PlayerBadges", PlayerBadges)("TeamBadges", TeamBadges);
    f("NotFoundAvatarBadge", NotFoundAvatarBadge);
}

void BadgeSpriteMappingBase::Init() {
    if (std::exchange(m_isInit, true)) return;
    for (auto* badges : {&PlayerBadges, &TeamBadges})
        std::erase_if(*badges, [](auto& badge) { return !badge->sprite; });
    LoadAvatarBundle(m_untilReset.Token()).Forget();
}

void BadgeSpriteMappingBase::Reset() {
    std::exchange(m_untilReset, {}).Cancel();
    m_isInit = m_avatarBundleIsLoading = m_avatarBundleReadyFired = false;
    m_avatarBundleLoadingFailCounter = 0;
}

Task<> BadgeSpriteMappingBase::LoadAvatarBundle(CancelToken ct) {
    m_avatarBundleIsLoading = true;
    auto loading = LoadExpansion(ct);
    co_await Settled(loading);
    ct.ThrowIfCancelled();
    m_avatarBundleIsLoading = false;
    auto expansion = loading.Result();
    if (!expansion) co_return;
    MergeDataFrom(*expansion);
    if (!std::exchange(m_avatarBundleReadyFired, true)) OnAvatarBundleReady();
}

// Returns null when the bundle fails, is not ready in time, or holds no expansion.
Task<Ref<BadgeExpansionMapping>> BadgeSpriteMappingBase::LoadExpansion(CancelToken ct) {
    constexpr float POLL_INTERVAL = 0.2f, LONGEST_WAIT = 30;  // In seconds.
    CompletionSource<BundleState> loaded;
    auto state = loaded.Task();
    m_assetBundleManager->LoadAssetBundle(
        AVATAR_BUNDLE_NAME, [loaded = std::move(loaded)](BundleState s) { loaded.TrySetResult(s); },
        /*forceUpdate=*/true, /*initializeBundle=*/true);
    if (co_await state != BundleState::Initialized) co_return nullptr;

    for (float waited = 0; !m_assetBundleManager->IsAssetBundleReady(AVATAR_BUNDLE_NAME); waited += POLL_INTERVAL) {
        if (waited >= LONGEST_WAIT) co_return nullptr;
        co_await DelayReal(POLL_INTERVAL, ct);
    }
    auto bundle = m_assetBundleManager->LoadAssetBundle(AVATAR_BUNDLE_NAME)->AssetBundle();
    co_return bundle ? At(bundle->LoadAllAssets<BadgeExpansionMapping>(), 0) : nullptr;
}

void BadgeSpriteMappingBase::MergeDataFrom(const BadgeExpansionMapping& expansion) {
    Merge(PlayerBadges, expansion.PlayerBadges, expansion.ReplaceExisting);
    Merge(TeamBadges, expansion.TeamBadges, expansion.ReplaceExisting);
}

Ref<BadgeData> BadgeSpriteMappingBase::GetPlayerBadge(int id) {
    constexpr int MOST_RELOADS = 3;
    if (auto badge = FindBadge(PlayerBadges, std::max(id, 1)); badge != PlayerBadges.end()) return *badge;
    if (!m_avatarBundleIsLoading && m_avatarBundleLoadingFailCounter < MOST_RELOADS) {
        ++m_avatarBundleLoadingFailCounter;
        LoadAvatarBundle(m_untilReset.Token()).Forget();
    }
    return NotFoundAvatarBadge;
}

Ref<BadgeData> BadgeSpriteMappingBase::GetPlayerBadge(const std::string& id) {
    auto number = data::StringUtils::ParseInt(id);
    return number ? GetPlayerBadge(*number) : nullptr;
}

Ref<records::BadgeFrame> BadgeSpriteMappingBase::GetFrame(int index) { return At(PlayerFrames, index); }

int BadgeSpriteMappingBase::GetRandomPlayerBadgeId() { return GetRandomPlayerBadgeId(Random::Shared()); }

int BadgeSpriteMappingBase::GetRandomPlayerBadgeId(Random& random) const {
    return PlayerBadges.empty() ? 0 : At(PlayerBadges, random.Range(0, static_cast<int>(PlayerBadges.size())))->id;
}

Ref<BadgeData> BadgeSpriteMapping::GetTeamBadge(int id) const {
    auto badge = FindBadge(TeamBadges, std::max(id, 1));
    return badge != TeamBadges.end() ? *badge : At(TeamBadges, 0);
}

Ref<records::BadgeFrame> BadgeSpriteMapping::GetTeamBadgeFrame(int index) const { return At(TeamFrames, index); }

Color BadgeSpriteMapping::GetBackgroundColor(int badgeBackgroundColor) const {
    return At(BackgroundColors, badgeBackgroundColor, Color{1, 1, 1, 1});
}

void BadgeSpriteMapping::Validate() {
    bool playersChanged = Renumber(PlayerBadges, "PlayerBadge", /*badgeType=*/0, SPECIAL_AVATAR_STARTING_INDEX);
    bool teamsChanged = Renumber(TeamBadges, "TeamBadge", /*badgeType=*/1, std::numeric_limits<int>::max());
    if (playersChanged || teamsChanged)
        LogError("You can't change PlayerBadge (other than 1000+ id's) or TeamBadge id's manually");
}

CONFIG_ASSET(BadgeExpansionMapping);
CONFIG_ASSET(BadgeSpriteMapping);

static Ref<BadgeSpriteMapping> FindCatalogue(Container& c) {
    auto catalogue = Assets::Get<BadgeSpriteMapping>("config/Badges");
    catalogue->SetAssetBundleManager(c.Resolve<bundles::AssetBundleManager>());
    return catalogue;
}

static void InstallBadges(Container& c) {
    c.TransientFrom<BadgeSpriteMapping, BadgeSpriteMappingBase, records::IBadgeSpriteMapping>(&FindCatalogue);
}

INSTALLER("App", InstallBadges);
START_UP(12, BadgeSpriteMappingBase);

}  // namespace game::assets
