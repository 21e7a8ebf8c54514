#include "events/kinds/album/EmblemService.h"

#include "framework/data/JsonHelper.h"
#include "shared/contracts/IPlayerProfile.h"

namespace game::events::album {
namespace {

constexpr const char *EQUIPPED_KEY = "NimbraAlbum.EquippedEmblem", *OWNED_KEY = "NimbraAlbum.OwnedEmblems";

struct OwnedEmblemsData {
    std::vector<std::string> Owned;

    void Describe(Fields& f) { f("Owned", Owned); }
};

void InstallEmblemService(Container& c) { c.Single<AlbumEmblemService, contracts::IAlbumEmblemService>(); }

INSTALLER("App", InstallEmblemService);

}  // namespace

std::string AlbumEmblemService::GetEquippedBadgeId() { return m_userData->GetString(EQUIPPED_KEY); }

std::vector<std::string> AlbumEmblemService::GetOwnedBadgeIds() {
    auto text = m_userData->GetString(OWNED_KEY);
    if (text.empty()) return {};
    return data::JsonHelper::DeserializeNoThrow<OwnedEmblemsData>(text).Owned;
}

bool AlbumEmblemService::HasEmblem(const std::string& badgeId) {
    return std::ranges::count(GetOwnedBadgeIds(), badgeId) > 0;
}

void AlbumEmblemService::Grant(const std::string& badgeId) {
    if (badgeId.empty()) throw Error("An emblem without an id was granted.");
    auto ids = GetOwnedBadgeIds();
    if (std::ranges::count(ids, badgeId) > 0) return;
    ids.push_back(badgeId);
    m_userData->Set(OWNED_KEY, ToJson(OwnedEmblemsData{std::move(ids)}));
}

void AlbumEmblemService::Equip(const std::string& badgeId) {
    Grant(badgeId);
    m_userData->Set(EQUIPPED_KEY, badgeId);
    m_onEmblemEquipped(badgeId);
}

}  // namespace game::events::album
