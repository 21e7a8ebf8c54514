#include "meta/safety/PlayerSafetyManager.h"

#include "framework/data/DateTime.h"
#include "framework/data/JsonHelper.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/safety/DailyReports.h"
#include "meta/safety/SafetyPopups.h"
#include "server/http/ServerRequestHandler.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::safety {

using data::JsonHelper;
using ui::PopupHost;

void ReportPlayerRequest::Describe(Fields& f) { STORED(type, reasons, comments, playerTag, seenNick, teamId); }

void PlayerSafetySanction::Describe(Fields& f) { STORED(sanctionType, startTime, endTime, reason, comment); }

// --- Reports

// A report knows only its day of the month, so one that stayed in the list would count again a month later.
void PlayerSafetyManager::Init() {
    if (!std::exchange(m_isInit, true)) DailyReports(*m_userPrefs, ReportedNicksKey).RemoveExpiredReports();
}

bool PlayerSafetyManager::IsReportAllowed(const std::string& tag) {
    return CheatIgnoreReportTimeout || !DailyReports(*m_userPrefs, ReportedNicksKey).Contains(tag);
}

void PlayerSafetyManager::SetReported(const std::string& tag) { DailyReports(*m_userPrefs, ReportedNicksKey).Add(tag); }

void PlayerSafetyManager::ReportPlayer(const std::string& nickName, const std::string& playerTag,
                                       const std::vector<ReportPlayerRequest::Reason>& reasons,
                                       const std::string& comments, const std::string& teamId, Action<bool> callback) {
    auto request = New<server::RequestTemplate<ReportResponse>>();
    request->Post("report", JsonHelper::Serialize(
                                ReportPlayerRequest{ReportType::Nick, reasons, comments, playerTag, nickName, teamId}));
    request->Run(m_serverRequestHandler,
                 [self = Ref<PlayerSafetyManager>(this), playerTag, callback](bool answered, ReportResponse response) {
                     bool accepted = answered && response.status == ReportResponse::Status::Success;
                     if (accepted && self) self->SetReported(playerTag);
                     if (callback) callback(accepted);
                 });
}

// --- Bans

void PlayerSafetyManager::SetPlayerStateData(const server::PlayerStateResponse& response) {
    auto sanction = response.Member<Ref<PlayerSafetySanction>>();
    if (!sanction || sanction->sanctionType != SanctionType::BAN) return;
    if (sanction->endTime > 0 && sanction->endTime < bases::ClientOperationManagerBase::ServerUtcTime()) return;
    PopupHost::GetOpenedPopup<PlayerBannedPopup>(/*showIfNotOpen=*/true)->Setup(sanction->reason, sanction->endTime);
}

void PlayerSafetyManager::CheckOsprinBan() {
    auto session = m_osprinServices->OsprinSessionManager();
    if (session && session->IsPlayerBanned()) PopupHost::GetOpenedPopup<PlayerBannedPopup>(/*showIfNotOpen=*/true);
}

static void InstallPlayerSafety(Container& c) {
    c.Single<PlayerSafetyManager, contracts::IPlayerSafety, server::IPlayerStateReader>();
}

INSTALLER("App", InstallPlayerSafety);
START_UP(20, PlayerSafetyManager);
PLAYER_STATE_MEMBER("sanction", Ref<PlayerSafetySanction>);

}  // namespace game::safety
