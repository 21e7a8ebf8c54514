#include "events/kinds/seasonpass/SeasonPassInfo.h"

#include "engine/core/Signals.h"
#include "framework/data/StoredFields.h"

namespace game::events::seasonpass {

void SeasonPassInfo::Describe(Fields& f) {
    STORED(id, isTutorialShown, premiumProcessed, isSeasonPassBeenPromoted, Tier, ShownMetaTier);
}

static SeasonPassInfo Stored(SeasonPassInfo::UserData& userData) {
    SeasonPassInfo info;
    if (auto text = userData.GetString(SeasonPassInfo::KEY); !text.empty())
        Guarded("the record of the season pass", [&] { info = FromJson<SeasonPassInfo>(text); });
    return info;
}

SeasonPassInfo SeasonPassInfo::GetSeasonPassInfo(UserData& userData, EventId eventId) {
    auto info = Stored(userData);
    return info.id == eventId ? info : SeasonPassInfo{.id = eventId};
}

// Each change reads the record anew, so that two writers of one frame see each other's.
static void Change(SeasonPassInfo::UserData& userData, SeasonPassInfo::EventId eventId, auto change) {
    auto info = SeasonPassInfo::GetSeasonPassInfo(userData, eventId);
    change(info);
    userData.Set(SeasonPassInfo::KEY, ToJson(info));
}

void SeasonPassInfo::SetInfoTutorial(UserData& userData, EventId eventId, bool isShown) {
    Change(userData, eventId, [&](SeasonPassInfo& info) {
        if (!isShown) info = {.id = eventId, .isSeasonPassBeenPromoted = info.isSeasonPassBeenPromoted};
        info.isTutorialShown = isShown;
    });
}

void SeasonPassInfo::SetTier(UserData& userData, EventId eventId, int index) {
    if (index <= GetSeasonPassInfo(userData, eventId).Tier) return;
    Change(userData, eventId, [&](SeasonPassInfo& info) { info.Tier = index; });
    Signals::Send(UpdatedSeasonPassInfo{index});
}

void SeasonPassInfo::SetPremiumCollected(UserData& userData, EventId eventId) {
    Change(userData, eventId, [](SeasonPassInfo& info) { info.premiumProcessed = true; });
}

void SeasonPassInfo::SetSeasonPassBeenPromoted(UserData& userData, EventId eventId) {
    Change(userData, eventId, [](SeasonPassInfo& info) { info.isSeasonPassBeenPromoted = true; });
}

void SeasonPassInfo::Delete(UserData& userData, EventId eventId) {
    if (Stored(userData).id == eventId) userData.Delete(KEY);
}

}  // namespace game::events::seasonpass
